import { digitsOnly } from './digits'

/** Formats input as a Korean business registration number, "000-00-00000". Also works while it is being typed. */
export function formatBusinessNumber(value: unknown) {
  const digits = digitsOnly(value, 10)
  return [digits.slice(0, 3), digits.slice(3, 5), digits.slice(5)].filter(Boolean).join('-')
}
