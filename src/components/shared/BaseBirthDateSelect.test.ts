import { defineComponent, h, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import { mountApp } from '../../../tests/mountApp'
import { choose } from '../../../tests/page'
import { todayInSeoul } from '@/utils/dates'
import BaseBirthDateSelect from './BaseBirthDateSelect.vue'

async function open(initial: string | null, props: object = {}) {
  const value = ref<string | null>(initial)
  const Form = defineComponent(
    () => () =>
      h(BaseBirthDateSelect, {
        label: '생년월일',
        modelValue: value.value,
        'onUpdate:modelValue': (date: string) => (value.value = date),
        ...props,
      }),
  )
  const { wrapper } = await mountApp(Form)
  const list = (part: string) => wrapper.get<HTMLSelectElement>(`[aria-label="생년월일 ${part}"]`).element
  return {
    wrapper,
    value,
    years: () => [...list('연도').options].map(({ text }) => text),
    shown: () => ['연도', '월', '일'].map((part) => list(part).selectedOptions[0]?.text),
    choose: (entry: string) => choose(list(/연도|월|일/.exec(entry)?.[0] ?? '연도'), entry),
  }
}

it('emits only complete dates and keeps the chosen parts', async () => {
  const { value, choose, shown } = await open(null)
  await choose('2015년')
  await choose('8월')
  expect(value.value).toBeNull()
  await choose('9일')
  expect(value.value).toBe('2015-08-09')
  await choose('일')
  expect([value.value, shown()]).toEqual(['', ['2015년', '8월', '일']])
})

it('shows an error for an incomplete date once the field is left', async () => {
  const incomplete: boolean[] = []
  const { choose, wrapper } = await open(null, { onIncomplete: (is: boolean) => incomplete.push(is) })
  const message = '연도, 월, 일을 모두 선택해 주세요.'
  await choose('2015년')
  // Leave the field by pressing a button below, which the message must not move before the click ends.
  window.dispatchEvent(new Event('pointerdown'))
  await wrapper.get('select').trigger('focusout')
  expect(wrapper.text()).not.toContain(message)
  window.dispatchEvent(new Event('pointerup'))
  await vi.waitFor(() => expect(wrapper.text()).toContain(message))
  await choose('8월')
  await choose('9일')
  expect(wrapper.text()).not.toContain(message)
  expect(incomplete).toEqual([true, false])
})

it('limits the day to the month, but not to a month that typing only passes', async () => {
  const { value, choose } = await open('2024-05-31')
  await choose('4월')
  expect(value.value).toBe('2024-04-30')
  await choose('2월')
  expect(value.value).toBe('2024-02-29')
  await choose('2023년')
  expect(value.value).toBe('2023-02-28')
  await choose('12월')
  expect(value.value).toBe('2023-12-31')
})

it('offers the requested years', async () => {
  const now = Number(todayInSeoul().slice(0, 4))
  const { years } = await open(null, { yearsPast: 1, yearsFuture: 1 })
  expect(years()).toEqual(['연도', `${now + 1}년`, `${now}년`, `${now - 1}년`])
})
