import type { CenterMembership } from '@/core/center/centerEntry'

export type CenterSort = 'name|asc' | 'name|desc' | 'role|asc'
export const CENTER_SORTS: { value: CenterSort; label: string }[] = [
  { value: 'name|asc', label: '이름 ↑' },
  { value: 'name|desc', label: '이름 ↓' },
  { value: 'role|asc', label: '권한순' },
]

const MOST_CARDS = 20
/** Splits Korean syllables into letters, so that a half-typed syllable already matches. */
const fold = (text?: string | null) => (text ?? '').toLowerCase().normalize('NFKD')
const ROLES = ['admin', 'instructor', 'staff', 'driver', 'member']
const byName = (a: CenterMembership, b: CenterMembership) =>
  (a.center_name ?? '').localeCompare(b.center_name ?? '', 'ko')
const rank = ({ role }: CenterMembership) => (ROLES.includes(role) ? ROLES.indexOf(role) : ROLES.length)
const COMPARE: Record<CenterSort, typeof byName> = {
  'name|asc': byName,
  'name|desc': (a, b) => byName(b, a),
  'role|asc': (a, b) => rank(a) - rank(b),
}

/** Returns a function that names the account's role in a centre. Unknown roles are shown as they are. */
export const roleLabels = (memberTitle: string) => {
  const labels: Record<string, string> = {
    admin: '관리자',
    instructor: '강사',
    staff: '직원',
    driver: '기사',
    member: memberTitle,
  }
  return (role: string) => labels[role] ?? role
}

/** Returns the cards on screen. Centres beyond the limit are found by searching. */
export function shownCenters(
  centers: CenterMembership[],
  search: string,
  sort: CenterSort,
  roleLabel: (role: string) => string,
) {
  const term = fold(search.trim())
  return centers
    .filter(({ center_code, center_name, role }) =>
      [center_name, center_code, role, roleLabel(role)].some((text) => fold(text).includes(term)),
    )
    .sort(COMPARE[sort])
    .slice(0, MOST_CARDS)
}
