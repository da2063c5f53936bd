import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { QUICK_EDIT_RESOURCES, type QuickEditField } from '@/composables/quick-edit/listQuickEdit'
import { useListQuickEdit, type ListQuickEditor } from '@/composables/quick-edit/useListQuickEdit'
import { mountApp } from '../../../../tests/mountApp'
import { paste } from '../../../../tests/page'
import ListQuickEdit from './ListQuickEdit.vue'
import ListQuickEditCell from './ListQuickEditCell.vue'
import { choicesOf, displayOf } from './quickEditDisplay'

const member = {
  id: 3,
  member_id: '1003',
  name: '노지후',
  tel: '01092153084',
  sub_tel: '+821092153084',
  address: '서울',
}
const fields = QUICK_EDIT_RESOURCES.member.fields
let editor: ListQuickEditor
let page: Awaited<ReturnType<typeof mountApp>>['wrapper']
let rowClicks = 0

beforeEach(async () => {
  rowClicks = 0
  const List = defineComponent({
    setup() {
      editor = useListQuickEdit({ scope: '', canManage: true, centerCode: 'A1' })
      editor.start()
      const cells = () => fields.map((field) => h(ListQuickEditCell, { member, field, editor }))
      return () => [h(ListQuickEdit, { editor }), h('article', { onClick: () => rowClicks++ }, cells())]
    },
  })
  page = (await mountApp(List)).wrapper
})
const open = async (label: string, within = 'article') => {
  const buttons = page.findAll(`${within} button`)
  await buttons.find((button) => button.text().includes(`1003 ${label} 편집`))!.trigger('click')
  const input = await vi.waitFor(() => page.get<HTMLInputElement>(`${within} input`))
  await flushPromises()
  return input
}
const press = async (key: string, isComposing = false) => {
  const event = new KeyboardEvent('keydown', { key, isComposing, bubbles: true, cancelable: true })
  document.activeElement!.dispatchEvent(event)
  await flushPromises()
  return event
}

it('reads a pasted number with the country code as a Korean number', async () => {
  const { element } = await open('전화번호')
  await paste(element, '+82 10-1234-5678')
  expect(element.value).toBe('010-1234-5678')
})

it('edits a value in place, and restores it on Escape', async () => {
  const first = await open('이름')
  expect(document.activeElement).toBe(first.element)
  await first.setValue('노지후2')
  expect((await press('Enter')).defaultPrevented).toBe(true)
  editor.closeCells()
  await flushPromises()
  const second = await open('이름')
  await second.setValue('노지후23')
  await press('Escape', true)
  expect(editor.entries[3]!.draft.name).toBe('노지후23')
  await press('Escape')
  expect(editor.entries[3]!.draft.name).toBe('노지후2')
  expect(document.activeElement!.textContent).toContain('1003 이름 편집')
  expect(rowClicks).toBe(0)
})

it('restores both parts of an address', async () => {
  await open('주소')
  const [street, detail] = page.findAll('article input')
  await street!.setValue('부산')
  await detail!.setValue('2호')
  expect(editor.changed).toHaveLength(1)
  await press('Escape')
  expect(editor.changed).toHaveLength(0)
})

it('restores a phone number that was stored in another format', async () => {
  const input = await open('추가 전화번호')
  await press('Escape')
  expect(editor.changed).toHaveLength(0)
  const again = await open('추가 전화번호')
  expect(again.element).not.toBe(input.element)
  await again.setValue('010')
  expect(editor.changed).toHaveLength(1)
  await press('Escape')
  expect(editor.entries[3]!.draft.sub_tel).toBe('+821092153084')
  expect(editor.changed).toHaveLength(0)
})

it('reviews changes under the old name and lets them be corrected there', async () => {
  editor.setField(member, 'name', '노지후2')
  editor.setReviewOpen(true)
  await flushPromises()
  expect(page.get('section li').text()).toContain('노지후 · 1003')
  const input = await open('이름', 'section')
  expect(page.findAll('article input')).toHaveLength(0)
  await input.setValue('노지후')
  expect([editor.changed.length, document.activeElement]).toEqual([0, input.element])
  await input.setValue('노지우')
  expect(editor.changed[0]!.draft.name).toBe('노지우')
})

it('lists a row without changes whose save got no response', async () => {
  Object.assign(editor.entryFor(member), {
    unsure: { name: '노지후2' },
    error: '저장 결과를 확인하지 못했습니다.',
  })
  editor.setReviewOpen(true)
  await flushPromises()
  expect(page.get('section li').text()).toContain('노지후 · 1003저장 결과를')
})

it.each<[string, QuickEditField, object, string, string]>([
  [
    'a tag of the row',
    field('tag_ids', 'multiple'),
    { tags_detail: [{ id: 1, name: '체험' }] },
    '1,9',
    '체험, 9',
  ],
  ['a colour not offered', field('color', 'color'), {}, '#123456', '현재 색상'],
  ['a driver not offered', field('driver', 'select'), { driver_name: '박기사' }, '7', '박기사'],
  ['no driver', field('driver', 'select'), {}, '', '미지정'],
  ['no gender', field('gender', 'select'), {}, '', '미입력'],
])('names %s', (_case, shown, row, value, text) => {
  const choices = choicesOf(shown, row, value, {})
  expect(displayOf(shown, { [shown.key]: value }, choices)).toBe(text)
})

function field(key: string, type: QuickEditField['type']): QuickEditField {
  return { key, type, label: key }
}
