import { listBirthdays, type BirthdayPerson, type DashboardMemberStats, type MemberRow } from '@/api/members'
import type { PaymentTarget } from '@/api/payments'
import { isFormerEmployee, listStaff } from '@/api/staff'
import { daysUntilBirthday } from '@/components/member/list/birthday'
import { daysLater, todayInSeoul } from '@/utils/dates'

const korean = new Intl.Collator('ko')
const isRecord = <Value>(value: Value): value is Value & object =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
const listOrNone = (value: unknown) => (Array.isArray(value) ? value : [])

/**
 * Returns a person with the id in `id`, which the server sends under several names; `undefined` if the value
 * isn't a record.
 */
export function normalizePerson<Person extends object>(value: Person | null | undefined) {
  if (!isRecord(value)) return undefined
  const { id, member_id, user_id, pk, tags, tags_detail } = value as Record<string, unknown>
  return {
    ...value,
    id: (id ?? member_id ?? user_id ?? pk) as number | undefined,
    tags: listOrNone(tags),
    tags_detail: listOrNone(tags_detail),
  }
}

/** Returns the figures for the dashboard's card about members. */
export const memberCounts = (stats: DashboardMemberStats) => ({
  total: stats.total_members,
  active: stats.active_members,
  paused: stats.paused_members,
  waiting: stats.prospect_members,
  new_this_month: stats.new_members_this_month,
  ended_this_month: stats.withdrawn_members_this_month,
})

/** Returns this month's birthdays of members and employees, sorted by day. */
export function birthdayPeople({ birthday_members, birthday_staff }: DashboardMemberStats): BirthdayPerson[] {
  const typed = (people: BirthdayPerson[], person_type: BirthdayPerson['person_type']) =>
    people.flatMap((person) => {
      const known = normalizePerson(person)
      return known ? { ...known, person_type } : []
    })
  const dayOf = ({ birth }: BirthdayPerson) => Number(birth?.slice(8, 10)) || 99
  return [...typed(birthday_members, 'member'), ...typed(birthday_staff, 'staff')].sort(
    (a, b) => dayOf(a) - dayOf(b) || korean.compare(a.name ?? '', b.name ?? ''),
  )
}

const NEAR_DAYS = 14
/**
 * Loads the birthdays of the coming days that fall in the next month, which this month's statistics don't
 * contain.
 */
export async function birthdaysOfNextMonth(center: string): Promise<BirthdayPerson[]> {
  const today = todayInSeoul()
  if (daysLater(today, NEAR_DAYS).slice(0, 7) === today.slice(0, 7)) return []
  const [lists, staff] = await Promise.all([listBirthdays(center), listStaff(center)])
  const isComing = ({ birth }: BirthdayPerson) =>
    birth?.slice(5, 7) !== today.slice(5, 7) && daysUntilBirthday(birth) <= NEAR_DAYS
  return [
    ...[...lists.weekly_birthdays, ...lists.next_week_birthdays].map((one) => ({
      ...one,
      person_type: 'member' as const,
    })),
    ...staff
      .filter((one) => !isFormerEmployee(one))
      .map((one) => ({ ...(one as BirthdayPerson), person_type: 'staff' as const })),
  ].filter(isComing)
}

/** Groups this month's birthdays and the following ones by period. */
export function birthdayGroups(ofMonth: BirthdayPerson[], coming: BirthdayPerson[] = []) {
  const people = [...ofMonth, ...coming]
  const within = (from: number, to: number) =>
    people.filter(({ birth }) => {
      const days = daysUntilBirthday(birth)
      return days >= from && days <= to
    })
  return {
    today_birthdays: within(0, 0),
    weekly_birthdays: within(0, 7),
    next_week_birthdays: within(8, 14),
    monthly_birthdays: ofMonth,
  }
}

/**
 * Returns the member of a payment row. The row's `id` is the payment's and `member_id` is the member's
 * number; without a `member` record only `member_pk` is the member's id.
 */
export function memberOfTarget(target: PaymentTarget): MemberRow | undefined {
  if (isRecord(target.member)) return normalizePerson(target.member)
  const { member_pk: id, member_id, photo_url, tel_relation, relation } = target
  if (!id) return undefined
  const tel = target.tel || target.member_tel || target.phone
  return { id, member_id, name: target.name || target.member_name, photo_url, tel, tel_relation, relation }
}
