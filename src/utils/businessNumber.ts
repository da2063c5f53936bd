import { digitsOnly } from './digits'

/** Any input as a Korean business registration number, "000-00-00000"; unfinished ones keep the same places. */
export function formatBusinessNumber(value: unknown) {
  const digits = digitsOnly(value, 10)
  return [digits.slice(0, 3), digits.slice(3, 5), digits.slice(5)].filter(Boolean).join('-')
}
