/** The digits of a value, at most `limit` of them. */
export function digitsOnly(value: unknown, limit?: number) {
  const digits = String(value ?? '').replace(/[^0-9]/g, '')
  return limit === undefined ? digits : digits.slice(0, limit)
}

/** Filters the text input that raised the event in place, so that a typed or pasted non-digit never stays visible. */
export function applyDigitInput(event: Event, limit?: number) {
  const input = event.target
  if (!(input instanceof HTMLInputElement)) return ''
  const digits = digitsOnly(input.value, limit)
  if (input.value !== digits) input.value = digits
  return digits
}
