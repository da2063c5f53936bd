/*
 * Checks that a navigation under way survives address changes by the page being left, but gives
 * way to another page. Both tests call `followLeaving` on a router with a history in memory.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { followLeaving, isLeavingPage } from './leaving'

it('continues a navigation although the old page still changes its own address', async () => {
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/:name', component: {} },
      { path: '/slow', component: () => loaded },
    ],
  })
  let load = (_page: object) => {}
  // The page `/slow` stays pending until the test calls `load`, which leaves time for the change
  // in between.
  const loaded = new Promise<object>((resolve) => (load = resolve))
  followLeaving(router)
  await router.push('/list')
  await router.replace({ query: { page: '2' } })
  expect(router.currentRoute.value.fullPath).toBe('/list?page=2')

  const way = router.push('/slow')
  await flushPromises()
  // By itself, vue-router would cancel the pending navigation in favour of this newer one.
  await router.replace({ query: { page: '3' } })
  load({})
  await way
  expect(router.currentRoute.value.fullPath).toBe('/slow')

  // Opening another page meanwhile, as when the session ends, still works.
  await Promise.all([router.push('/list'), router.replace('/login')])
  expect(router.currentRoute.value.fullPath).toBe('/login')
})

it('stays on the current page if a guard redirects to it', async () => {
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/:name', component: {} }],
  })
  followLeaving(router)
  // The redirect leads to the page already shown, so no page change completes, yet `isLeavingPage`
  // must become false again.
  router.beforeEach((to) => to.path !== '/closed' || '/home')
  await router.push('/home')
  await router.push('/closed')
  expect([router.currentRoute.value.path, isLeavingPage.value]).toEqual(['/home', false])
})
