import { flushPromises } from '@vue/test-utils'
import { defineComponent, h, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import USelect from '@nuxt/ui/components/Select.vue'
import SelectFromMany from '@/components/common/SelectFromMany.vue'
import { mountApp } from '../../../tests/mountApp'
import BaseBirthDateSelect from './BaseBirthDateSelect.vue'

async function open(initial: string | null, props: object = {}) {
  const value = ref<string | null>(initial)
  const Form = defineComponent(
    () => () =>
      h(BaseBirthDateSelect, {
        modelValue: value.value,
        'onUpdate:modelValue': (date: string) => (value.value = date),
        ...props,
      }),
  )
  const { wrapper } = await mountApp(Form)
  const selects = () => [wrapper.getComponent(SelectFromMany), ...wrapper.findAllComponents(USelect)]
  const given = () =>
    selects().map((select) => select.props() as { items: { label: string }[]; modelValue: unknown })
  return {
    wrapper,
    value,
    years: () => given()[0]!.items.map(({ label }) => label),
    shown: () => given().map(({ modelValue }) => modelValue),
    choose: async (part: 0 | 1 | 2, chosen: number | null) => {
      selects()[part]!.vm.$emit('update:modelValue', chosen)
      await flushPromises()
    },
  }
}

it('hands over only a whole date, and keeps what is chosen of it', async () => {
  const { value, choose, shown } = await open(null)
  await choose(0, 2015)
  await choose(1, 8)
  expect(value.value).toBeNull()
  await choose(2, 9)
  expect(value.value).toBe('2015-08-09')
  await choose(2, null)
  expect([value.value, shown()]).toEqual(['', [2015, 8, null]])
})

it('tells that a date lacks a part once it is left, and until it is whole', async () => {
  const incomplete: boolean[] = []
  const { choose, wrapper } = await open(null, { onIncomplete: (is: boolean) => incomplete.push(is) })
  const message = '연도, 월, 일을 모두 선택해 주세요.'
  await choose(0, 2015)
  // By a press on a button below, which the message must not move away before its end.
  window.dispatchEvent(new Event('pointerdown'))
  await wrapper.get('[role="combobox"]').trigger('focusout')
  expect(wrapper.text()).not.toContain(message)
  window.dispatchEvent(new Event('pointerup'))
  await vi.waitFor(() => expect(wrapper.text()).toContain(message))
  await choose(1, 8)
  await choose(2, 9)
  expect(wrapper.text()).not.toContain(message)
  expect(incomplete).toEqual([true, false])
})

it('shortens the day to the month', async () => {
  const { value, choose } = await open('2024-05-31')
  await choose(1, 4)
  expect(value.value).toBe('2024-04-30')
  await choose(1, 2)
  expect(value.value).toBe('2024-02-29')
  await choose(0, 2023)
  expect(value.value).toBe('2023-02-28')
})

it('offers the years it is asked for and takes no date out of range', async () => {
  const { value, choose, shown, years } = await open('2020-01-10', { min: '2018-01-01', max: '2020-01-31' })
  expect(years()).toEqual(['연도', '2020년', '2019년', '2018년'])
  await choose(1, 2)
  expect([value.value, shown()]).toEqual(['', [2020, 2, 10]])
})

it('fills an empty value when it may not stay empty', async () => {
  const { value } = await open('', { defaultEmpty: false, defaultYear: 2010 })
  expect(value.value).toBe('2010-01-01')
})
