/*
 * Tests how an open dialog holds a marked entry in the window's history, and where the phone's
 * Back leads when no dialog is open. Before each test a new router on the real `history` gets the
 * overlay hooks and goes to `/members`, the page that the last Back returns to. `openDialog` plays
 * the part of a component: it registers a holder and answers the Escape key that `closeTopOverlay`
 * dispatches. The breadcrumb test brings its own router and a plain object as the window.
 */
import { createMemoryHistory, createRouter, createWebHistory, type Router } from 'vue-router'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { settled } from '../../../tests/localServer'
import { handleBackRequest, installOverlayHistory, mobileOverlayHistory } from './overlayHistory'

let router: Router
let uninstall: () => void
const marked = () => Boolean(history.state?.__orvenaMobileOverlay)

beforeEach(async () => {
  router = createRouter({
    history: createWebHistory(),
    routes: [{ path: '/:all(.*)*', component: { render: () => null } }],
  })
  uninstall = installOverlayHistory(router)
  await router.push('/members')
  await settled()
})
// Reads the variable when it runs, so a test that installs the hooks again gets the newer ones
// removed.
afterEach(() => uninstall())

/** Opens a dialog that behaves like a real one: only the topmost closes on Escape. */
function openDialog(name: string, closed: string[]) {
  const dialog = document.createElement('div')
  dialog.setAttribute('role', 'dialog')
  dialog.setAttribute('aria-modal', 'true')
  // `closeTopOverlay` counts a dialog as open only if it has a client rect, and the test page has
  // no layout to give one.
  dialog.getClientRects = () => [{}] as unknown as DOMRectList
  document.body.append(dialog)
  const release = mobileOverlayHistory.register()
  const onKey = (event: KeyboardEvent) => {
    const isTopmost = [...document.querySelectorAll('[role="dialog"]')].at(-1) === dialog
    if (event.key !== 'Escape' || !isTopmost) return
    event.stopImmediatePropagation()
    closed.push(name)
    close()
  }
  window.addEventListener('keydown', onKey)
  // A dialog left over from a failed test would otherwise be the topmost one in the next.
  onTestFinished(() => dialog.remove())
  return close
  function close() {
    window.removeEventListener('keydown', onKey)
    dialog.remove()
    release()
  }
}

it('closes one dialog for each Back and leaves the page only after the last', async () => {
  await router.push('/members/7')
  const closed: string[] = []
  openDialog('lower', closed)
  openDialog('upper', closed)
  // The first Back pops the shared entry; with two holders it is pushed again and Escape closes
  // `upper`. The second does the same for `lower`, and releasing the last holder drops the entry,
  // so the address stays `/members/7` both times.
  for (const expected of [['upper'], ['upper', 'lower']]) {
    history.back()
    await settled()
    expect([closed, router.currentRoute.value.path]).toEqual([expected, '/members/7'])
  }
  expect(marked()).toBe(false)
  history.back()
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/members'))
})

it('removes the history entry when a dialog closes or the page changes', async () => {
  const close = openDialog('first', [])
  expect(marked()).toBe(true)
  close()
  await settled()
  expect(marked()).toBe(false)

  openDialog('second', [])
  // The marked entry is dropped before the new page is pushed, and a new one follows on top of
  // `/lessons` because the dialog is still open.
  await router.push('/lessons')
  await settled()
  expect([marked(), location.pathname]).toEqual([true, '/lessons'])
  history.back()
  await settled()
  history.back()
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/members'))
})

it('removes the history entry of a dialog that a reload has closed', async () => {
  // A reload keeps the state of the entry but loses the holders: a marked entry that no dialog
  // owns.
  history.pushState({ ...history.state, __orvenaMobileOverlay: true }, '', location.href)
  uninstall()
  uninstall = installOverlayHistory(router)
  await settled()
  expect(marked()).toBe(false)
})

it('opens the parent screen on the phone’s Back from a first page, and leaves the application without one', async () => {
  const start = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/center/:code/member', component: {} },
      {
        path: '/center/:code/member/:id',
        component: {},
        meta: { breadcrumb: [{ label: '회원', link: '/center/:code/member' }, { label: '상세' }] },
      },
      { path: '/login', component: {} },
    ],
  })
  // A state without `back` makes the handler pass over `router.back()` and look for a parent
  // screen.
  const view = { document, history: { state: null } } as unknown as Window
  const exit = vi.fn()
  await start.push('/center/A 1/member/7')
  handleBackRequest(start, exit, view)
  await vi.waitFor(() => expect(start.currentRoute.value.path).toBe('/center/A%201/member'))
  // The list has no breadcrumb and so no parent, which leaves only `exit`.
  handleBackRequest(start, exit, view)
  expect(exit).toHaveBeenCalledOnce()
})
