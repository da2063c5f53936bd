import { digitsOnly } from '@/utils/digits'

/** Of the numbers that begin with 050; all others have fewer. */
const MOST_DIGITS = 12

/** A centre's own number as it is stored: hyphenated, unlike people's numbers, which are stored as digits. */
export function formatCenterContact(value: unknown) {
  const digits = digitsOnly(value, MOST_DIGITS)
  return groupsOf(digits)
    .map(([from, to]) => digits.slice(from, to))
    .filter(Boolean)
    .join('-')
}

function groupsOf(digits: string) {
  const { length } = digits
  if (digits.startsWith('02')) return cutAt(2, length > 9 ? 6 : 5)
  if (length === 8 && digits.startsWith('1')) return cutAt(4, 8)
  if (length > 10 && digits.startsWith('050')) return cutAt(4, length === 12 ? 8 : 7)
  if (length < 8) return cutAt(3, 7)
  return cutAt(3, length === 11 ? 7 : 6)
}

const cutAt = (first: number, second: number) => [
  [0, first],
  [first, second],
  [second, MOST_DIGITS],
]
