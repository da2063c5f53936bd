import { describe, expect, it } from 'vitest'
import { applyPhoneInput, formatDetailPhone, formatPhoneNumber, formatSignupPhone } from './phone'

it.each([
  [null, ''],
  ['번호 없음', ''],
  ['(010)1234 5678', '010-1234-5678'],
  [1012345678, '101-234-5678'],
  ['02', '02'],
  ['02123', '02-123'],
  ['021234', '02-1234-'],
  ['021234567', '02-1234-567'],
  ['02123456789', '02-1234-56789'],
  ['15881234', '1588-1234'],
  ['1588123', '158-8123'],
  ['0505123456', '0505123456'],
  ['05051234567', '0505-123-4567'],
  ['050512345678', '0505-1234-5678'],
  ['010123', '010123'],
  ['0101234', '010-1234'],
  ['0311234567', '031-123-4567'],
  ['010123456789', '010-1234-56789'],
])('formats %j as %j', (value, shown) => expect(formatPhoneNumber(value)).toBe(shown))

it.each([
  ['01012345678', '010-1234-5678'],
  ['0212345678', '02-1234-5678'],
  ['021234567', '02-123-4567'],
  ['15881234', '158-812-34'],
  ['0311', '031-1'],
  ['02', '02'],
  [undefined, ''],
])('shows the stored number %j as %j', (value, shown) => expect(formatDetailPhone(value)).toBe(shown))

it.each([
  ['010 1234 5678', '010-1234-5678'],
  ['0212345678', '02-1234-5678'],
  ['021234567', '02-123-4567'],
  ['0311234567', '031-123-4567'],
  ['0101234', '010-1234'],
  ['15881234', '1588-1234'],
  ['05051234567', '0505-1234-567'],
  ['050512345678', '050-5123-4567'],
  ['1301', '1301'],
  ['114', '114'],
  ['--', ''],
])('shows the number %j of a new account as %j', (text, shown) => expect(formatSignupPhone(text)).toBe(shown))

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
    ['deleting the last hyphen', '02-1234-', '02-1234|', backspace, '02-123|'],
    ['deleting a hyphen in the middle', '010-1234-5678', '010|1234-5678', backspace, '01|1-234-5678'],
    ['deleting a hyphen forwards', '010-1234-5678', '010|1234-5678', 'deleteContentForward', '010|-234-5678'],
    ['deleting a digit', '010-1234-5678', '010-123|-5678', backspace, '010-123|-5678'],
  ])('%s', (_what, shown, edited, inputType, expected) => {
    const field = document.body.appendChild(document.createElement('input'))
    field.focus()
    field.value = edited.replace('|', '')
    field.setSelectionRange(edited.indexOf('|'), edited.indexOf('|'))
    let answer = ''
    field.addEventListener('input', (event) => (answer = applyPhoneInput(event, shown, 11)))
    field.dispatchEvent(new InputEvent('input', { inputType }))
    const caret = field.selectionStart!
    field.remove()
    expect(`${field.value.slice(0, caret)}|${field.value.slice(caret)}`).toBe(expected)
    expect(answer).toBe(field.value)
  })
})
