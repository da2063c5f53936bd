import type { Component } from 'vue'
import { logFailure } from '@/core/errors'
import { importFrom } from './bundleFiles'

/** Loads a screen. Define it once, outside its component: the loaded screen is kept under this function. */
export type ScreenLoader = () => Promise<{ default?: Component } | Component>

const loaded = new WeakMap<ScreenLoader, Component>()
const running = new WeakMap<ScreenLoader, Promise<Component>>()

/** Returns a component that was loaded before, to draw it at once. */
export const knownComponent = (loader: ScreenLoader) => loaded.get(loader)

/** Loads screens and dialogs on their first use and keeps them. */
export function loadScreenComponent(loader: ScreenLoader, screenName: string): Promise<Component> {
  const ready = knownComponent(loader)
  if (ready) return Promise.resolve(ready)
  const load = running.get(loader) ?? start(loader, screenName).finally(() => running.delete(loader))
  running.set(loader, load)
  return load
}

async function start(loader: ScreenLoader, screenName: string) {
  try {
    const module = await importFrom(loader)
    const component = ('default' in module && module.default) || (module as Component)
    loaded.set(loader, component)
    return component
  } catch (error) {
    logFailure(screenName, error)
    throw error
  }
}
