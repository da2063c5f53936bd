import { applyFormattedDigits, digitsOnly } from './digits'

/**
 * Returns the digits to dial in Korea, however the number was written. "+82 10-…" and mobile numbers from spreadsheets get their
 * leading zero back; foreign numbers keep their "+".
 */
export function phoneDigits(value: unknown) {
  const digits = digitsOnly(value)
  const national = /^(?:00)?820?([1-9]\d{7,10})$/.exec(digits)?.[1]
  if (national) return /^1[5-9]\d{6}$/.test(national) ? national : `0${national}`
  if (/^10\d{8}$/.test(digits)) return `0${digits}`
  return digits && /^\s*\+/.test(String(value)) ? `+${digits}` : digits
}

/** Formats any input as a Korean phone number with hyphens, also while it is being typed. */
export function formatPhoneNumber(value: unknown) {
  if (isMasked(value)) return value.trim()
  const digits = phoneDigits(value)
  const { length } = digits
  // Keep foreign numbers, and two numbers in one text, as they were written.
  if (digits.startsWith('+') || length > LONGEST) return String(value).trim()
  if (digits.startsWith('02')) {
    if (length < 3) return digits
    return length < 6 ? group(digits, 2) : group(digits, 2, length === 9 ? 3 : 4)
  }
  if (length === 8 && digits.startsWith('1')) return group(digits, 4)
  if (/^(050|0303)/.test(digits)) {
    if (length < 11) return digits
    return group(digits, 4, length === 11 ? 3 : 4)
  }
  if (length < 7) return digits
  if (length < 10) return group(digits, 3)
  return group(digits, 3, length === 10 ? 3 : 4)
}
/**
 * Whether a number is masked, "010-****-9474", because the user may not read it. Without its stars it would look like another
 * number.
 */
const isMasked = (value: unknown): value is string => typeof value === 'string' && /\d\D*\*/.test(value)
/** Length of numbers that begin with 050 or 0303. All others are shorter. */
const LONGEST = 12

/**
 * Handles an input event of a phone field, like `applyFormattedDigits`. Also converts a pasted "+82 10-…", and allows numbers
 * that begin with 050 or 0303 one digit more than `limit`.
 */
export function applyPhoneInput(event: Event, shown: string, limit?: number) {
  const input = event.target as HTMLInputElement
  // Users can't complete a number that they can't read: typing starts a new one.
  if (isMasked(shown) && isMasked(input.value)) input.value = (event as InputEvent).data ?? ''
  const digits = phoneDigits(input.value)
  if (digits !== digitsOnly(input.value)) input.value = digits
  return applyFormattedDigits(
    event,
    shown,
    formatPhoneNumber,
    limit && limit + Number(/^(050|0303)/.test(digits)),
  )
}

function group(digits: string, first: number, second?: number) {
  const rest = digits.slice(first)
  return second === undefined
    ? `${digits.slice(0, first)}-${rest}`
    : `${digits.slice(0, first)}-${rest.slice(0, second)}-${rest.slice(second)}`
}
