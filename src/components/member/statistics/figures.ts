import type { MemberStatistics } from '@/api/members'
import { countOf, formatCount } from '@/utils/count'

export const peopleText = (value: unknown) => `${formatCount(value)}명`
export const monthsText = (average: unknown, sample: unknown) =>
  countOf(sample) ? `${(Number(average) || 0).toFixed(1)}개월` : '-'

/** Returns the number of active and paused members, to which most percentages refer. */
export const baseOf = ({ current_members, active_members, paused_members }: Partial<MemberStatistics>) =>
  Math.max(countOf(current_members), countOf(active_members) + countOf(paused_members))

export function contactCompletion(statistics: Partial<MemberStatistics>) {
  const known = statistics.profile_completion?.find(({ key }) => key === 'contact')
  if (known) return known
  const [count, total] = [countOf(statistics.contactable_members), baseOf(statistics)]
  return { count, total, rate: total ? (count / total) * 100 : 0 }
}
