import { DOMWrapper, flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { defineComponent, h, provide, shallowRef } from 'vue'
import { mountApp } from '../../../../tests/mountApp'
import { LIST_VIEW_STATE_KEY } from '@/composables/useListViewState'
import BaseCardTable from './BaseCardTable.vue'

const rows = Array.from({ length: 45 }, (_, i) => ({ id: i + 1, name: `수업 ${i + 1}` }))
const columns = [{ accessorKey: 'name', header: '이름', cellType: 'name' as const, sortable: true }]
const page = new DOMWrapper(document.body)
const names = () => page.findAll('article').map((card) => card.attributes('aria-label'))
const CardTable = BaseCardTable as ReturnType<typeof defineComponent>

/** A screen whose rows and search can change, inside a layout that remembers this view. */
async function setUp(props: Record<string, unknown>, remembered?: Record<string, unknown>) {
  const changing = shallowRef(props)
  const counts: unknown[] = []
  const Screen = defineComponent(() => {
    const entry = { parts: new Map(remembered && [['card-table:', remembered]]), scroll: 0 }
    provide(LIST_VIEW_STATE_KEY, { drop() {}, entry: () => entry })
    return () =>
      h(
        CardTable,
        { columns, items: rows, ...changing.value, onResultCount: (count: unknown) => counts.push(count) },
        { 'card-menu': () => h('button', { id: 'menu' }) },
      )
  })
  await mountApp(Screen)
  return { counts, change: (more: object) => (changing.value = { ...changing.value, ...more }) }
}

it('searches, sorts by number and pages all rows', async () => {
  const { counts, change } = await setUp({ initialSortOption: 'name|desc' })
  expect([names().length, names()[0]]).toEqual([20, '수업 45'])
  change({ searchQuery: ' 수업 4' })
  await flushPromises()
  expect(names()).toEqual(['수업 45', '수업 44', '수업 43', '수업 42', '수업 41', '수업 40', '수업 4'])
  change({ loading: true })
  await flushPromises()
  expect(counts).toEqual([45, 7, null])
})

it('comes back to the remembered page once its rows are there, and starts anew with other rows', async () => {
  const state = { search: '수업', size: 20, sort: '', page: 3 }
  const { change } = await setUp({ items: [], loading: true, rememberState: true }, state)
  change({ items: rows, loading: false })
  await flushPromises()
  expect(names()[0]).toBe('수업 41')
  change({ items: [...rows] })
  await flushPromises()
  expect(names()[0]).toBe('수업 1')
})

it('tells of a press on the card, not of one on its menu', async () => {
  const press = vi.fn()
  await setUp({ items: rows.slice(0, 1), onRowClick: press })
  await page.get('#menu').trigger('click')
  expect(press).not.toHaveBeenCalled()
  await page.get('article dd').trigger('click')
  expect(press).toHaveBeenCalledExactlyOnceWith(rows[0])
})
