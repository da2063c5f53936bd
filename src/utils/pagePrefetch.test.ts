/*
 * Follows a prefetched page from preparation to its use or cancellation. Each test prepares a
 * page, runs the scheduled callback by hand and then takes the page or lets it expire.
 */
import { expect, it, vi } from 'vitest'
import { pagePrefetch } from './pagePrefetch'

function setUp() {
  // Tests change the clock and the permission here. `signals` collects one abort signal per
  // request sent, so its first entry belongs to the page prepared first.
  const world = { time: 0, allowed: true, runLater: () => {}, signals: [] as AbortSignal[] }
  const prefetch = pagePrefetch<number, string>({
    request: async (page, signal) => {
      world.signals.push(signal)
      return `page ${page}`
    },
    allowed: () => world.allowed,
    now: () => world.time,
    schedule: (run) => {
      world.runLater = run
      return () => (world.runLater = () => {})
    },
  })
  return { world, prefetch }
}

it('hands over the page that was fetched ahead', async () => {
  const { world, prefetch } = setUp()
  prefetch.prepare('second', 2)
  world.runLater()
  // One millisecond before the limit of 5,000; at exactly 5,000 the page is refused, as the table
  // below shows.
  world.time = 4_999
  const ahead = prefetch.take('second')!
  expect(await ahead.answer).toBe('page 2')
  expect(ahead.controller.signal.aborted).toBe(false)
  // Taking the page also releases it, so a second load can't get the same answer.
  expect(prefetch.take('second')).toBeUndefined()
})

it.each<[string, (set: ReturnType<typeof setUp>) => void, string?]>([
  ['another page', () => {}, 'third'],
  ['an old one', ({ world }) => (world.time = 5_000)],
  ['a connection that became slow', ({ world }) => (world.allowed = false)],
  ['a newer one', ({ prefetch }) => prefetch.prepare('third', 3)],
])('cancels instead: %s', (_case, change, key = 'second') => {
  const set = setUp()
  set.prefetch.prepare('second', 2)
  set.world.runLater()
  change(set)
  expect(set.prefetch.take(key)).toBeUndefined()
  expect(set.world.signals[0]!.aborted).toBe(true)
})

it('cancels a page that isn’t used', () => {
  vi.useFakeTimers()
  const { world, prefetch } = setUp()
  prefetch.prepare('second', 2)
  world.runLater()
  // `world.time` stays 0, so the cancellation comes from the expiry timer and not from an age
  // check.
  vi.advanceTimersByTime(5_000)
  expect(world.signals[0]!.aborted).toBe(true)
})
