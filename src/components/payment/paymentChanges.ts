import { MEMBER_ALERT_TYPES } from '@/api/members'
import { PAYMENT_METHODS, PAYMENT_TYPES, type PaymentAuditLogEntry } from '@/api/payments'
import { seoulTime } from '@/utils/dates'
import { labelIn } from '@/utils/labelIn'

export const PAYMENT_AUDIT_FIELD_LABELS: Record<string, string> = {
  remaining_count: '남은 횟수',
  initial_count: '등록 횟수',
  applied_start_date: '적용 시작일',
  count_validity_date: '유효 기간',
  next_payment_date: '다음 납부일',
  alert_before_days: '알림 기준일',
  alert_when_remaining_count: '알림 기준 횟수',
  alert_type: '알림 방식',
  amount: '납부 금액',
  memo: '메모',
  description: '비고',
  payment_method: '납부 수단',
  payment_type: '납부 방식',
  is_paid: '납부 완료',
  created: '생성',
  deleted: '삭제',
}

const EVENTS: Record<string, string> = { created: '생성', deleted: '삭제' }
const TYPES: Record<string, string> = { ...PAYMENT_TYPES, mixed: '혼합' }
const PAID: Record<string, string> = { true: '완료', 1: '완료', false: '미완료', 0: '미완료' }
/** Typed texts are shown unchanged: a phone number in a memo isn't an amount. */
const TYPED = ['memo', 'description', 'payment_method']
const NUMBER = /^[+-]?\d+(\.\d+)?$/
const grouped = new Intl.NumberFormat('ko-KR', { maximumFractionDigits: 20 })

/** Returns a value as the log shows it, depending on its field. */
export function paymentChangeValue(field: string, value: PaymentAuditLogEntry['old_value']): string {
  const text = String(value ?? '')
  const name = text.trim()
  if (!name || text === 'None') return '-'
  const known =
    (field === 'is_paid' && labelIn(PAID, name.toLowerCase())) ||
    labelIn(EVENTS, name) ||
    (field === 'payment_type' && labelIn(TYPES, name)) ||
    (field === 'payment_method' && labelIn(PAYMENT_METHODS, name)) ||
    (/(^|_)alert_type$/.test(field) && labelIn(MEMBER_ALERT_TYPES, name))
  if (known) return known
  return !TYPED.includes(field) && NUMBER.test(name) ? grouped.format(Number(name)) : text
}

const korean = new Intl.Collator('ko')
/** Sorts amounts and counts by size, before texts. */
export function compareChangeValues(one: string, other: string) {
  const [a, b] = [one, other].map((text) => Number(text.replaceAll(',', ''))) as [number, number]
  if (isNaN(a) || isNaN(b)) return Number(isNaN(a)) - Number(isNaN(b)) || korean.compare(one, other)
  return a - b
}

/** Converts changes to the texts that the table shows, searches and sorts. */
export const paymentChangeRows = (entries: PaymentAuditLogEntry[]) =>
  entries.map((entry, index) => {
    const { changed_field: field = '', changed_at: at } = entry
    return {
      id: entry.id ?? `${at || 'audit'}-${index}`,
      member_name: entry.member_name || '-',
      changed_field: labelIn(PAYMENT_AUDIT_FIELD_LABELS, field) ?? (field || '-'),
      old_value: paymentChangeValue(field, entry.old_value),
      new_value: paymentChangeValue(field, entry.new_value),
      note: entry.note || '-',
      changed_by_name: entry.changed_by_name || '-',
      changed_at: seoulTime(at).replace('T', ' ') || at || '-',
    }
  })
export type PaymentChangeRow = ReturnType<typeof paymentChangeRows>[number]
