import type { ComputedRef, InjectionKey } from 'vue'
import type { Router } from 'vue-router'
import { mobileOverlayHistory } from '../overlay/overlayHistory'
import type { RouteCommand, SystemCommand } from './shortcuts'

/** Address from which the article was opened; `undefined` if the article's own address was entered. */
let returnPath: string | undefined
let closing: Promise<void> | undefined

/**
 * Opens a help article over the page, by adding its id to the address as `help`. Returns the navigation's
 * failure, if any.
 */
export async function openHelpArticle(router: Router, id: string | number) {
  const { path, query, hash, fullPath } = router.currentRoute.value
  const article = { path, hash, query: { ...query, help: String(id) } }
  if ('help' in query) return router.replace(article)
  returnPath = fullPath
  return router.push(article)
}

export function closeHelpArticle(router: Router): Promise<void> {
  return (closing ??= close(router).finally(() => (closing = undefined)))
}

async function close(router: Router) {
  const { path, query, hash } = router.currentRoute.value
  if (!('help' in query)) return
  const { help: _article, ...rest } = query
  const page = { path, hash, query: rest }
  const address = router.resolve(page).fullPath
  const cameFromHere = address === returnPath && router.options.history.state.back === address
  returnPath = undefined
  if (cameFromHere) await stepBack(router)
  else await router.replace(page)
}

async function stepBack(router: Router) {
  // On phones, an open dialog has added a history entry. Remove it first: going back would only undo that
  // entry and leave the article open.
  await mobileOverlayHistory.beforeNavigate()
  return new Promise<void>((resolve) => {
    const stop = router.afterEach(() => {
      stop()
      resolve()
    })
    router.back()
  })
}

/** Functions of the application that the help screens use. */
interface AppHelpContext {
  commands: ComputedRef<RouteCommand[]>
  executeCommand: (command?: RouteCommand | SystemCommand | null) => Promise<void>
  openExternal: (address: string) => Promise<void>
}
export const appHelp: InjectionKey<AppHelpContext> = Symbol('help context')
