import { flushPromises } from '@vue/test-utils'
import { defineComponent, h, ref } from 'vue'
import { expect, it } from 'vitest'
import { mountApp } from '../../../tests/mountApp'
import { press, says } from '../../../tests/page'
import BaseDatePicker from './BaseDatePicker.vue'

async function open(initial: string | null, props: object = {}) {
  const value = ref(initial)
  const sent: unknown[] = []
  const Form = defineComponent(
    () => () =>
      h(BaseDatePicker, {
        label: '가입일',
        modelValue: value.value,
        'onUpdate:modelValue': (next: string | null) => sent.push((value.value = next)),
        ...props,
      }),
  )
  const { wrapper } = await mountApp(Form)
  await flushPromises()
  const segment = (name: string) => wrapper.get<HTMLElement>(`[role="spinbutton"][aria-label="${name}"]`)
  const type = async (name: string, keys: string[]) => {
    segment(name).element.focus()
    for (const key of keys) await segment(name).trigger('keydown', { key })
  }
  const leave = () => segment('연도').trigger('focusout')
  const shown = () => wrapper.findAll('[role="spinbutton"]').map((one) => one.text().trim())
  return { wrapper, value, sent, type, leave, shown }
}
const KEPT = '이전 값을 유지합니다.'

it('emits a typed value only if it is complete and in range', async () => {
  const { wrapper, sent, type, leave, shown } = await open('2026-03-02', { max: '2026-12-31' })
  await type('월', ['5'])
  await leave()
  expect(sent).toEqual(['2026-05-02'])
  await type('연도', ['2', '0', '2', '7'])
  await leave()
  expect(wrapper.text()).toContain(KEPT)
  await type('연도', ['2', '6'])
  await leave()
  expect(sent).toEqual(['2026-05-02'])
  expect(shown()).toEqual(['2026', '5', '2'])
})

it('keeps a value outside of the range until the user types', async () => {
  const { wrapper, sent, type, leave } = await open('2026-03-02', { min: '2026-04-01' })
  await leave()
  expect([sent, wrapper.text().includes(KEPT)]).toEqual([[], false])
  await type('월', ['2'])
  await leave()
  expect([sent, wrapper.text().includes(KEPT)]).toEqual([[], true])
})

it('empties an incomplete entry and sends nothing', async () => {
  const { wrapper, sent, type, leave, shown } = await open(null)
  const empty = shown()
  await type('월', ['5'])
  await leave()
  await flushPromises()
  expect([shown(), sent, wrapper.text().includes(KEPT)]).toEqual([empty, [], false])
  expect(wrapper.text()).toContain('선택 범위를 확인해 주세요.')
})

it.each([
  ['date', { 연도: '2027', 월: '04', 일: '31' }, undefined],
  ['date', { 연도: '2027', 월: '02', 일: '29' }, undefined],
  ['date', { 연도: '2027', 월: '02', 일: '30' }, undefined],
  ['date', { 연도: '2028', 월: '02', 일: '29' }, '2028-02-29'],
  ['datetime', { 연도: '2027', 월: '04', 일: '31', 시: '09', 분: '30' }, undefined],
  ['time', { 시: '24', 분: '00' }, undefined],
  ['time', { 시: '24' }, undefined],
  ['time', { 시: '23', 분: '00' }, '23:00'],
])('turns no typed %s into another one: %o', async (mode, typed, value) => {
  const { wrapper, sent, type } = await open(null, { mode })
  for (const [unit, digits] of Object.entries(typed)) await type(unit, [...digits])
  await wrapper.get('[role=group]').trigger('focusout')
  expect([sent, wrapper.text().includes('선택 범위를 확인해 주세요.')]).toEqual([
    value ? [value] : [],
    !value,
  ])
})

it('restores the value before a refused entry whose beginning was already sent', async () => {
  const { wrapper, sent, type, leave, shown } = await open('2026-03-05', { commitOnInput: true })
  await type('월', ['2'])
  await type('일', ['3', '1'])
  await leave()
  await flushPromises()
  expect(sent).toEqual(['2026-02-05', '2026-02-03', '2026-03-05'])
  expect([shown(), wrapper.text().includes(KEPT)]).toEqual([['2026', '3', '5'], true])
})

it('keeps a field empty that was cleared before an entry is refused', async () => {
  const { wrapper, sent, type, leave } = await open('2026-03-05', { commitOnInput: true })
  await type('월', ['2'])
  await wrapper.get('[aria-label="날짜 초기화"]').trigger('click')
  await flushPromises()
  await type('연도', [...'2026'])
  await type('월', ['2'])
  await type('일', ['3', '1'])
  await leave()
  await flushPromises()
  expect(sent.at(-1)).toBe(null)
})

it('refuses an entry only once, even if the form empties the field afterwards', async () => {
  const { wrapper, value, type, leave } = await open('2026-04-05')
  await type('일', ['3', '1'])
  await leave()
  expect(wrapper.text()).toContain(KEPT)
  value.value = null
  await flushPromises()
  await leave()
  await flushPromises()
  expect(wrapper.text()).not.toContain('선택 범위를 확인해 주세요.')
})

it('takes digits from phone keyboards, which press no keys', async () => {
  const { wrapper, sent, leave } = await open('2026-03-02')
  const month = wrapper.get<HTMLElement>('[aria-label="월"]')
  month.element.focus()
  month.element.dispatchEvent(
    new InputEvent('beforeinput', { inputType: 'insertText', data: '7', bubbles: true }),
  )
  await leave()
  expect(sent).toEqual(['2026-07-02'])
})

it('takes several digits that a phone keyboard types at once', async () => {
  const { wrapper, sent, leave } = await open('2027-04-03')
  const day = wrapper.get<HTMLElement>('[aria-label="일"]')
  day.element.focus()
  day.element.dispatchEvent(
    new InputEvent('beforeinput', { inputType: 'insertText', data: '11', bubbles: true }),
  )
  await leave()
  expect(sent).toEqual(['2027-04-11'])
})

it('ignores an Enter that ends a Korean composition', async () => {
  const { wrapper, sent, type } = await open('2026-03-02')
  await type('일', ['9'])
  const day = wrapper.get('[aria-label="일"]')
  await day.trigger('keydown', { key: 'Enter', isComposing: true })
  expect(sent).toEqual([])
  await day.trigger('keydown', { key: 'Enter' })
  expect(sent).toEqual(['2026-03-09'])
})

it('accepts a pasted date, or says that it is invalid', async () => {
  const { wrapper, sent } = await open(null)
  const paste = (text: string) =>
    wrapper.get('[role="group"]').trigger('paste', { clipboardData: { getData: () => text } })
  await paste('내일')
  expect(wrapper.text()).toContain('날짜 또는 시간 형식을 확인해 주세요.')
  await paste('2026-03-05 10:00')
  await wrapper.get('[aria-label="날짜 초기화"]').trigger('click')
  expect(sent).toEqual(['2026-03-05', null])
})

it.each([
  [{ key: 'v', ctrlKey: true }, true],
  [{ key: 'v', metaKey: true }, true],
  [{ key: 'Escape' }, true],
  [{ key: 'a' }, false],
])('leaves %o to the browser and to a dialog around it: %s', async (key, isLeft) => {
  const { wrapper } = await open('2026-03-02')
  const event = new KeyboardEvent('keydown', { ...key, bubbles: true, cancelable: true })
  wrapper.get('[role="spinbutton"]').element.dispatchEvent(event)
  expect(event.defaultPrevented).toBe(!isLeft)
  event.preventDefault()
  expect(event.defaultPrevented).toBe(true)
})

it('opens at the first day allowed and takes the chosen one', async () => {
  const { wrapper, sent } = await open(null, { min: '2099-02-10' })
  await wrapper.get('[aria-label="가입일 선택"]').trigger('click')
  await flushPromises()
  const day = (value: string) => document.querySelector<HTMLElement>(`[data-value="${value}"]`)!
  day('2099-02-09').click()
  expect(sent).toEqual([])
  day('2099-02-11').click()
  await flushPromises()
  expect(sent).toEqual(['2099-02-11'])
  expect(document.querySelector('[data-date-picker-popup]')).toBeNull()
})

it('accepts a typed date before the calendar opens', async () => {
  const { wrapper, sent, type } = await open('2026-03-02')
  await type('월', ['5'])
  wrapper.get<HTMLElement>('[aria-label="가입일 선택"]').element.click()
  expect(sent).toEqual(['2026-05-02'])
})

it.each([
  ['2027', '2027-05-07T09:00'],
  ['2072', '2027-03-02T10:00'],
])('opens at a day of %s that was typed without its time, if it can be chosen', async (year, chosen) => {
  const days = { startDate: '2027-03-02T10:00', max: '2028-12-31T23:59' }
  const { wrapper, sent, type } = await open(null, { mode: 'datetime', defaultHour: 9, ...days })
  await type('연도', [...year])
  await type('월', ['5'])
  await type('일', ['7'])
  await wrapper.get('[aria-label="가입일 선택"]').trigger('click')
  await press('선택')
  expect(sent).toEqual([chosen])
})

it('says that a day typed without its time needs to be confirmed in the open calendar', async () => {
  const { wrapper, sent, type } = await open(null, { mode: 'datetime' })
  await type('연도', [...'2027'])
  await type('월', ['5'])
  await type('일', ['7'])
  await wrapper.get('[aria-label="가입일 선택"]').trigger('click')
  document.body.dispatchEvent(new PointerEvent('pointerup', { bubbles: true }))
  await says('고른 날짜·시간은 ‘선택’을 눌러야 적용됩니다.')
  expect(sent).toEqual([])
})

it('says nothing of a confirmed day when the date is emptied later', async () => {
  const { wrapper, sent } = await open(null)
  // The calendar fades out: it is still on the page when the form has the new date.
  const style = document.head.appendChild(document.createElement('style'))
  style.textContent = '[data-date-picker-popup][data-state=closed] { animation-name: fade-out }'
  await wrapper.get('[aria-label="가입일 선택"]').trigger('click')
  await flushPromises()
  document.querySelector<HTMLElement>('[data-date-picker-popup] td [tabindex="0"]')!.click()
  await flushPromises()
  await press('날짜 초기화')
  document.body.dispatchEvent(new PointerEvent('pointerup', { bubbles: true }))
  await flushPromises()
  style.remove()
  expect(sent).toEqual([expect.any(String), null])
  expect(wrapper.text()).not.toContain('눌러야 적용됩니다.')
})

it('keeps the chosen day while its time is typed again', async () => {
  const { wrapper, sent } = await open('2026-03-02T10:00', { mode: 'datetime' })
  await wrapper.get('[aria-label="가입일 선택"]').trigger('click')
  await flushPromises()
  const popup = document.querySelector<HTMLElement>('[data-date-picker-popup]')!
  popup.querySelector<HTMLElement>('[data-value="2026-03-15"]')!.click()
  await flushPromises()
  const press = async (key: string) => {
    const hour = popup.querySelector('[data-segment="hour"]')!
    hour.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
    await flushPromises()
  }
  for (const key of ['Backspace', 'Backspace', '9']) await press(key)
  const buttons = [...popup.querySelectorAll('button')]
  buttons.find((button) => button.textContent?.trim() === '선택')!.click()
  expect(sent).toEqual(['2026-03-15T09:00'])
})

it('restores a date whose month was deleted', async () => {
  const { wrapper, sent, type, leave, shown } = await open('2026-03-02')
  await type('월', ['Backspace'])
  await leave()
  await flushPromises()
  expect([shown(), sent, wrapper.text().includes(KEPT)]).toEqual([['2026', '3', '2'], [], true])
})
