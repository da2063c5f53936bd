import type { ComputedRef, InjectionKey } from 'vue'
import type { Router } from 'vue-router'
import { mobileOverlayHistory } from '../overlay/overlayHistory'
import type { RouteCommand, SystemCommand } from './shortcuts'

/** Where the article on screen was opened from; nothing when its address was entered directly. */
let returnPath: string | undefined
let closing: Promise<void> | undefined

/** An article is shown for as long as the address carries its id in "help". Answers why it could not be opened, if so. */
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
  // On phones a dialog below the article has an entry on top, and the step would only leave that one.
  await mobileOverlayHistory.beforeNavigate()
  return new Promise<void>((resolve) => {
    const stop = router.afterEach(() => {
      stop()
      resolve()
    })
    router.back()
  })
}

/** What the help screens can do in the application around them. */
interface AppHelpContext {
  commands: ComputedRef<RouteCommand[]>
  executeCommand: (command?: RouteCommand | SystemCommand | null) => Promise<void>
  openExternal: (address: string) => Promise<void>
}
export const appHelp: InjectionKey<AppHelpContext> = Symbol('help context')
