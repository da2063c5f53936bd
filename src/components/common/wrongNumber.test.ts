import { expect, it, vi } from 'vitest'
import { h } from 'vue'
import { mountApp } from '../../../tests/mountApp'
import { notices } from '../../../tests/page'
import BaseDatePicker from './BaseDatePicker.vue'
import NumberInput from './NumberInput.vue'
import { showWrongNumber } from './wrongNumber'

it.each([
  [{ min: 1 }, -1.5, '순위: 1 이상으로 입력해 주세요.'],
  [{ min: 14, max: 24 }, 240, '순위: 24 이하로 입력해 주세요.'],
  [{ min: 0 }, 2.5, '순위: 정수로 입력해 주세요.'],
  [{ min: 0.01, step: 0.01 }, 1.005, '순위: 0.01 단위로 입력해 주세요.'],
  [{ min: 0.01, step: 0.01 }, 1.15, undefined],
  [{ min: 1 }, '', undefined],
  [{ min: 1, disabled: true }, 0, undefined],
])('focuses a number beyond its limits (%j, %s)', async (limits, modelValue, text) => {
  await mountApp(() => h(NumberInput, { ...limits, modelValue, 'aria-label': '순위' }))
  expect(showWrongNumber(document)).toBe(!!text)
  await vi.waitFor(() => expect(notices()).toEqual(text ? [text] : []))
  expect(document.activeElement?.getAttribute('aria-label')).toBe(text ? '순위' : null)
})

it('leaves a date beyond its limits to the form', async () => {
  await mountApp(() => h(BaseDatePicker, { modelValue: '2027-03-01', min: '2027-04-01' }))
  const hidden = document.querySelector<HTMLInputElement>('input[type=date]')!
  vi.spyOn(hidden, 'validity', 'get').mockReturnValue({ rangeUnderflow: true } as ValidityState)
  expect(showWrongNumber(document)).toBe(false)
})
