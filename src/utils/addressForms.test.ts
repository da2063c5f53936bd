/*
 * Checks which address form a keyword prefers; "강남구" scores 110 for both, and a tie goes to road.
 */
import { expect, it } from 'vitest'
import { preferredAddressForm } from './addressForms'

const results = [{ road: '서울특별시 강남구 테헤란로 123', jibun: '서울특별시 강남구 역삼동 123-4' }]

it.each([
  ['테헤란로 123', 'road'],
  ['역삼동 123-4', 'jibun'],
  ['역삼동', 'jibun'],
  ['강남구', 'road'],
  ['없는동 5', 'jibun'],
])('"%s" asks for the %s form', (keyword, form) => {
  expect(preferredAddressForm(keyword, results)).toBe(form)
})
