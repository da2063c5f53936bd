import type { Router } from 'vue-router'
import { breadcrumbTrail } from '../navigation/breadcrumbs'

/**
 * On phones an open dialog owns one entry of the browser's history, so that Back closes the dialog and not the page.
 * Stacked dialogs share the entry: it is pushed again after each Back for as long as one of them is open.
 */
const MARK = '__orvenaMobileOverlay'

function createOverlayHistory(view: Window) {
  const holders = new Set<symbol>()
  let backStep: { done: Promise<void>; finish: () => void } | undefined
  let isNavigating = false
  let isDisposed = false
  let markedAddress = ''
  view.addEventListener('popstate', onPopState, true)
  return { register, beforeNavigate, afterNavigate, restoreAfterReload, dispose }

  function register() {
    const holder = Symbol('overlay')
    holders.add(holder)
    ensureEntry()
    return () => {
      if (holders.delete(holder) && !holders.size) void dropEntry()
    }
  }

  async function beforeNavigate() {
    isNavigating = true
    await dropEntry()
  }

  function afterNavigate() {
    queueMicrotask(() => {
      isNavigating = false
      ensureEntry()
    })
  }

  async function restoreAfterReload() {
    if (!holders.size) await dropEntry()
  }

  async function dispose() {
    isDisposed = true
    holders.clear()
    await dropEntry()
    view.removeEventListener('popstate', onPopState, true)
  }

  function ensureEntry() {
    if (isDisposed || isNavigating || backStep || !holders.size || isMarked()) return
    markedAddress = view.location.href
    view.history.pushState({ ...view.history.state, [MARK]: true }, '', markedAddress)
  }

  function dropEntry(): Promise<void> {
    if (backStep) return backStep.done
    if (!isMarked()) return Promise.resolve()
    let finish = () => {}
    const done = new Promise<void>((resolve) => (finish = resolve))
    backStep = { done, finish }
    view.history.back()
    return done
  }

  function isMarked() {
    return Boolean((view.history.state as Record<string, unknown> | null)?.[MARK])
  }

  function onPopState(event: PopStateEvent) {
    if (backStep) {
      event.stopImmediatePropagation()
      const { finish } = backStep
      backStep = undefined
      finish()
      ensureEntry()
    } else if (holders.size && !isNavigating && view.location.href === markedAddress) {
      event.stopImmediatePropagation()
      ensureEntry()
      closeTopOverlay(view)
    }
  }
}

let current: ReturnType<typeof createOverlayHistory> | undefined = createOverlayHistory(window)
const active = () => (current ??= createOverlayHistory(window))

export const mobileOverlayHistory = {
  register: () => active().register(),
  beforeNavigate: () => active().beforeNavigate(),
  afterNavigate: () => active().afterNavigate(),
  restoreAfterReload: () => active().restoreAfterReload(),
  async dispose() {
    const ended = current
    current = undefined
    await ended?.dispose()
  },
}

/** Removes the history entry of an open dialog before each navigation. */
export function installOverlayHistory(router: Router) {
  const removeHooks = [
    router.beforeEach(async () => {
      await mobileOverlayHistory.beforeNavigate()
    }),
    router.afterEach(() => mobileOverlayHistory.afterNavigate()),
    router.onError(() => mobileOverlayHistory.afterNavigate()),
  ]
  void mobileOverlayHistory.restoreAfterReload()
  return () => {
    removeHooks.forEach((remove) => remove())
    void mobileOverlayHistory.dispose()
  }
}

const OPEN_OVERLAY =
  '[role="dialog"][aria-modal="true"], [data-app-overlay][role="dialog"][data-state="open"]'
const OPEN_MENU_TOGGLE = '[aria-controls="mobile-all-menu"][aria-expanded="true"]'

/** Asks the topmost dialog, or the phone's menu, to close; false when nothing is open. */
export function closeTopOverlay(view: Window = window): boolean {
  const isOpen =
    [...view.document.querySelectorAll(OPEN_OVERLAY)].some(isVisible) ||
    view.document.querySelector(OPEN_MENU_TOGGLE) !== null
  if (!isOpen) return false
  // Every dialog and menu listens on the window, and only the topmost answers.
  view.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }))
  return true
}

/**
 * Handles the phone's Back button: closes a dialog or menu, else goes back, else opens the parent screen,
 * else leaves the app.
 */
export function handleBackRequest(router: Router, fallback: () => void, view: Window = window) {
  if (closeTopOverlay(view)) return
  if (view.history.state?.back) return router.back()
  const { value: route } = router.currentRoute
  const parent = breadcrumbTrail(route).findLast(({ to }) => to)?.to
  const target = parent && router.resolve(parent)
  if (target && target.path !== route.path && target.matched.length) return void router.replace(parent)
  fallback()
}

function isVisible(element: Element) {
  return element.getClientRects().length > 0 && !element.closest('[inert]')
}
