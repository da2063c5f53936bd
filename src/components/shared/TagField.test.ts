import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { mountApp } from '../../../tests/mountApp'
import { press } from '../../../tests/page'
import TagField from './TagField.vue'

test('shows the names of chosen tags, nothing for a deleted one', async () => {
  const tags = [
    { id: 1, name: '초급', color: '#3b82f6' },
    { id: 2, name: '선수반', color: '#ef4444' },
  ]
  const { wrapper } = await mountApp(TagField, { app: 'member', tags, modelValue: ['2', '9'] })
  expect(wrapper.get('[role=combobox]').text()).toBe('선수반')
})

test('an arrow key leads from the open list to its search field, and marks the next option', async () => {
  const tags = ['초급', '중급'].map((name, id) => ({ id, name, color: '#3b82f6' }))
  await mountApp(TagField, { app: 'member', tags, modelValue: ['0'] })
  const list = document.querySelector<HTMLElement>('[role=combobox]')!
  await press('초급')
  const search = await vi.waitFor(() => document.querySelector('[placeholder="태그 검색"]') ?? expect.fail())
  const marked = () => document.querySelector('[role=option][data-highlighted]')?.textContent.trim()
  await vi.waitFor(() => expect(marked()).toBe('초급'))
  list.focus()
  list.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true, cancelable: true }))
  await flushPromises()
  expect([document.activeElement, marked()]).toEqual([search, '중급'])
})

test("the field stays valid when the tags can't be loaded", async () => {
  const loadError = '태그를 불러오지 못했습니다.'
  const { wrapper } = await mountApp(TagField, { app: 'member', modelValue: [], loadError })
  expect(wrapper.text()).toContain(loadError)
  expect(wrapper.find('[aria-invalid=true]').exists()).toBe(false)
})
