import { applyCurrentMemberTitle } from '@/utils/memberTerminology'

export type SpaceKind = 'locker' | 'seat'
export interface SpaceSettingsRecord {
  /** An administrator has saved the settings at least once. */
  configured: boolean
  mode: SpaceKind | 'both'
  /** The centre's own name for seats. */
  seat_label: string
  locations: string[]
  today: string
  permissions: { view: boolean; manage: boolean; transact: boolean }
  is_admin: boolean
  revision: number
}

export interface SpaceAssignment {
  id: number | string
  member_name: string
  member_number: string
  start_date: string
  /** `null` if the assignment lasts until the unit is returned. */
  end_date: string | null
  note: string
  /** Ends within a week. */
  expiring: boolean
  overdue: boolean
}
type SpaceState = 'available' | 'occupied' | 'blocked'
export interface SpaceUnit {
  id: number | string
  kind: SpaceKind
  label: string
  location: string
  note: string
  state: SpaceState
  archived: boolean
  unavailable_reason: string
  revision: number
  assignment: SpaceAssignment | null
}
export type SpaceCounts = Partial<Record<'all' | SpaceState | 'expiring' | 'overdue', number>>
export interface SpaceUnitPage {
  results: SpaceUnit[]
  count: number
  page: number
  counts?: SpaceCounts
  today?: string
}

export const SPACE_ACTION_LABELS = {
  create: '번호 등록',
  assign: '회원 배정',
  extend: '기간 연장',
  move: '번호 이동',
  return: '반납 처리',
  edit: '정보 수정',
  block: '사용 불가',
  unblock: '사용 가능',
  archive: '번호 보관',
  restore: '번호 복원',
}
export type SpaceOperationKey = keyof typeof SPACE_ACTION_LABELS
export type SpaceAction = Exclude<SpaceOperationKey, 'create'>
export const spaceActionLabel = (action: SpaceOperationKey) =>
  applyCurrentMemberTitle(SPACE_ACTION_LABELS[action])

export interface SpaceOperation {
  id: number | string
  kind: SpaceKind
  unit_label: string
  action: SpaceOperationKey
  details: Record<string, any>
  note: string
  member_name: string
  member_number: string
  created_at: string
  actor_name: string
}

export const SPACE_STATE_LABELS: Record<SpaceState, string> = {
  available: '배정 가능',
  occupied: '사용 중',
  blocked: '사용 불가',
}
export const SPACE_STATE_FILTERS = [
  { value: '', count: 'all', label: '전체' },
  { value: 'available', count: 'available', label: '배정 가능' },
  { value: 'occupied', count: 'occupied', label: '사용 중' },
  { value: 'expiring', count: 'expiring', label: '종료 임박' },
  { value: 'overdue', count: 'overdue', label: '기간 지남' },
  { value: 'blocked', count: 'blocked', label: '사용 불가' },
] as const
export const unitStateText = ({ archived, state }: SpaceUnit) =>
  archived ? '보관됨' : SPACE_STATE_LABELS[state]

export const spaceKinds = ({ mode }: Pick<SpaceSettingsRecord, 'mode'>): SpaceKind[] =>
  mode === 'both' ? ['locker', 'seat'] : [mode]
export const spaceKindLabel = (kind: SpaceKind, { seat_label }: Pick<SpaceSettingsRecord, 'seat_label'>) =>
  kind === 'seat' ? seat_label || '좌석' : '사물함'

const OPEN_END = '종료일 미정'
type Period = Pick<SpaceAssignment, 'start_date' | 'end_date'>
export const spacePeriodText = (period?: Period | null) =>
  period ? `${period.start_date} ~ ${period.end_date || OPEN_END}` : '—'
export function spaceDueText(assignment?: Pick<SpaceAssignment, 'overdue' | 'expiring'> | null) {
  if (assignment?.overdue) return '기간 지남'
  return assignment?.expiring ? '종료 임박' : ''
}

/** Describes an entry of the history in one line. */
export function operationSummary({
  action,
  details,
  note,
}: Pick<SpaceOperation, 'action' | 'details' | 'note'>) {
  const place = ({ location, label }: { location: string; label: string }) => `${location} · ${label}`
  if (action === 'create') return `${details.first} ~ ${details.last} · ${details.count}개 등록`
  if (action === 'move') return `${details.from} → ${details.to}`
  if (action === 'extend') return `${details.before_end || OPEN_END} → ${details.end_date}`
  if (action === 'assign') return spacePeriodText(details as Period)
  if (action === 'edit') return `${place(details.before)} → ${place(details.after)}`
  return String(details.reason || note || '')
}

/** Whether a started action is still possible after a colleague has changed the unit. */
export function actionStillAllowed(action: SpaceOperationKey, begun: SpaceUnit, latest: SpaceUnit) {
  const { state, archived, assignment } = latest
  const isSameUse = !archived && !!assignment && assignment.id === begun.assignment?.id
  const rules: Record<SpaceOperationKey, boolean> = {
    create: false,
    assign: state === 'available' && !assignment && !archived,
    extend: isSameUse,
    move: isSameUse,
    return: isSameUse,
    edit: true,
    block: state === 'available' && !archived,
    unblock: state === 'blocked' && !archived,
    archive: !assignment && !archived,
    restore: archived,
  }
  return rules[action]
}

const MOST_UNITS = 200
const LAST_NUMBER = 99_999
/** Returns the range of numbers that would be registered; empty if the input is invalid. */
export function batchRangePreview(input: {
  start: unknown
  count: unknown
  padding: unknown
  prefix?: string
}) {
  const [start, count, padding] = [input.start, input.count, input.padding].map((value) =>
    value === '' || value === null ? Number.NaN : Number(value),
  ) as [number, number, number]
  const prefix = (input.prefix ?? '').trim()
  const isSound =
    [start, count, padding].every(Number.isInteger) &&
    start >= 1 &&
    count >= 1 &&
    count <= MOST_UNITS &&
    padding >= 1 &&
    padding <= 5 &&
    start + count - 1 <= LAST_NUMBER &&
    prefix.length <= 20
  if (!isSound) return ''
  const name = (number: number) => prefix + String(number).padStart(padding, '0')
  return count === 1 ? name(start) : `${name(start)} ~ ${name(start + count - 1)}`
}
