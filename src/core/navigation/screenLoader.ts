import type { Component } from 'vue'

/**
 * Defined once, outside its component: a screen is kept, and tried again, under this very function. It holds the import itself,
 * which names the file.
 */
export type ScreenLoader = () => Promise<{ default?: Component } | Component>

/**
 * Loads screens and dialogs on their first use and keeps them. Some browsers remember for as long as a page stands that a file
 * could not be fetched, so another try asks for the same file under a new address.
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
      const address = importedFile(loader, home)
      if (address?.startsWith(new URL(`${screenName}-`, home).href)) failedFiles.set(loader, address)
      throw error
    }
  }
}

/**
 * The file of the bundle that a loader imports, read from its code: what an error says about it differs by browser. Undefined
 * for a file that holds several modules, of which the loader picks one.
 */
export function importedFile(loader: () => unknown, home = import.meta.url) {
  const name = /\bimport\(\s*["'`]\.\/([\w-]+\.js)["'`]\)(?!\.)/.exec(String(loader))?.[1]
  return name && new URL(name, home).href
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
