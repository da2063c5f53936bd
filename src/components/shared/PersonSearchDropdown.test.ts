import { defineComponent, h, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import type { FetchPersonPage } from '@/utils/personSearch'
import { mountApp } from '../../../tests/mountApp'
import PersonSearchDropdown from './PersonSearchDropdown.vue'

const OPTIONS = [
  { value: 7, label: '김서연', detail: 1007 },
  { value: 8, label: '박도윤' },
]
const fetchPage: FetchPersonPage = async ({ page, page_size }) => ({
  results: Array.from({ length: Math.min(page_size, 45 - (page - 1) * page_size) }, (_, index) => ({
    id: (page - 1) * page_size + index + 1,
    name: `회원 ${(page - 1) * page_size + index + 1}`,
  })),
  count: 45,
})

async function open(props: Record<string, unknown>, value: unknown = null) {
  const chosen = ref(value)
  const events: [string, unknown][] = []
  const Owner = defineComponent({
    render: () =>
      h('fieldset', { disabled: props.isFormOff === true }, [
        h(PersonSearchDropdown, {
          ...props,
          modelValue: chosen.value as string,
          'onUpdate:modelValue': (next: unknown) => {
            chosen.value = next
            events.push(['update', next])
          },
          onChange: (next: unknown) => events.push(['change', next]),
          onSelect: (next: unknown) => events.push(['select', next]),
          onSearch: (text: string) => events.push(['search', text]),
        }),
      ]),
  })
  const { wrapper } = await mountApp(Owner)
  const input = wrapper.find('input')
  const options = () => [...document.querySelectorAll<HTMLElement>('[role="option"]')]
  const text = () => input.element.value
  return { wrapper, input, options, text, chosen, events }
}

it('repeats the error of the field above the open list', async () => {
  const { input } = await open({ options: OPTIONS, error: '회원을 선택해 주세요.' })
  await input.trigger('click')
  await vi.waitFor(() =>
    expect(document.querySelector('[data-slot=content]')?.textContent).toMatch(/^\s*회원을 선택해 주세요/),
  )
})

it('finds a person in a given list and forgets an unfinished search', async () => {
  const { input, options, text, events } = await open({ options: OPTIONS }, '7')
  await vi.waitFor(() => expect(text()).toBe('김서연 · 1007'))
  await input.trigger('click')
  await vi.waitFor(() => expect(options()).toHaveLength(2))
  await input.setValue('박')
  await vi.waitFor(() => expect(options().map((one) => one.textContent?.trim())).toEqual(['박도윤']))
  await input.trigger('keydown', { key: 'Escape' })
  await vi.waitFor(() => expect(text()).toBe('김서연 · 1007'))

  await input.trigger('click')
  await vi.waitFor(() => expect(options()).toHaveLength(2))
  options()[1]!.click()
  await vi.waitFor(() => expect(text()).toBe('박도윤'))
  expect(options()).toEqual([])
  expect(events).toEqual([
    ['search', '박'],
    ['update', 8],
    ['change', 8],
  ])
})

it.each([
  [true, null],
  [false, 7],
])('with a choice that may be cleared (%s), deleting the text leaves %s', async (clearable, left) => {
  const { input, chosen } = await open({ options: OPTIONS, clearable }, 7)
  await input.trigger('click')
  await input.setValue('')
  expect(chosen.value).toBe(left)
})

it('selects the chosen name for typing, and keeps the focus when it is cleared', async () => {
  const { wrapper, input, options, text, chosen } = await open({ options: OPTIONS })
  const selected = () => text().slice(input.element.selectionStart!, input.element.selectionEnd!)
  await input.trigger('click')
  await vi.waitFor(() => expect(options()).toHaveLength(2))
  options()[1]!.click()
  await vi.waitFor(() => expect(selected()).toBe('박도윤'))
  const clear = wrapper.get<HTMLElement>('[aria-label="검색 초기화"]')
  clear.element.focus()
  await clear.trigger('click')
  expect([chosen.value, document.activeElement]).toEqual([null, input.element])
})

it('draws a thousand people in parts and searches all of them', async () => {
  const people = Array.from({ length: 1000 }, (_, index) => ({ value: index, label: `회원 ${index}` }))
  const { input, options } = await open({ options: people })
  await input.trigger('click')
  await vi.waitFor(() => expect(options()).toHaveLength(30))
  options()[0]!.closest('[data-slot="viewport"]')!.dispatchEvent(new Event('scroll'))
  await vi.waitFor(() => expect(options()).toHaveLength(60))
  await input.setValue('회원 987')
  await vi.waitFor(() => expect(options()).toHaveLength(1))
})

it('shows no results while a syllable is being composed', async () => {
  const { input, options } = await open({ fetchPage: async () => [] })
  const shows = (text: string) => vi.waitFor(() => expect(document.body.textContent).toContain(text))
  await input.trigger('click')
  await shows('검색 결과 없음')
  await input.trigger('compositionstart')
  await shows('검색 중…')
  await input.trigger('compositionend')
  await shows('검색 결과 없음')
  expect(options()).toEqual([])
})

it('opens a closed list for the first syllable, before Enter could choose somebody from it', async () => {
  const { wrapper, input, options } = await open({ options: OPTIONS, error: '회원을 선택해 주세요.' })
  wrapper.findComponent(PersonSearchDropdown).vm.focus()
  await input.trigger('compositionstart')
  await input.setValue('박')
  await vi.waitFor(() => expect(options().map((one) => one.textContent?.trim())).toEqual(['박도윤']), 5000)
})

it('turns the pages of a server search with the keyboard', async () => {
  const { input, options, text, events } = await open({ fetchPage })
  await input.trigger('click')
  await vi.waitFor(() => expect(options()).toHaveLength(20))
  const shows = (page: string) => vi.waitFor(() => expect(document.body.textContent).toContain(`${page} / 3`))
  await shows('1')
  await input.trigger('keydown', { key: 'PageUp' })
  for (const page of ['2', '3']) {
    await input.trigger('keydown', { key: 'PageDown' })
    await shows(page)
    await vi.waitFor(() => expect(options()).not.toEqual([]))
  }
  await input.trigger('keydown', { key: 'PageDown' })
  await shows('3')
  options()[4]!.click()
  await vi.waitFor(() => expect(text()).toBe('회원 45'))
  expect(events.map(([name]) => name)).toEqual(['update', 'change', 'select'])
})

it('lets Enter send the form only with the person that the field shows', async () => {
  const { input, options, text, chosen } = await open({ options: OPTIONS }, '7')
  const enter = () => {
    const event = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true })
    input.element.dispatchEvent(event)
    return event.defaultPrevented
  }
  await input.trigger('click')
  await input.setValue('황소율')
  await vi.waitFor(() => expect(options()).toEqual([]))
  expect([enter(), chosen.value]).toEqual([true, '7'])
  await input.setValue('박')
  await vi.waitFor(() => expect(options()).toHaveLength(1))
  enter()
  await vi.waitFor(() => expect(text()).toBe('박도윤'))
  expect([enter(), chosen.value]).toEqual([false, 8])
})

it('stays closed in a disabled form', async () => {
  const asked = vi.fn(fetchPage)
  const { input, options } = await open({ fetchPage: asked, isFormOff: true })
  await input.trigger('focus')
  input.element.dispatchEvent(new FocusEvent('focus'))
  expect([asked.mock.calls.length, options().length]).toEqual([0, 0])
})

it('closes when the focus goes on to another field', async () => {
  const { wrapper, input, options } = await open({ options: OPTIONS })
  await input.trigger('click')
  await vi.waitFor(() => expect(options()).toHaveLength(2))
  await input.trigger('blur', { relatedTarget: options()[0]!.parentElement })
  expect(options()).toHaveLength(2)
  await input.trigger('blur', { relatedTarget: wrapper.element.parentElement })
  await vi.waitFor(() => expect(options()).toEqual([]))
})
