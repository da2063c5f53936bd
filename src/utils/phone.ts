import { applyFormattedDigits, digitsOnly } from './digits'

/** Any input as a hyphenated Korean phone number; unfinished numbers get sensible forms while they are typed. */
export function formatPhoneNumber(value: unknown) {
  const digits = digitsOnly(value)
  const { length } = digits
  if (digits.startsWith('02')) {
    if (length < 3) return digits
    return length < 6 ? group(digits, 2) : group(digits, 2, 4)
  }
  if (length === 8 && digits.startsWith('1')) return group(digits, 4)
  if (digits.startsWith('050')) {
    if (length < 11) return digits
    return length === 11 ? group(digits, 4, 3) : group(digits, 4, 4)
  }
  if (length < 7) return digits
  if (length < 10) return group(digits, 3)
  return length === 10 ? group(digits, 3, 3) : group(digits, 3, 4)
}

/** The form of a stored number on detail pages and quick views. It groups short numbers in another way. */
export function formatDetailPhone(value: unknown) {
  const digits = digitsOnly(value)
  const { length } = digits
  const area = digits.startsWith('02') ? 2 : 3
  if (length <= area) return digits
  if (length <= area + (area === 2 ? 3 : 4)) return group(digits, area)
  return group(digits, area, length < area + 8 ? 3 : 4)
}

/** The form in which a new account's number is shown. Emergency numbers stay as they are; what is too long loses its end. */
export function formatSignupPhone(text: string) {
  const digits = digitsOnly(text)
  const { length } = digits
  if (/^(112|119|120|129|13\d{1,2})$/.test(digits)) return digits
  if (/^1[568]\d{0,6}$/.test(digits)) return split(digits, 4, 4)
  if (/^(050|0303)\d{0,8}$/.test(digits)) return split(digits.slice(0, 11), 4, 4)
  if (digits.startsWith('02')) return split(digits.slice(0, 10), 2, length < 10 ? 3 : 4)
  if (/^0\d/.test(digits)) return split(digits.slice(0, 11), 3, length > 7 && length < 11 ? 3 : 4)
  return digits
}

/** Handles one input event of a phone field, as `applyFormattedDigits` does. Numbers from 050 may have one digit above the limit. */
export function applyPhoneInput(event: Event, shown: string, limit?: number) {
  const isLong = digitsOnly((event.target as HTMLInputElement).value).startsWith('050')
  return applyFormattedDigits(event, shown, formatPhoneNumber, limit && limit + Number(isLong))
}

function group(digits: string, first: number, second?: number) {
  const rest = digits.slice(first)
  return second === undefined
    ? `${digits.slice(0, first)}-${rest}`
    : `${digits.slice(0, first)}-${rest.slice(0, second)}-${rest.slice(second)}`
}

/** Like `group`, but without a hyphen where nothing follows. */
const split = (digits: string, first: number, second: number) =>
  [digits.slice(0, first), digits.slice(first, first + second), digits.slice(first + second)]
    .filter(Boolean)
    .join('-')
