import { expect, it, vi } from 'vitest'
import { defineComponent, h, nextTick, ref } from 'vue'
import { mountApp } from '../../../../tests/mountApp'
import BaseTable from './BaseTable.vue'

it('draws the cells that a mode of the screen brings and takes away', async () => {
  const isEditing = ref(false)
  const list = {
    columns: [{ accessorKey: 'name', header: '이름', cellType: 'name' as const }],
    items: [{ id: 1, name: '김하늘' }],
  }
  const cell = () => h('input')
  const render = () => h(BaseTable, list, isEditing.value ? { 'cell-name': cell } : {})
  await mountApp(defineComponent({ render }))
  for (const inputs of [0, 1, 0]) {
    isEditing.value = inputs > 0
    await nextTick()
    expect(document.querySelectorAll('td input')).toHaveLength(inputs)
  }
})

it('runs no action of a row while another task is under way', async () => {
  const paused = ref(true)
  const run = vi.fn()
  const list = {
    columns: [{ accessorKey: 'actions', header: '작업', cellType: 'actions' as const }],
    items: [{ id: 1 }],
  }
  const rowActions = () => [{ label: '수정', icon: 'i-lucide-pencil', paused: paused.value, run }]
  await mountApp(defineComponent({ render: () => h(BaseTable, { ...list, rowActions }) }))
  const press = () => document.querySelector<HTMLElement>('td [aria-label="수정"]')!.click()
  press()
  expect(run).not.toHaveBeenCalled()
  paused.value = false
  await nextTick()
  press()
  expect(run).toHaveBeenCalledOnce()
})

it('opens a record by a press on its row, but not on a control inside', async () => {
  const open = vi.fn()
  const list = {
    columns: [
      { accessorKey: 'title', header: '제목', cellType: 'title' as const },
      { accessorKey: 'actions', cellType: 'actions' as const },
    ],
    items: [{ id: 1, title: '정기 점검' }],
    selectable: true,
  }
  const cell = { 'cell-actions': () => h('button', { class: 'edit' }, h('i')) }
  await mountApp(defineComponent({ render: () => h(BaseTable, { ...list, onRowClick: open }, cell) }))
  for (const control of ['td .edit i', 'td .table-check'])
    document.querySelector<HTMLElement>(control)!.click()
  expect(open).not.toHaveBeenCalled()
  document.querySelectorAll('td')[1]!.click()
  expect(open).toHaveBeenCalledExactlyOnceWith(list.items[0])
})
