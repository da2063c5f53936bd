import { cardNumber } from '@/api/cardNumber'
import type { MemberRow } from '@/api/members'
import { paymentTypeLabel, type DelinquentEntry } from '@/api/payments'
import type { TableColumn } from '@/core/tableTypes'
import { dayOf, daysBetween, todayInSeoul } from '@/utils/dates'

type TargetState = 'expired' | 'low_count' | 'ok'
const LOW_COUNT = 3
const hasPassed = (day: unknown, today: string) => (daysBetween(today, day) ?? 0) < 0

/** Returns whether the next payment should be requested, and why. */
function targetState(row: DelinquentEntry, today = todayInSeoul()): TargetState {
  const { payment_type: type, next_payment_date: next, remaining_count: left } = row
  if (type === 'period')
    return daysBetween(today, next) === undefined || hasPassed(next, today) ? 'expired' : 'ok'
  if (type !== 'count') return 'ok'
  if (hasPassed(row.count_validity_date, today) || (left != null && Number(left) <= 0)) return 'expired'
  return left != null && Number(left) <= LOW_COUNT ? 'low_count' : 'ok'
}

/** Returns a badge that tells whether the next payment should be requested, and why. */
export function targetBadge(row: DelinquentEntry, today?: string) {
  const state = targetState(row, today)
  if (state === 'ok') return { label: '정상', color: 'neutral' } as const
  if (state === 'low_count') return { label: '잔여 부족', color: 'warning' } as const
  const isUsedUp = row.payment_type === 'count' && Number(row.remaining_count) <= 0
  return { label: isUsedUp ? '횟수 소진' : '기간 만료', color: 'error' } as const
}

export function dueText(row: DelinquentEntry) {
  if (row.payment_type === 'period') return `다음 납부일 ${dayOf(row.next_payment_date) || '-'}`
  if (row.payment_type !== 'count') return '-'
  return `잔여 ${row.remaining_count ?? '-'}회 · 유효 ${dayOf(row.count_validity_date) || '-'}`
}

export type PaymentTarget = ReturnType<typeof paymentTarget>
/** Converts an entry to a row. `detailId` is the payment that the row's actions use. */
export function paymentTarget(entry: DelinquentEntry, position: number) {
  const detailId = entry.payment_detail_id ?? entry.detail_id ?? (Number(entry.id) || undefined)
  return {
    ...entry,
    id: entry.id ?? detailId ?? `row-${position}`,
    detailId,
    memberKey: entry.member_pk ?? entry.member ?? entry.member_id_pk ?? undefined,
    member_name: entry.member_name || entry.name || '-',
    lesson_title: entry.lesson_title || '-',
    member_id: entry.member_display_id ?? entry.member_id ?? cardNumber(''),
    tel: entry.member_tel ?? entry.tel ?? '',
  }
}

/** The member's data for the quick view until the record has loaded. */
export const targetMember = (target: PaymentTarget) =>
  ({
    ...target,
    id: target.memberKey,
    name: target.member_name,
    status: target.member_status ?? target.status,
    photo_url: target.member_photo_url ?? target.photo_url,
  }) as unknown as MemberRow

export const TARGET_COLUMNS: TableColumn<PaymentTarget>[] = [
  { accessorKey: 'photo_url', header: '사진', cellType: 'photo' },
  {
    accessorKey: 'member_name',
    header: '이름',
    cellType: 'name',
    identityPhotoKey: 'photo_url',
    sortable: true,
  },
  { accessorKey: 'member_id', header: '회원번호', defaultVisible: false },
  { accessorKey: 'lesson_title', header: '수업', sortable: true, hideInCard: true },
  {
    accessorKey: 'payment_type',
    header: '유형',
    sortable: true,
    yieldsPlace: true,
    exportValue: ({ payment_type }) => paymentTypeLabel(payment_type),
  },
  { accessorKey: 'amount', header: '직전 납부액', cellType: 'amount', sortable: true, yieldsPlace: true },
  { accessorKey: 'due_info', header: '만료/유효', exportValue: dueText },
  { accessorKey: 'status', header: '상태', cellType: 'status', exportValue: (row) => targetBadge(row).label },
  { accessorKey: 'actions', header: '관리', cellType: 'actions' },
]
