import type { BirthdayLists, DashboardMemberStats, MemberStatistics } from '../../src/api/members'
import { daysBetween } from '../../src/utils/dates'
import { coveredMonths, monthlyReport } from '../core/months'
import type { Call, Subsystem } from '../core/server'
import { employees } from '../tables/employees'
import { members, type MemberRecord } from '../tables/members'
import { prospects } from '../tables/prospects'
import { tagDistribution } from '../tables/tags'

const inMonth = (day: unknown, month: string) => String(day ?? '').startsWith(month)
const share = (part: number, whole: number) => (whole ? (part / whole) * 100 : 0)
const average = (days: number[]) => (days.length ? days.reduce((a, b) => a + b, 0) / days.length / 30.4 : 0)

function birthdays(call: Call): BirthdayLists {
  const { today } = call.world
  const rows = call.rows(members).rows.filter((row) => row.birth)
  /** Days from today to the birthday of this year. */
  const ahead = (row: MemberRecord) => daysBetween(today, today.slice(0, 4) + row.birth!.slice(4))!
  const toSunday = (7 - new Date(today).getUTCDay()) % 7
  return {
    today_birthdays: rows.filter((row) => ahead(row) === 0),
    weekly_birthdays: rows.filter((row) => ahead(row) > 0 && ahead(row) <= toSunday),
    next_week_birthdays: rows.filter((row) => ahead(row) > toSunday && ahead(row) <= toSunday + 7),
    monthly_birthdays: rows.filter((row) => row.birth!.slice(5, 7) === today.slice(5, 7)),
  } as BirthdayLists
}

function statistics(call: Call): MemberStatistics {
  const { today } = call.world
  const month = today.slice(0, 7)
  const rows = call.rows(members).rows
  const current = rows.filter((row) => row.status !== '이용종료')
  const counted = (test: (row: MemberRecord) => unknown, of = current) => of.filter(test).length
  const joined = counted((row) => inMonth(row.start_day, month), rows)
  const left = counted((row) => inMonth(row.end_day, month), rows)
  const ended = rows.filter((row) => row.start_day && row.end_day)
  const completion = (key: string, label: string, test: (row: MemberRecord) => unknown) => {
    const count = counted(test)
    return { key, label, count, total: current.length, rate: share(count, current.length) }
  }
  const age = (row: MemberRecord) => (row.birth ? daysBetween(row.birth, today)! / 365.25 : -1)
  const ages = (label: string, from: number, to: number) => ({
    label,
    count: counted((row) => age(row) >= from && age(row) < to),
  })
  const { months, period } = coveredMonths(today)
  return {
    as_of: today,
    ...period,
    total_members: rows.length,
    current_members: current.length,
    active_members: counted((row) => row.status === '이용중'),
    paused_members: counted((row) => row.status === '일시중지'),
    withdrawn_members: rows.length - current.length,
    status_unspecified: 0,
    prospect_members: call.rows(prospects).rows.length,
    new_members_this_month: joined,
    withdrawn_members_this_month: left,
    net_growth_this_month: joined - left,
    churn_rate: share(left, current.length + left),
    avg_active_months: average(current.map((row) => daysBetween(row.start_day, today)!)),
    active_duration_sample_count: current.length,
    avg_retention_months: average(ended.map((row) => daysBetween(row.start_day, row.end_day)!)),
    ended_duration_sample_count: ended.length,
    birthdays_this_month: counted((row) => row.birth?.slice(5, 7) === today.slice(5, 7)),
    gender_male: counted((row) => row.gender === '남자'),
    gender_female: counted((row) => row.gender === '여자'),
    gender_unspecified: counted((row) => !row.gender),
    age_group_counts: [
      ages('미취학', 0, 7),
      ages('초등', 7, 13),
      ages('중등', 13, 16),
      ages('고등', 16, 19),
      ages('성인', 19, 120),
      ages('미확인', -1, 0),
    ],
    monthly_changes: months.map((label) => {
      const new_members = counted((row) => inMonth(row.start_day, label), rows)
      const withdrawn_members = counted((row) => inMonth(row.end_day, label), rows)
      return { month: label, new_members, withdrawn_members, net_growth: new_members - withdrawn_members }
    }),
    contactable_members: counted((row) => row.tel),
    linked_account_members: counted((row) => row.linked_users?.length),
    lesson_enrolled_members: counted((row) => row.lesson_schedules.length),
    profile_completion: [
      completion('contact', '연락처', (row) => row.tel),
      completion('birth', '생년월일', (row) => row.birth),
      completion('photo', '사진', (row) => row.photo_url),
      completion('address', '주소', (row) => row.address),
    ],
    tag_distribution: tagDistribution(
      call,
      'member',
      current.map((row) => row.tags),
    ),
  }
}

/** Returns the dashboard's figures about members. */
function summary(call: Call): DashboardMemberStats {
  const { active_members, paused_members, total_members, prospect_members, ...more } = statistics(call)
  const { new_members_this_month, withdrawn_members_this_month } = more
  const month = call.world.today.slice(5, 7)
  const isBornNow = ({ birth }: { birth?: string | null }) => birth?.slice(5, 7) === month
  const counts = { active_members, paused_members, total_members, prospect_members }
  return {
    ...counts,
    new_members_this_month,
    withdrawn_members_this_month,
    birthday_members: call.rows(members).rows.filter((row) => row.status !== '이용종료' && isBornNow(row)),
    birthday_staff: call.rows(employees).rows.filter((row) => row.status !== '퇴사' && isBornNow(row)),
  } as DashboardMemberStats
}

function report(call: Call, month: string) {
  const { rows } = call.rows(members)
  const within = (day: string | null | undefined, from: string, to: string) =>
    !!day && day >= from && day <= to
  return monthlyReport(call.world.today, month, (from, to) => ({
    joined: rows.filter((row) => within(row.start_day, from, to)).length,
    ended: rows.filter((row) => within(row.end_day, from, to)).length,
  }))
}

const routes: Subsystem = (on) => {
  on('GET /member/birthday/', birthdays)
  on('GET /member/stat/', (call) => {
    const month = call.query.get('report_month')
    if (month) return report(call, month)
    return call.query.get('summary') ? summary(call) : statistics(call)
  })
}
export default routes
