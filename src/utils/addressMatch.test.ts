/*
 * Checks the choice of address form with and without found addresses.
 */
import { expect, it } from 'vitest'
import { preferredAddressForm } from './addressMatch'

const found = [{ road: '서울특별시 강남구 테헤란로 123 (역삼동)', jibun: '서울특별시 강남구 역삼동 123-4' }]

// "강남구 123-4" has no telling shape: two matching words give jibun 20, one gives road 10.
it.each([
  ['역삼동 123-4', 'jibun'],
  ['테헤란로 123', 'road'],
  ['강남구', 'road'],
  ['강남구 123-4', 'jibun'],
])('for %s puts the %s address first', (keyword, form) =>
  expect(preferredAddressForm(keyword, found)).toBe(form),
)

it('judges by the keyword alone when nothing was found', () => {
  // The shape alone decides, 30 to 0.
  expect(preferredAddressForm('수색동 5', [])).toBe('jibun')
  expect(preferredAddressForm('', [])).toBe('road')
})
