import { briefNames } from '@/utils/briefNames'
import { formatCount } from '@/utils/count'
import { labelIn } from '@/utils/labelIn'
import { mergeRecord, type MergeRules } from '@/utils/mergeRecord'
import { createRequestIdKeeper } from '@/utils/requestIdentity'

/** The largest quantity that the server accepts. */
export const MOST_GOODS = 1_000_000

export const INVENTORY_CATEGORY_LABELS = {
  equipment: '비품',
  teaching: '교구',
  book: '교재',
  supply: '소모품',
}
export type InventoryCategory = keyof typeof INVENTORY_CATEGORY_LABELS

export const INVENTORY_ACTION_LABELS = {
  create: '등록',
  receive: '입고',
  use: '사용',
  issue: '지급',
  loan: '대여',
  return: '반납',
  recover: '지급 회수',
  move: '위치 이동',
  damage: '사용 불가',
  restore: '사용 가능으로 복구',
  loss: '분실',
  dispose: '폐기',
  adjust: '실제 수량 맞추기',
  edit: '정보 수정',
  cancel: '입력 취소',
}
type InventoryAction = keyof typeof INVENTORY_ACTION_LABELS
/** Actions that change the quantities of an existing item. */
export type StockAction = Exclude<InventoryAction, 'create' | 'edit'>

export interface InventoryPermissions {
  view: boolean
  manage: boolean
  transact: boolean
}
export interface InventorySettingsRecord {
  permissions: InventoryPermissions
  is_admin: boolean
  revision: number
  locations: string[]
  /** Today's date at the centre. */
  today: string
}

/** An item's quantities at one location. `location` is empty for goods without one. */
export interface ItemBalance {
  id: number | string
  location: string
  available: number
  unavailable: number
}
export interface ItemFields {
  name: string
  category: InventoryCategory
  unit: string
  specification: string
  minimum: number | null
  note: string
  archived: boolean
}
export interface InventoryItem extends ItemFields {
  id: number | string
  revision: number
  /** The photo as a data URL; empty without one. */
  photo: string
  available: number
  borrowed: number
  unavailable: number
  total: number
  low: boolean
  /** Locations with goods. Set in lists only. */
  locations: string[]
  /** Set only if a single item was loaded. */
  balances: ItemBalance[]
}

/** Goods that were given or lent to one person. */
export interface InventoryAssignment {
  id: number | string
  item_id: number | string
  item_name: string
  specification: string
  kind: 'issue' | 'loan'
  recipient_kind: PersonKind
  recipient_name: string
  recipient_number: string
  quantity: number
  remaining: number
  unit: string
  location: string
  date: string
  due_date: string
  overdue: boolean
  cancelled: boolean
}

export interface InventoryOperation {
  id: number | string
  item_id: number | string
  item_name: string
  action: InventoryAction
  quantity: number
  unit: string
  date: string
  actor_name: string
  note: string
  details: {
    location?: string
    destination?: string
    recipients?: string[]
    damaged?: number
    original_action?: string
    before_available?: number
    actual_available?: number
    before_unavailable?: number
    actual_unavailable?: number
  }
  reversed: boolean
  can_reverse: boolean
}

export type PersonKind = 'member' | 'staff'
export interface InventoryRecipient {
  kind: PersonKind
  id: number | string
  name: string
  number: string
  /** The person has already been issued this item. */
  issued: boolean
}
export interface InventoryLesson {
  id: number | string
  title: string
}

export interface InventoryImportRow {
  line: number
  data: Pick<ItemFields, 'name' | 'category' | 'specification' | 'unit'> & { quantity: number }
  errors: string[]
}
export interface InventoryImportPreview {
  count: number
  error_count: number
  rows: InventoryImportRow[]
}

export const ITEM_FIELD_LABELS: Record<keyof ItemFields, string> = {
  name: '물품명',
  category: '분류',
  unit: '단위',
  specification: '규격·단계',
  minimum: '최소 재고',
  note: '메모',
  archived: '보관 처리',
}
const ITEM_FIELDS = Object.keys(ITEM_FIELD_LABELS) as (keyof ItemFields)[]

type Loose = { [Field in keyof ItemFields]?: unknown } & { quantity?: unknown; location?: unknown }

/**
 * Returns the fields in a common format, so that records and forms can be compared. `withStock`: includes the initial quantity
 * and location of a new item.
 */
export function normalizeItemFields(record: Loose, withStock = false) {
  const minimum = record.minimum ?? ''
  const fields = {
    ...Object.fromEntries(ITEM_FIELDS.map((field) => [field, record[field] ?? ''])),
    minimum: minimum === '' ? null : Number(minimum),
    archived: !!record.archived,
  } as ItemFields
  return withStock
    ? { ...fields, quantity: Number(record.quantity), location: String(record.location ?? '') }
    : fields
}

const ITEM_RULES = Object.fromEntries(ITEM_FIELDS.map((field) => [field, field])) as MergeRules<ItemFields>

/** Merges the edits into the latest item. Also returns the fields that both people have changed to different values. */
export function mergeItemFields(mine: Loose, base: Loose, latest: Loose) {
  const [ours, before, theirs] = [mine, base, latest].map((record) => normalizeItemFields(record))
  const { merged, contested } = mergeRecord(theirs!, ours!, before!, ITEM_RULES)
  return { values: merged, conflicts: contested as (keyof ItemFields)[] }
}

/** Serialises the input of an action's form, to detect edits. */
export const actionFingerprint = (
  form: { quantity: unknown; damaged: unknown; unavailable: unknown },
  recipients: Pick<InventoryRecipient, 'kind' | 'id'>[],
  isAcknowledged: boolean,
) =>
  JSON.stringify({
    ...form,
    quantity: Number(form.quantity),
    damaged: Number(form.damaged),
    unavailable: Number(form.unavailable),
    recipients: recipients.map(personKeyOf).sort(),
    isAcknowledged,
  })

/** Returns a unique key for a person. It includes the kind, because a member and an employee may have the same id. */
export const personKeyOf = ({ kind, id }: Pick<InventoryRecipient, 'kind' | 'id'>) => `${kind}:${id}`

/** Creates request ids for stock actions. A repeated action keeps its id even if the item's revision has changed meanwhile. */
export function createInventoryRequestIdKeeper() {
  const stamp = createRequestIdKeeper()
  return <Body extends object>(body: Body) => {
    const { request_id } = stamp({ ...body, revision: undefined })
    return { ...body, request_id }
  }
}

export const locationLabel = (location: string | undefined) => location || '위치 미지정'
export const categoryLabel = (category: string) => labelIn(INVENTORY_CATEGORY_LABELS, category) ?? category
export const actionLabel = (action: string) => labelIn(INVENTORY_ACTION_LABELS, action) ?? action
/** Formats a quantity with its unit, such as "1,200개". */
export const amount = (count: number, unit: string) => formatCount(count) + unit

export const isClosed = ({ cancelled, remaining }: Pick<InventoryAssignment, 'cancelled' | 'remaining'>) =>
  cancelled || remaining === 0

export function assignmentStatusLabel({
  kind,
  cancelled,
  remaining,
  quantity,
  overdue,
}: Pick<InventoryAssignment, 'kind' | 'cancelled' | 'remaining' | 'quantity' | 'overdue'>) {
  if (cancelled) return '취소됨'
  if (kind === 'issue') {
    if (!remaining) return '회수 완료'
    return remaining < quantity ? '일부 회수' : '지급 완료'
  }
  if (!remaining) return '처리 완료'
  if (overdue) return '반납 지연'
  return remaining < quantity ? '일부 반납·처리' : '대여 중'
}

export function inventoryOperationSummary({
  action,
  note,
  unit,
  details,
}: Pick<InventoryOperation, 'action' | 'note' | 'unit' | 'details'>) {
  const { location, destination, recipients = [], damaged = 0 } = details
  if (action === 'edit') return '물품 정보 변경'
  if (action === 'cancel')
    return `${labelIn(INVENTORY_ACTION_LABELS, details.original_action) ?? '기록'} 취소 · ${note}`
  if (action === 'adjust') {
    const { before_available, actual_available, before_unavailable, actual_unavailable } = details
    return `${locationLabel(location)} · 사용 가능 ${before_available} → ${actual_available}, 사용 불가 ${before_unavailable} → ${actual_unavailable}`
  }
  return [
    recipients.length ? briefNames(recipients) : locationLabel(location),
    destination === undefined ? '' : `→ ${locationLabel(destination)}`,
    damaged > 0 ? `사용 불가 ${damaged}${unit}` : '',
    note,
  ]
    .filter(Boolean)
    .join(' · ')
}
