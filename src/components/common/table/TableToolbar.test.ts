/*
 * Tests the "more" menu of `TableToolbar`, which opens differently on phones and on wide screens.
 * `setUp` supplies the parent that owns the open state, and `setWidth` changes the window's width
 * between the two layouts. The tests then follow a choice from the entry to its task, or check
 * which entries are offered.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { DOMWrapper, flushPromises } from '@vue/test-utils'
import { defineComponent, h, ref } from 'vue'
import { mountApp } from '../../../../tests/mountApp'
import { button, buttons, press } from '../../../../tests/page'
import TableToolbar from './TableToolbar.vue'

const { happyDOM } = window as unknown as { happyDOM: { setViewport(size: { width: number }): void } }
const setWidth = (width: number) => happyDOM.setViewport({ width })
const wide = window.innerWidth
// The window is shared by the tests, so a phone width left behind would change the layout for the
// next one.
afterEach(() => setWidth(wide))
const page = new DOMWrapper(document.body)

/** Mounts the toolbar in a parent that opens and closes the "more" menu. */
async function setUp(props: Record<string, unknown>) {
  const open = ref(false)
  const events: string[] = []
  const tell = (event: string) => () => events.push(event)
  const Owner = defineComponent({
    render: () =>
      h(TableToolbar, {
        ...props,
        showDropdownMenu: open.value,
        // The toolbar only asks for a change; the parent flips `open` and passes it back as
        // `showDropdownMenu`.
        onToggleDropdownMenu: () => (open.value = !open.value),
        onToggleAll: tell('toggle-all'),
        onCloseSortMenu: tell('close-sort-menu'),
        onCloseFilterMenu: tell('close-filter-menu'),
      }),
  })
  await mountApp(Owner)
  return { open, events }
}

// The task returns a snapshot of the moment it runs. Checking the state afterwards couldn't show
// that closing and focusing came first.
it('runs a chosen task after the menu has closed, with the focus back on its button', async () => {
  const task = vi.fn(() => ({ open: open.value, focus: document.activeElement }))
  const { open } = await setUp({ menuActions: [{ label: '빠른 편집', onSelect: task }] })
  open.value = true
  await vi.waitFor(() => page.get('[role="menuitem"]').trigger('click'))
  await vi.waitFor(() => expect(task).toHaveBeenCalledOnce())
  expect(task).toHaveReturnedWith({ open: false, focus: button('더보기') })
})

it('runs a task that is chosen as soon as the phone’s menu appears', async () => {
  setWidth(390)
  const task = vi.fn()
  const { open } = await setUp({ menuActions: [{ label: '빠른 편집', onSelect: task }] })
  // The observer clicks the entry as soon as it enters the document, without waiting for the menu
  // to finish opening. It disconnects first, so that later changes can't cause a second click.
  const isPressed = new Promise<void>((resolve) => {
    const watcher = new MutationObserver(() => {
      const [entry] = buttons('빠른 편집')
      if (!entry) return
      watcher.disconnect()
      entry.click()
      resolve()
    })
    watcher.observe(document.body, { childList: true, subtree: true })
  })
  open.value = true
  await isPressed
  await vi.waitFor(() => expect(task).toHaveBeenCalledOnce(), 3000)
})

// Going from 390 to 1024 changes the layout, so a menu opened in the old one must not stay open.
it('closes everything when the window crosses the phone width', async () => {
  setWidth(390)
  const { open, events } = await setUp({})
  await press('더보기')
  setWidth(1024)
  await flushPromises()
  expect(open.value).toBe(false)
  expect(events).toEqual(['close-sort-menu', 'close-filter-menu'])
})

// Without export or tasks, a wide screen has nothing to put in the menu. On phones the entry's
// text joins its label "정렬" and the current value "기본 순서".
it('has no “more” button on wide screens without a task, but offers the view settings on phones', async () => {
  await setUp({ hideExcelDownload: true })
  expect(buttons('더보기')).toEqual([])
  setWidth(390)
  await flushPromises()
  await press('더보기')
  const entry = await vi.waitFor(() => page.get('[role="dialog"] [aria-description]'))
  expect(entry.text()).toBe('정렬기본 순서')
})
