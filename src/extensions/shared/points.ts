/** Whether a value is a number within the range, with at most two decimals. */
export function isWithin(value: unknown, least: number, most: number) {
  const number = Number(value)
  const isHundredth = Math.abs(number * 100 - Math.round(number * 100)) < 1e-6
  return value !== '' && value != null && number >= least && number <= most && isHundredth
}
