import { applyCurrentMemberTitle } from '@/utils/memberTerminology'
import { todayInSeoul } from '@/utils/dates'
import type { BirthdayPerson } from '@/api/members'

const DAY = 86_400_000
const korean = new Intl.Collator('ko')

/** Reads a calendar day from "YYYY-MM-DD". */
function readDay(text: string | null | undefined) {
  const match = /^(\d{4})-(\d\d)-(\d\d)/.exec(text ?? '')
  if (!match) return
  const [year, month, day] = match.slice(1).map(Number) as [number, number, number]
  const date = new Date(year, month - 1, day)
  return date.getMonth() === month - 1 ? date : undefined
}
const today = () => readDay(todayInSeoul())!
const dayCount = (from: Date, to: Date) =>
  Math.round(
    (Date.UTC(to.getFullYear(), to.getMonth(), to.getDate()) -
      Date.UTC(from.getFullYear(), from.getMonth(), from.getDate())) /
      DAY,
  )

/**
 * Returns the days until the next birthday. Birthdays on 29 February fall on 1 March in common years. Without
 * a birth date the result is the highest number, which sorts last.
 */
export function daysUntilBirthday(birth: string | null | undefined, now = today()) {
  const born = readDay(birth)
  if (!born) return Number.MAX_SAFE_INTEGER
  const next = new Date(now.getFullYear(), born.getMonth(), born.getDate())
  const left = dayCount(now, next)
  if (left >= 0) return left
  const month = next.getMonth()
  next.setFullYear(next.getFullYear() + 1)
  // On 29 February of a leap year: count to 28 February of the next year.
  if (next.getMonth() !== month) next.setDate(0)
  return dayCount(now, next)
}

export function birthdayBadge(days: number) {
  if (days === 0) return '오늘'
  if (days === 1) return '내일'
  return days <= 7 ? `D-${days}` : ''
}

export const sortByBirthday = (people: (BirthdayPerson | null)[] | undefined, now = today()) =>
  (Array.isArray(people) ? people : [])
    .filter((person) => person !== null)
    .map((person) => ({ person, days: daysUntilBirthday(person.birth, now) }))
    .sort((a, b) => a.days - b.days || korean.compare(a.person.name ?? '', b.person.name ?? ''))

/** Returns the date of birth and the age: "15.03.02 · 10세". */
export function birthdayLine({ birth, age }: BirthdayPerson, now = today()) {
  const born = readDay(birth)
  const date = born ? birth!.slice(2, 10).replaceAll('-', '.') : '-'
  if (age !== undefined && age !== null && age !== '') return `${date} · ${age}세`
  if (!born) return `${date} · -`
  const isBefore =
    now.getMonth() < born.getMonth() || (now.getMonth() === born.getMonth() && now.getDate() < born.getDate())
  return `${date} · ${now.getFullYear() - born.getFullYear() - (isBefore ? 1 : 0)}세`
}

/** Returns the phone number for the contact button, and whose it is. */
export function birthdayContact(person: BirthdayPerson) {
  if (person.tel) return { phoneNumber: person.tel, relation: person.tel_relation || person.relation || '' }
  if (person.sub_tel)
    return { phoneNumber: person.sub_tel, relation: person.sub_tel_relation || '추가 연락처' }
}
export const portraitText = ({ name }: BirthdayPerson) => name || applyCurrentMemberTitle('회원')
