import { expect, it, vi } from 'vitest'
import { defineComponent, h, nextTick, ref } from 'vue'
import { mountApp } from '../../../../tests/mountApp'
import { useTable } from '@/composables/table/useTable'
import type { TableColumn } from '@/core/tableTypes'
import BaseTable from './BaseTable.vue'

/** A screen with one list. */
const show = (
  rows: Record<string, any>[],
  columns: TableColumn[],
  look: () => Record<string, unknown>,
  cells: () => Record<string, unknown> = () => ({}),
) =>
  mountApp(
    defineComponent({
      setup() {
        const list = useTable({ rows }, { columns, key: 'list', selectable: true })
        return () => h(BaseTable, { list, ...look() }, cells() as never)
      },
    }),
  )

it('draws cells that are added and removed while the list is shown', async () => {
  const isEditing = ref(false)
  const cells = () => (isEditing.value ? { 'cell-name': () => h('input') } : {})
  await show(
    [{ id: 1, name: '김하늘' }],
    [{ accessorKey: 'name', header: '이름', cellType: 'name' }],
    () => ({}),
    cells,
  )
  for (const inputs of [0, 1, 0]) {
    isEditing.value = inputs > 0
    await nextTick()
    expect(document.querySelectorAll('td .table-cell input')).toHaveLength(inputs)
  }
})

it('runs no action of a row while another task is running', async () => {
  const paused = ref(true)
  const run = vi.fn()
  const rowActions = () => [{ label: '수정', icon: 'i-lucide-pencil', paused: paused.value, run }]
  const columns: TableColumn[] = [{ accessorKey: 'actions', header: '작업', cellType: 'actions' }]
  await show([{ id: 1 }], columns, () => ({ rowActions }))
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
  const rows = [{ id: 1, title: '정기 점검' }]
  const columns: TableColumn[] = [
    { accessorKey: 'title', header: '제목', cellType: 'title' },
    { accessorKey: 'actions', cellType: 'actions' },
  ]
  const cells = () => ({ 'cell-actions': () => h('button', { class: 'edit' }, h('i')) })
  await show(rows, columns, () => ({ onRowClick: open }), cells)
  for (const control of ['td .edit i', 'td .table-check'])
    document.querySelector<HTMLElement>(control)!.click()
  expect(open).not.toHaveBeenCalled()
  document.querySelectorAll('td')[1]!.click()
  expect(open).toHaveBeenCalledExactlyOnceWith(rows[0])
})
