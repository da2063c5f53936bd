const grouped = new Intl.NumberFormat('ko-KR')

/** Returns an amount for display: "12,000원", or "0원" if it is missing. */
export const formatWon = (amount: unknown) => `${grouped.format(parseWonAmount(amount))}원`

const UNITS: [unit: string, won: number][] = [
  ['억', 100_000_000],
  ['만', 10_000],
  ['천', 1_000],
  ['백', 100],
]
/**
 * Parses an amount with Korean units, such as "15만 5천원". Returns `undefined` if it has no such unit, and NaN if it is invalid.
 */
export function parseWonText(value: unknown): number | undefined {
  const text = String(value ?? '').replace(/[\s,원₩]/g, '')
  return UNITS.some(([unit]) => text.includes(unit)) ? Math.round(sumOf(text, UNITS)) : undefined
}
function sumOf(text: string, [first, ...smaller]: typeof UNITS): number {
  if (!first) return /^(\d+(\.\d+)?)?$/.test(text) ? Number(text) : NaN
  const [unit, won] = first
  const at = text.indexOf(unit)
  if (at < 0) return sumOf(text, smaller)
  return (at ? sumOf(text.slice(0, at), smaller) : 1) * won + sumOf(text.slice(at + 1), smaller)
}

/** Returns an amount in whole won, however it is written: "1,200원", "7500.00", "15만원". Missing and invalid amounts count as 0. */
export function parseWonAmount(value: unknown): number {
  const spelled = parseWonText(value)
  if (spelled !== undefined) return spelled || 0
  const text = String(value ?? '').split('.')[0]!
  const amount = typeof value === 'number' ? Math.trunc(value) : Number(text.replace(/[^\d-]/g, ''))
  // `|| 0` turns -0 into 0: it would be shown with its sign.
  return Number.isFinite(amount) ? amount || 0 : 0
}
