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

/**
 * Handles an input event of a field that groups its digits, such as a phone number or an amount: formats the text, keeps the
 * caret behind the same digit, and returns the new text. `shown` is the field's text before the event.
 */
export function applyFormattedDigits(
  event: Event,
  shown: string,
  format: (digits: string) => string,
  limit?: number,
) {
  const input = event.target
  if (!(input instanceof HTMLInputElement)) return ''
  const edited = editDigits({
    text: input.value,
    caret: input.selectionStart ?? input.value.length,
    shown,
    kind: (event as InputEvent).inputType,
    limit,
    format,
  })
  if (input.value !== edited.text) input.value = edited.text
  if (document.activeElement === input) input.setSelectionRange(edited.caret, edited.caret)
  return edited.text
}

interface DigitEdit {
  text: string
  caret: number
  shown: string
  kind?: string
  limit?: number
  format: (digits: string) => string
}

/**
 * Applies an edit to the digits of a field. Deleting a separator deletes the digit beside it: otherwise the
 * separator would be added again, and the caret would never pass it.
 */
function editDigits({ text, caret, shown, kind = '', limit, format }: DigitEdit) {
  let digits = digitsOnly(text)
  let before = digitsOnly(text.slice(0, caret)).length
  if (kind.startsWith('delete') && digits === digitsOnly(shown)) {
    if (kind !== 'deleteContentForward') before--
    digits = digits.slice(0, before) + digits.slice(before + 1)
  }
  digits = digitsOnly(digits, limit)
  const formatted = format(digits)
  return { text: formatted, caret: before < digits.length ? afterDigit(formatted, before) : formatted.length }
}

function afterDigit(text: string, count: number) {
  let at = 0
  for (let digits = 0; digits < count; at++) if (/\d/.test(text[at]!)) digits++
  return at
}
