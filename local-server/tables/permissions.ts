/*
 * Builds the list of areas for which staff can get permissions, each with its actions and, for
 * some, a choice of scope. `core` and `extension` create the entries, and `named` holds those with
 * their own wording. `PERMISSIONS` then adds a default entry for each extension id that `named`
 * lacks, so a new extension appears without a change here.
 */
import type { StaffPermissionResource } from '../../src/api/staff'
import { extensionIds, extensions, type ExtensionId } from '../../src/utils/extensions'

type Definition = Pick<
  StaffPermissionResource,
  'key' | 'group' | 'label' | 'permission_labels' | 'scope_options'
>

const LABELS = { view: '조회', manage: '관리' }
/**
 * All scoped entries share this one array, so it must not be changed through one of them.
 */
const SCOPES = [
  { value: 'all', label: '전체' },
  { value: 'assigned', label: '담당만' },
]
const WRITING = { view: '조회', write: '작성', publish: '공개' }
/**
 * Copies the labels, so entries that use the same defaults don't share an object. Without
 * `isScoped`, spreading `false` adds nothing and `scope_options` is absent.
 */
const core = (
  key: string,
  label: string,
  permission_labels: object = LABELS,
  isScoped = false,
): Definition => ({
  key,
  group: 'core',
  label,
  permission_labels: { ...permission_labels },
  ...(isScoped && { scope_options: SCOPES }),
})
/**
 * `group` has to follow the spread, or the 'core' from the inner call would remain.
 */
const extension = (
  key: ExtensionId,
  label: string,
  labels: object = LABELS,
  isScoped = false,
): Definition => ({
  ...core(key, label, labels, isScoped),
  group: 'extensions',
})

/**
 * The order here is the order of the result. An extension listed here replaces its default entry:
 * 'inventory' appears once, with three actions instead of view and manage.
 */
const named: Definition[] = [
  core('members', '회원', { ...LABELS, prospects: '예비 회원' }, true),
  core('lessons', '수업', LABELS, true),
  core('attendance', '출결', LABELS, true),
  core('consultation', '상담'),
  core('transport', '차량', LABELS, true),
  core('payments', '수납'),
  core('notifications', '알림'),
  core('schedule', '일정'),
  core('staff', '직원'),
  core('utilities', '편의도구', { view: '조회' }),
  core('billing', '서비스 결제'),
  extension('certificates', '상장·수료증', { view: '조회', issue: '발급', templates: '양식 관리' }),
  extension('document-certificates', '증명서', {
    member_view: '회원 증명서 조회',
    member_issue: '회원 증명서 발급',
    staff_view: '직원 증명서 조회',
    staff_issue: '직원 증명서 발급',
  }),
  extension('employment-contracts', '근로계약'),
  extension('inventory', '재고 관리', { view: '조회', transact: '입출고', manage: '관리' }),
  extension('seat-lockers', '좌석·사물함', { view: '조회', transact: '배정', manage: '관리' }),
  extension('space-booking', '공간 예약', { view: '조회', transact: '예약' }),
  extension('evaluation-sheets', '평가', WRITING, true),
  extension('event-participation', '행사·대회', WRITING),
  extension('grade-management', '성적', WRITING, true),
  extension('exam-builder', '시험', { view: '조회', write: '출제', conduct: '진행', publish: '공개' }, true),
  extension('member-reports', '회원 리포트', WRITING, true),
  extension('portfolios', '작품', LABELS, true),
  extension('lesson-notes', '수업 기록', LABELS, true),
  extension('assignments', '과제', LABELS, true),
]

/**
 * All areas with their actions, in the order of the checkboxes. Extensions without a line above have the actions view and manage.
 */
export const PERMISSIONS = [
  ...named,
  ...extensionIds
    .filter((id) => !named.some(({ key }) => key === id))
    .map((id) => extension(id, extensions[id].title)),
]
