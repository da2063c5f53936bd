import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { attachRouteProgress, createProgressIndicator } from './progress'

const page = { render: () => null }

it('shows one bar for steps that overlap, and none for quick ones', () => {
  vi.useFakeTimers()
  const shown: [string, number][] = []
  const begun = Date.now()
  const indicator = createProgressIndicator({
    start: () => shown.push(['start', Date.now() - begun]),
    done: () => shown.push(['done', Date.now() - begun]),
  })
  const [first, second] = [indicator.begin(), indicator.begin()]
  vi.advanceTimersByTime(100)
  first()
  // Ending a step twice must count once: otherwise the count would reach zero at 100 ms and cancel
  // the bar that `second` still needs.
  first()
  vi.advanceTimersByTime(300)
  second()
  const quick = indicator.begin()
  // One millisecond short of the default delay of 150, so the timer is cancelled and nothing is
  // recorded.
  vi.advanceTimersByTime(149)
  quick()
  vi.advanceTimersByTime(1_000)
  expect(shown).toEqual([
    ['start', 150],
    ['done', 400],
  ])
})

it('shows the bar during a navigation, also one that is replaced, fails or leads back', async () => {
  const running = new Set<symbol>()
  const begin = () => {
    const step = Symbol('step')
    running.add(step)
    return () => void running.delete(step)
  }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/:name', component: page },
      { path: '/closed', component: page, beforeEnter: () => '/silent' },
      { path: '/broken', component: () => Promise.reject(new Error('no such file')) },
    ],
  })
  const detach = attachRouteProgress(router, { begin }, (to) => to.path === '/silent')
  const waiting: (() => void)[] = []
  // Holds each navigation that reaches the guards, so that `during` can count the steps before
  // letting it go on.
  router.beforeEach(() => new Promise<void>((goOn) => waiting.push(goOn)))
  const during = async (navigation: Promise<unknown>) => {
    await flushPromises()
    const steps = running.size
    for (const goOn of waiting.splice(0)) goOn()
    await navigation.catch(() => {})
    return [steps, running.size]
  }
  // `/b` replaces this navigation while it waits; its step must end, or the count would be 2.
  void router.push('/a')
  expect(await during(router.push('/b'))).toEqual([1, 0])
  expect(await during(router.push('/silent'))).toEqual([0, 0])
  // The router already stands on `/silent`, so this redirect leads back to the current page.
  expect(await during(router.push('/closed'))).toEqual([1, 0])
  expect(await during(router.push('/broken'))).toEqual([1, 0])
  detach()
})
