const grouped = new Intl.NumberFormat('ko-KR')

/** "12,000원"; a missing amount reads "0원". */
export const formatWon = (amount: unknown) => `${grouped.format(parseWonAmount(amount))}원`

/** Whole won of whatever an amount is written as: "1,200원", "7500.00", nothing. */
export function parseWonAmount(value: unknown): number {
  const text = String(value ?? '').split('.')[0]!
  const amount = typeof value === 'number' ? Math.trunc(value) : Number(text.replace(/[^\d-]/g, ''))
  // Never a minus zero, which would be shown with its sign.
  return Number.isFinite(amount) ? amount || 0 : 0
}
