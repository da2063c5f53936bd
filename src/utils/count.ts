const whole = new Intl.NumberFormat('ko-KR')

/** Converts a value from the server to a number. Missing and invalid values count as 0. */
export function finite(value: unknown) {
  const number = Number(value ?? 0)
  return Number.isFinite(number) ? number : 0
}
/** Converts a number of people or things to a whole number of at least 0. */
export const countOf = (value: unknown) => Math.max(0, Math.trunc(finite(value)))
/** Returns a count for display: "12,345". */
export const formatCount = (value: unknown) => whole.format(countOf(value))
