import { expect, it, vi } from 'vitest'
import { mountApp } from '../../../tests/mountApp'
import NumberInput from './NumberInput.vue'

it('selects a suggested number at the first click, so that typing replaces it', async () => {
  const { wrapper } = await mountApp(NumberInput, { modelValue: 1 })
  const field = wrapper.get('input')
  const select = vi.spyOn(field.element, 'select')
  await field.trigger('click')
  await field.trigger('click')
  expect(select).toHaveBeenCalledTimes(1)
  await field.trigger('blur')
  await field.trigger('click')
  expect(select).toHaveBeenCalledTimes(2)
})
