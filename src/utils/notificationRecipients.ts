import { phoneDigits } from './phone'

export const NOTIFICATION_RECIPIENT_LIMIT = 1000
const LONGEST_NAME = 100
const LONGEST_MESSAGE = 4000
const SELECTION_LIFETIME = 300_000
/** Whether a number, given by its digits, can receive messages. */
export const isMobileNumber = (digits: string) => /^010\d{8}$/.test(digits)

export interface NotificationRecipient {
  name: string
  /** Eleven digits beginning with 010. */
  tel: string
  source: 'member' | 'prospect' | 'manual'
  /** Members who are reached by this number. A colleague may correct a member's number before the message is sent. */
  members?: Member[]
}
interface Member {
  id: string
  name: string
}
/** Selected people for the message composer. Passed in the history entry, never in the address. */
export interface NotificationSelection {
  recipients: NotificationRecipient[]
  /** Number of people left out because they have no valid mobile number. */
  invalid: number
  /** Names of the people without a valid mobile number: they must be informed in another way. */
  unreached?: string[]
  /** Number of people who share their number with another recipient. One message goes there, with both names. */
  duplicate: number
  /** Number of people who were selected, and number of rows in the list from which they were selected. */
  chosen?: number
  listed?: number
  message?: string
  centerCode: string
  userId: string
  createdAt: number
}
/** Adds a name to the names of the people who share a number. */
export function withName(names = '', name?: string | null) {
  const all = new Set([...names.split(', '), name ?? ''].filter(Boolean))
  return [...all].join(', ').slice(0, LONGEST_NAME)
}
interface Person {
  name?: string | null
  tel?: string | number | null
  members?: Member[]
}
/** Adds a person to the recipient `before`, who has the same number. */
export function withPerson(
  before: NotificationRecipient,
  { name, members = [] }: Person,
): NotificationRecipient {
  const all = new Map([...(before.members ?? []), ...members].map((member) => [member.id, member]))
  return {
    ...before,
    name: withName(before.name, name && String(name)),
    ...(all.size && { members: [...all.values()] }),
  }
}

export function normalizeNotificationRecipients(people: (Person | null | undefined)[]) {
  const recipients = new Map<string, NotificationRecipient>()
  let invalid = 0
  let duplicate = 0
  for (const person of people) {
    const tel = phoneDigits(person?.tel)
    if (!isMobileNumber(tel)) invalid++
    else {
      const before = recipients.get(tel)
      if (before) duplicate++
      recipients.set(tel, withPerson(before ?? { name: '', tel, source: 'manual' }, person!))
    }
  }
  return { recipients: [...recipients.values()], invalid, duplicate }
}

/** Separates members whose phone number has changed since they were selected. Masked numbers can't be compared. */
export function withoutMoved(
  recipients: readonly NotificationRecipient[],
  present: readonly { id: number | string; name: string; tel: string | null }[],
) {
  const readable = present.filter(({ tel }) => !tel?.includes('*'))
  const known = new Map(readable.map(({ id, name, tel }) => [String(id), { name, tel: phoneDigits(tel) }]))
  const moved: NotificationRecipient[] = []
  const staying = recipients.flatMap((one) => {
    const { members = [], source } = one
    const gone = members.filter(({ id }) => known.has(id) && known.get(id)!.tel !== one.tel)
    if (!gone.length) return one
    for (const { id } of gone) {
      const { name, tel } = known.get(id)!
      moved.push({ name, tel, source, members: [{ id, name }] })
    }
    // Siblings and guests may still be reached by the old number.
    const names = one.name.split(', ').filter((name) => !gone.some((member) => member.name === name))
    const others = members.filter((member) => !gone.includes(member))
    return names.length || others.length ? { ...one, name: names.join(', '), members: others } : []
  })
  return { staying, moved }
}

export const isMessageText = (message: unknown): message is string =>
  typeof message === 'string' && message.length <= LONGEST_MESSAGE

/** Returns the selection that was passed, or `null` if it is for another centre or account, or too old. */
export function readNotificationSelection(
  selection: NotificationSelection | null | undefined,
  centerCode: string | undefined,
  userId: string | number | undefined,
  now = Date.now(),
) {
  if (!centerCode || !userId || !selection) return null
  const { createdAt, recipients, message } = selection
  const isOwn = selection.centerCode === centerCode && selection.userId === String(userId)
  const isFresh = Number.isFinite(createdAt) && createdAt <= now && now - createdAt <= SELECTION_LIFETIME
  const hasPeople = Array.isArray(recipients) && recipients.length <= NOTIFICATION_RECIPIENT_LIMIT
  if (!isOwn || !isFresh || !hasPeople || (message !== undefined && !isMessageText(message))) return null
  const checked = normalizeNotificationRecipients(recipients)
  return {
    recipients: checked.recipients,
    message: message ?? '',
    invalid: checked.invalid + countOf(selection.invalid),
    unreached: selection.unreached,
    duplicate: checked.duplicate + countOf(selection.duplicate),
    chosen: countOf(selection.chosen),
    listed: countOf(selection.listed),
  }
}

const countOf = (value: unknown) => (Number.isSafeInteger(value) && Number(value) > 0 ? Number(value) : 0)
