const whole = new Intl.NumberFormat('ko-KR')

/** A number as the server sent it; whatever is none counts as nothing. */
export function finite(value: unknown) {
  const number = Number(value ?? 0)
  return Number.isFinite(number) ? number : 0
}
/** People and things: whole, and never fewer than none. */
export const countOf = (value: unknown) => Math.max(0, Math.trunc(finite(value)))
/** "12,345" */
export const formatCount = (value: unknown) => whole.format(countOf(value))
