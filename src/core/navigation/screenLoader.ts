import type { Component } from 'vue'

/** Defined once, outside its component: a screen is kept, and tried again, under this very function. */
export type ScreenLoader = () => Promise<{ default?: Component } | Component>

const FETCH_FAILED = /^Failed to fetch dynamically imported module:\s+(\S+)$/
const SCREEN_NAME = /^[A-Za-z][A-Za-z0-9]*$/

/**
 * Loads screens and dialogs on their first use and keeps them. A browser remembers that a file could not be fetched,
 * so another try asks for the same file under a new address.
 * `home` is the address of any file of the bundle: all of them lie in one folder.
 */
export function createScreenLoader(
  home: string,
  importFile: (address: string) => Promise<{ default?: Component } | Component>,
) {
  const loaded = new WeakMap<ScreenLoader, Component>()
  const running = new WeakMap<ScreenLoader, Promise<Component>>()
  const failedFiles = new WeakMap<ScreenLoader, string>()
  return loadScreenComponent

  function loadScreenComponent(loader: ScreenLoader, screenName: string): Promise<Component> {
    const ready = loaded.get(loader)
    if (ready) return Promise.resolve(ready)
    const load = running.get(loader) ?? start(loader, screenName).finally(() => running.delete(loader))
    running.set(loader, load)
    return load
  }

  async function start(loader: ScreenLoader, screenName: string) {
    const file = failedFiles.get(loader)
    try {
      const module = await (file ? importFile(freshAddress(file)) : loader())
      const component = ('default' in module && module.default) || (module as Component)
      loaded.set(loader, component)
      return component
    } catch (error) {
      const failed = failedFile(error, screenName)
      if (failed) failedFiles.set(loader, failed)
      throw error
    }
  }

  /** The file that could not be fetched, when it is surely this screen's own. */
  function failedFile(error: unknown, screenName: string) {
    const address = FETCH_FAILED.exec(error instanceof Error ? error.message : '')?.[1]
    if (!address || !SCREEN_NAME.test(screenName) || !URL.canParse(address)) return
    const file = new URL(address)
    const folder = new URL('.', home)
    if (file.protocol !== folder.protocol || file.host !== folder.host) return
    if (!file.pathname.startsWith(folder.pathname)) return
    const name = file.pathname.slice(folder.pathname.length)
    return name.startsWith(`${screenName}-`) && /^[\w-]+\.js$/.test(name) ? address : undefined
  }
}

/** A browser that remembers a failed file takes this for another one. */
export function freshAddress(file: string) {
  const address = new URL(file)
  address.searchParams.set('modal_retry', String(Date.now()))
  return address.href
}

export const loadScreenComponent = createScreenLoader(
  import.meta.url,
  (address) => import(/* @vite-ignore */ address),
)
