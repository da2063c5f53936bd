import { copyOf } from '@/utils/copyOf'
import { joined } from '@/utils/joined'
import type { Person } from '@/utils/namesakes'
import { createRequestId } from '@/utils/requestIdentity'
import { formatWon } from '@/utils/won'
import type {
  EventDivision,
  EventEntryRow,
  EventFee,
  EventFeeLine,
  EventPerson,
  EventRow,
  EventSettings,
  EventValues,
} from './records'

export function eventPeriodText({ start_date, end_date }: Pick<EventRow, 'start_date' | 'end_date'>) {
  if (!start_date) return '일정 미정'
  return end_date && end_date !== start_date ? `${start_date} ~ ${end_date}` : start_date
}

export const isWithdrawn = ({ registration }: Pick<EventEntryRow, 'registration'>) =>
  registration === 'cancelled'

/** Returns a person in the format of `useDistinctNames`. Guests have no member number. */
export const toPerson = ({ id, name, member_id }: EventPerson): Person =>
  member_id ? { id: member_id, name } : { id: `person:${id}`, name, number: '' }

/** Returns the person or team of an entry. */
export function participantOf({ name, people: [person], team_id }: EventEntryRow): Person {
  return team_id === null && person
    ? toPerson({ ...person, name })
    : { id: `team:${team_id}`, name, number: '' }
}

/**
 * Describes an entry's payments and what remains to be paid or refunded. `isCalledOff`: the participant has
 * withdrawn or the event is cancelled.
 */
export function feeSummaryText(fee: Omit<EventFee, 'records'> | null | undefined, isCalledOff = false) {
  if (!fee) return '참가비 없음'
  const { due, received, refunded, remaining, refund_remaining } = fee
  if (refund_remaining > 0) return `환불 확인 ${formatWon(refund_remaining)}`
  if (isCalledOff) return calledOffFeeText(fee)
  const held = received - refunded
  if (held > due) return joined(due && '입금 확인 완료', `초과 입금 ${formatWon(held - due)}`)
  if (refunded && (held < due || !due)) return refundedText(refunded, held)
  if (!due) return '참가비 없음'
  if (held === due) return '입금 확인 완료'
  return received ? `일부 입금 · 남은 금액 ${formatWon(remaining)}` : `미입금 ${formatWon(due)}`
}

/**
 * Describes the fee of a cancelled entry. Nothing remains to be paid, but earlier payments may have to be
 * refunded.
 */
function calledOffFeeText({ received, refund_due, refunded }: Omit<EventFee, 'records'>) {
  if (received > refunded && !refund_due) return `환불 확인 ${formatWon(received - refunded)}`
  return refunded ? refundedText(refunded, received - refunded) : '받을 참가비 없음'
}

const refundedText = (refunded: number, held: number) =>
  joined(`환불 완료 ${formatWon(refunded)}`, held > 0 && `남은 입금액 ${formatWon(held)}`)

export const feeLineText = ({ date, kind, amount, note }: EventFeeLine) =>
  joined(date, `${kind === 'refund' ? '환불' : '입금'} ${formatWon(amount)}`, note)

/** Splits award names by line or vertical bar and removes duplicates. */
export const splitAwards = (text: string | null | undefined) => [
  ...new Set(
    (text ?? '')
      .split(/[\r\n|]+/)
      .map((name) => name.trim())
      .filter(Boolean),
  ),
]

export const newEventDivision = (): EventDivision => ({
  id: createRequestId(),
  name: '',
  mode: 'individual',
  fee: 0,
  description: '',
})

export const newEventDraft = ({
  membership_id,
  today,
}: Pick<EventSettings, 'membership_id' | 'today'>): EventValues => ({
  title: '',
  kind: 'event',
  start_date: today,
  end_date: null,
  deadline: null,
  owner_id: membership_id,
  location: '',
  organizer: '',
  application_url: '',
  description: '',
  internal_note: '',
  options: { fees: false, documents: false, attachments: false, results: true },
  divisions: [{ ...newEventDivision(), name: '일반 참가' }],
})

const EDITABLE = [
  'title',
  'kind',
  'start_date',
  'end_date',
  'deadline',
  'owner_id',
  'location',
  'organizer',
  'application_url',
  'description',
  'internal_note',
  'options',
  'divisions',
] as const satisfies (keyof EventValues)[]

/** Copies the editable fields of an event. */
export const toEditableEvent = (event: EventValues) =>
  copyOf(Object.fromEntries(EDITABLE.map((field) => [field, event[field] ?? null]))) as unknown as EventValues
