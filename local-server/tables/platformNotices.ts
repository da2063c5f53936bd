/*
 * Holds the notices of the platform and decides whom they reach. A notice is narrowed in two ways:
 * `rolesOf` gives the roles and `isMeant` checks the centre. `isAddressed` applies both to an
 * account's memberships, and `countReached` adds an estimate for the other centres, which have no
 * accounts here. What an account did with a notice is stored apart from it, in `noticeMarks`.
 */
import type { NoticeCenter, PlatformNotice } from '../../src/api/platformNotices'
import type { Sample } from '../core/sample'
import { table } from '../core/store'
import type { World } from '../core/world'
import { accounts } from './accounts'
import { memberships } from './centers'

const EVERYONE = ['admin', 'staff', 'member']
const GUIDE = `<h2>달라지는 점</h2><p>출석 화면에서 <strong>하원 처리</strong>까지 한 번에 할 수 있습니다.</p><ul><li>출석 카드 인쇄</li><li>월별 출석표 내려받기</li></ul><p>자세한 내용은 <a href="https://help.example.com/attendance">도움말</a>에서 확인해 주세요.</p>`
const attachment = (id: number, file_name: string) => ({
  id,
  file_name,
  file_url: `https://files.example.com/${id}`,
})
/**
 * Times are in Korean time: `at(make, -1, '16:40')` is 16:40 yesterday with the offset +09:00.
 */
const at = (make: Sample, days: number, time = '10:00') => `${make.day(days)}T${time}:00+09:00`

/** Notices in every state: for everybody or a few, with notifications at every stage, and an old one without roles. */
export const platformNotices = table<PlatformNotice>('platform notices', (make) => [
  {
    id: 1,
    title: '개인정보 처리방침 개정 안내',
    content: '개정된 처리방침은 다음 달 1일부터 적용됩니다.\n\n문의는 고객센터로 부탁드립니다.',
    center_scope: 'all',
    audience: 'operator',
    send_push: false,
    status: 'ended',
    published_at: at(make, -120),
    ended_at: at(make, -60),
    read_count: 1_284,
  },
  {
    id: 2,
    title: '출석 화면이 새로워졌습니다',
    content: GUIDE,
    center_scope: 'all',
    target_roles: EVERYONE,
    send_push: true,
    attachments: [attachment(1, '출석 화면 안내서.pdf'), attachment(2, '')],
    status: 'published',
    published_at: at(make, -9),
    read_count: 3_902,
    delivery: { sent: 5_120, skipped: 340, failed: 3, unknown: 2 },
  },
  {
    id: 3,
    title: '결제선생 청구서 발송이 일시적으로 지연되고 있어 복구 상황과 다시 보내는 방법을 함께 안내드립니다',
    content: '<p>복구되는 대로 다시 알려드리겠습니다.</p>',
    center_scope: 'selected',
    center_codes: ['A1', 'SAE501', 'GN0002'],
    target_roles: ['admin', 'staff'],
    send_push: true,
    status: 'published',
    published_at: at(make, -1, '16:40'),
    read_count: 12,
    delivery: { preparing: true, status: 'pending' },
  },
  {
    id: 4,
    title: '정기 점검 안내',
    content: '<p>이번 주 일요일 새벽 2시부터 4시까지 서비스를 이용할 수 없습니다.</p>',
    center_scope: 'all',
    target_roles: EVERYONE,
    send_push: true,
    status: 'published',
    published_at: at(make, -1, '23:50'),
    read_count: 0,
    delivery: { sent: 4_010, skipped: 120 },
  },
])

/** Whether an account has read or hidden a notice. */
export const noticeMarks = table<{
  id: number
  user: number
  notice: number
  read_at?: string
  hidden?: boolean
}>('notice marks')
/**
 * Keeps one mark per account and notice. The first call for a pair adds a mark, so even a mere
 * lookup writes to the table.
 */
export function noticeMark(world: World, user: number, notice: number) {
  const marks = world.rows(noticeMarks)
  return (
    marks.rows.find((mark) => mark.user === user && mark.notice === notice) ?? marks.add({ user, notice })
  )
}

/**
 * Position decides the codes: 12 areas with 10 kinds give GN0001 to GN0120, and '누리 미술학원' is 1 *
 * 10 + 2 + 1 = GN0013. Add new names at the end, since the third notice refers to GN0002.
 */
const AREAS = ['가온', '누리', '다솜', '라온', '마루', '바다', '새롬', '아람', '자연', '초롱', '한결', '해솔']
const KINDS = [
  '태권도',
  '피아노',
  '미술학원',
  '수학교실',
  '발레',
  '축구교실',
  '영어학원',
  '주산',
  '합기도',
  '코딩',
]
/** Other centres of the service: known by name only, each with some forty people. */
const otherCenters: NoticeCenter[] = AREAS.flatMap((area, row) =>
  KINDS.map((kind, column) => ({
    center_code: `GN${String(row * KINDS.length + column + 1).padStart(4, '0')}`,
    center_name: `${area} ${kind}`,
  })),
)
/**
 * Needs a number for each role that `rolesOf` can return; a missing one would turn the count into
 * NaN.
 */
const PEOPLE: Record<string, number> = { admin: 1, staff: 4, member: 36 }

export function allCenters(world: World): NoticeCenter[] {
  // A centre has a membership row for each of its people, and the map reduces these to one entry
  // per code.
  const own = new Map(
    world.rows(memberships).rows.map(({ center_code, center_name }) => [center_code, center_name]),
  )
  return [...own].map(([center_code, center_name]) => ({ center_code, center_name })).concat(otherCenters)
}

type Audience = Pick<PlatformNotice, 'center_scope' | 'center_codes' | 'target_roles' | 'audience'>
/**
 * A non-empty `target_roles` wins. Only without it does the older `audience` count, so the first
 * notice, for 'operator', goes to admins and staff.
 */
const rolesOf = ({ target_roles, audience }: Audience) => {
  if (target_roles?.length) return target_roles
  return audience === 'operator' ? ['admin', 'staff'] : audience === 'user' ? ['member'] : EVERYONE
}
/**
 * A notice with the scope 'selected' must have `center_codes`; for other scopes the codes are
 * ignored.
 */
const isMeant = (notice: Audience, code: string) =>
  notice.center_scope !== 'selected' || notice.center_codes!.includes(code)
/**
 * Any membership role outside the three groups counts as staff.
 */
const groupOf = (role: string) => (EVERYONE.includes(role) ? role : 'staff')

/** Tells whether a notice is for an account. Accounts without a centre read only notices for everybody. */
export function isAddressed(world: World, user: number, notice: Audience) {
  const roles = rolesOf(notice)
  const own = world.rows(memberships).rows.filter((row) => row.user === user)
  // Compares the number of roles, so `target_roles` must not repeat one. An account without a
  // centre sees the second notice, with all three roles, but not the first, with two.
  if (!own.length) return notice.center_scope !== 'selected' && roles.length === EVERYONE.length
  // Centre and role must match in the same membership: an admin of one centre who is a member at
  // another doesn't get a notice for the other centre's admins.
  return own.some(({ center_code, role }) => isMeant(notice, center_code) && roles.includes(groupOf(role)))
}

export function countReached(world: World, notice: Audience) {
  const known = world.rows(accounts).rows.filter(({ id }) => isAddressed(world, id, notice)).length
  // The third notice selects one of these centres, GN0002, for admins and staff, which adds 1 * (1
  // + 4) = 5 people. A notice for everybody adds 120 * 41 = 4,920.
  const centers = otherCenters.filter(({ center_code }) => isMeant(notice, center_code)).length
  return known + centers * rolesOf(notice).reduce((sum, role) => sum + PEOPLE[role]!, 0)
}
