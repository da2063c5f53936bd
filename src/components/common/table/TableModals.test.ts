/*
 * Opens the dialogs of `TableModals` one at a time through their `show…` props and operates the
 * controls inside. The props aren't updated after an event, so the tests check what is emitted or
 * disabled, not a changed selection. Each test awaits `dialogOpens` before it looks for a control.
 */
import { expect, it, vi } from 'vitest'
import { DOMWrapper } from '@vue/test-utils'
import { mountApp } from '../../../../tests/mountApp'
import { button, field } from '../../../../tests/page'
import TableModals from './TableModals.vue'

const page = new DOMWrapper(document.body)
const columns = [
  { accessorKey: 'name', header: '이름', cellType: 'name' as const, sortable: true },
  { accessorKey: 'tel', header: '전화번호', cellType: 'phone' as const, sortable: true },
]
/** Waits for a dialog, whose code loads when it first opens. */
const dialogOpens = () => vi.waitFor(() => page.get('[role="dialog"] [data-slot="footer"]'))

// Hiding the phone column must emit the remaining keys. The expected value is nested because it
// lists calls, then arguments, then the array: one call with `['name']`.
it('keeps the names on screen, whatever else is hidden', async () => {
  const change = vi.fn()
  await mountApp(TableModals, {
    columns,
    visibleColumns: ['name', 'tel'],
    showColumnModal: true,
    'onUpdate:visibleColumns': change,
  })
  await dialogOpens()
  expect(field('이름').disabled).toBe(true)
  field('전화번호').click()
  expect(change.mock.calls).toEqual([[['name']]])
})

// One spy serves three events, so a single assertion covers closing by Escape, changing a field
// and starting a second export.
it('locks the export dialog and its choices while an export runs', async () => {
  const asked = vi.fn()
  await mountApp(TableModals, {
    columns,
    selectedExcelFields: ['name'],
    showExcelModal: true,
    excelBusy: true,
    'onUpdate:showExcelModal': asked,
    'onUpdate:selectedExcelFields': asked,
    onConfirmDownloadExcel: asked,
  })
  await dialogOpens()
  await page.get('[role="dialog"]').trigger('keydown', { key: 'Escape' })
  field('전화번호').click()
  button('다운로드 중').click()
  expect(asked).not.toHaveBeenCalled()
})

// The current sort is by `tel`, which isn't visible, so it can't be saved. No saved order is
// passed either, which leaves nothing to reset.
it('accepts only a visible column as the default sort', async () => {
  const save = vi.fn()
  const props = { columns, sortableColumnsAll: columns, visibleColumns: ['name'], showSortMenu: true }
  await mountApp(TableModals, { ...props, sortOption: 'tel|asc', 'onUpdate:savedSortOption': save })
  await dialogOpens()
  expect(button('기본값으로 저장').disabled).toBe(true)
  expect(button('기본값 초기화').disabled).toBe(true)
  expect(page.get('[role="dialog"]').text()).toContain('기본 정렬: 기본 순서')
})
