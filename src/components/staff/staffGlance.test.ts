import { expect, it } from 'vitest'
import { formatSalaryText, maskResidentNumber, payrollFacts } from './staffGlance'

it.each([
  ['900311-1234567', '900311-*******'],
  ['9003111234567', '900311*******'],
  ['900311', '900311'],
  ['9003111234567-', '900311*******-'],
])('shows only the birth date of %s', (number, shown) => {
  expect(maskResidentNumber(number)).toBe(shown)
})

it.each([
  ['2,850,000', '2,850,000원'],
  [120000, '120,000원'],
  ['협의 후 결정', '협의 후 결정'],
  [' ', '-'],
])('formats the salary %s', (salary, text) => {
  expect(formatSalaryText(salary)).toBe(text)
})

it('lists only known payroll data', () => {
  expect(payrollFacts({ salary: 0, bank: '', insurances: null })).toEqual([])
  expect(payrollFacts({ bank: '국민은행', bank_name: '박강사' })).toEqual([
    { label: '급여 계좌', text: '국민은행 · 예금주 박강사' },
  ])
})
