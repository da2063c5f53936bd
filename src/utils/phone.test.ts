/*
 * Checks phone numbers in two ways. Whole or unfinished values go straight through
 * `formatPhoneNumber`, while edits are replayed as input events on a real field that
 * `applyPhoneInput` handles. The second table also checks the caret, because the handler can
 * rewrite the text around it.
 */
import { describe, expect, it } from 'vitest'
import { applyPhoneInput, formatPhoneNumber } from './phone'

// "+82 (0)10 9215 3084" loses 820, and the remaining 1092153084 gets one zero back: eleven digits,
// grouped 3-4-4. "+82 1588-1234" leaves eight digits that begin with 15, which take no zero.
it.each([
  [null, ''],
  ['번호 없음', ''],
  ['(010)1234 5678', '010-1234-5678'],
  ['010 1234 5678', '010-1234-5678'],
  ['+82 10-9215-3084', '010-9215-3084'],
  ['+82 (0)10 9215 3084', '010-9215-3084'],
  ['+82-2-123-4567', '02-123-4567'],
  ['+82 507 1234 5678', '0507-1234-5678'],
  ['+82 1588-1234', '1588-1234'],
  ['+1 415-555-0100', '+1 415-555-0100'],
  ['010-****-9474', '010-****-9474'],
  ['010-1234-5678 / 010-8765-4321', '010-1234-5678 / 010-8765-4321'],
  [1012345678, '010-1234-5678'],
  ['0212345678', '02-1234-5678'],
  ['021234567', '02-123-4567'],
  ['0311234567', '031-123-4567'],
  ['0111234567', '011-123-4567'],
  ['07012345678', '070-1234-5678'],
  ['15881234', '1588-1234'],
  ['05051234567', '0505-123-4567'],
  ['050712345678', '0507-1234-5678'],
  ['030312345678', '0303-1234-5678'],
  ['1301', '1301'],
  ['12345', '12345'],
  // Unfinished numbers
  ['02', '02'],
  ['02123', '02-123'],
  ['021234', '02-1234-'],
  ['0505123456', '0505123456'],
  ['010123', '010123'],
  ['0101234', '010-1234'],
  ['010123456789', '010-1234-56789'],
])('formats %j as %j', (value, shown) => expect(formatPhoneNumber(value)).toBe(shown))

// Deleting only a hyphen would change no digit, so the digit beside it goes too: backspace at
// 010|1234-5678 leaves 0112345678, ten digits, shown as 011-234-5678.
describe('a phone field', () => {
  const backspace = 'deleteContentBackward'
  // The caret is written as "|", before and after the browser's own edit.
  it.each([
    ['typing', '010-123', '010-1234|', 'insertText', '010-1234|'],
    ['typing in the middle', '010-123-4567', '010-9|123-4567', 'insertText', '010-9|123-4567'],
    ['letters', '010', '010ㅁ|', 'insertText', '010|'],
    ['more digits than fit', '010-1234-5678', '010-1234-56789|', 'insertText', '010-1234-5678|'],
    [
      'the same number pasted without hyphens',
      '010-1234-5678',
      '01012345678|',
      'insertFromPaste',
      '010-1234-5678|',
    ],
    ['a number pasted as phones keep it', '', '+82 10-1234-5678|', 'insertFromPaste', '010-1234-5678|'],
    ['a number with one digit more', '0507-123-4567', '0507-123-45678|', 'insertText', '0507-1234-5678|'],
    ['deleting the last hyphen', '02-1234-', '02-1234|', backspace, '02-123|'],
    ['deleting a hyphen in the middle', '010-1234-5678', '010|1234-5678', backspace, '01|1-234-5678'],
    ['deleting a hyphen forwards', '010-1234-5678', '010|1234-5678', 'deleteContentForward', '010|-234-5678'],
    ['deleting a digit', '010-1234-5678', '010-123|-5678', backspace, '010-123|-5678'],
    ['typing into a masked number', '010-****-9474', '010-****-94740|', 'insertText', '0|'],
    ['deleting in a masked number', '010-****-9474', '010-****-947|', backspace, '|'],
    [
      'a number pasted over a masked one',
      '010-****-9474',
      '01012345678|',
      'insertFromPaste',
      '010-1234-5678|',
    ],
  ])('%s', (_what, shown, edited, inputType, expected) => {
    const field = document.body.appendChild(document.createElement('input'))
    field.focus()
    // A browser has already changed the text and moved the caret when it fires `input`, so both
    // are set before the event; `shown` is the text before the edit.
    field.value = edited.replace('|', '')
    field.setSelectionRange(edited.indexOf('|'), edited.indexOf('|'))
    let answer = ''
    // The typed character stands just before the caret. In a masked number it is all that remains:
    // "010-****-94740|" becomes "0". Deletions carry null, which empties the field.
    const data = inputType === 'insertText' ? edited[edited.indexOf('|') - 1]! : null
    // The limit of 11 grows to 12 for numbers that begin with 050 or 0303, so 0507-1234-5678 fits.
    field.addEventListener('input', (event) => (answer = applyPhoneInput(event, shown, 11)))
    // Listeners run before `dispatchEvent` returns, so `answer` is set by the next line.
    field.dispatchEvent(new InputEvent('input', { inputType, data }))
    const caret = field.selectionStart!
    field.remove()
    expect(`${field.value.slice(0, caret)}|${field.value.slice(caret)}`).toBe(expected)
    expect(answer).toBe(field.value)
  })
})
