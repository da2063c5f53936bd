import type { MemberStatistics } from '@/api/members'

/** Figures are shown only after these: whatever the server sends, no screen shows "NaN명" or a rate of 120 %. */
export function countOf(value: unknown) {
  const count = Number(value)
  return Number.isFinite(count) ? Math.max(0, Math.trunc(count)) : 0
}
const grouped = (count: number) => count.toLocaleString('ko-KR')
export const countText = (value: unknown) => grouped(countOf(value))
export const peopleText = (value: unknown) => `${countText(value)}명`

export function rateOf(value: unknown) {
  const rate = Number(value)
  return Number.isFinite(rate) ? Math.min(100, Math.max(0, rate)) : 0
}
export const rateText = (value: unknown) => `${rateOf(value).toFixed(1)}%`

export function signedText(value: unknown) {
  const change = Number(value) || 0
  return `${change > 0 ? '+' : change < 0 ? '-' : ''}${grouped(Math.abs(change))}`
}
export const monthsText = (average: unknown, sample: unknown) =>
  countOf(sample) ? `${(Number(average) || 0).toFixed(1)}개월` : '-'
export const dayText = (value: unknown) =>
  String(value ?? '')
    .slice(0, 10)
    .replaceAll('-', '.')

/** "2026-01" as "26.01". */
export function monthLabel(month: string | undefined) {
  if (!month) return '-'
  const [year, rest] = month.split('-')
  return rest ? `${year!.slice(-2)}.${rest}` : month
}

/** Members in use or paused: what most shares refer to. */
export const baseOf = ({ current_members, active_members, paused_members }: Partial<MemberStatistics>) =>
  Math.max(countOf(current_members), countOf(active_members) + countOf(paused_members))

export function contactCompletion(statistics: Partial<MemberStatistics>) {
  const known = statistics.profile_completion?.find(({ key }) => key === 'contact')
  if (known) return known
  const [count, total] = [countOf(statistics.contactable_members), baseOf(statistics)]
  return { key: 'contact', label: '연락처', count, total, rate: total ? (count / total) * 100 : 0 }
}
