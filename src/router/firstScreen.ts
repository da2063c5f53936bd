import type { Component } from 'vue'
import { START_LOCATION, type RouteRecordNormalized, type Router } from 'vue-router'
import { readDataAhead } from '@/api/request'
import { restoreSession } from '@/core/session/session'

type Load = () => Promise<{ default: Component }>

/**
 * Loads the first screen's files at once, not after the guards, which may have to ask the server. Inside a
 * centre the frame is drawn while the screen still loads. On later navigations the previous screen stays
 * until the next one has loaded.
 */
export function preloadFirstScreen(router: Router) {
  for (const record of router.resolve(router.options.history.location).matched)
    loaderOf(record)?.().catch(() => {})

  router.beforeEach(async (to, from) => {
    const [frame, ...screens] = to.matched
    if (from !== START_LOCATION || frame?.path !== '/center/:code') return
    const { lateScreen } = await import('@/layouts/lateScreen')
    for (const screen of screens) {
      const load = loaderOf(screen)
      if (load) screen.components!.default = lateScreen(load, String(to.name))
    }
  })
}

/** Loads the first data ahead. Call this before adding the guards that wait for the server. */
export function preloadFirstData(router: Router) {
  const stop = router.beforeEach(() => {
    stop()
    void restoreSession().then((status) => status === 'authenticated' && readDataAhead())
  })
}

/** Returns the function that loads the screen of a route, if it has one. */
function loaderOf({ components }: RouteRecordNormalized) {
  const screen = components?.default
  return typeof screen === 'function' ? (screen as Load) : undefined
}
