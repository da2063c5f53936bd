import { beforeEach, expect, it, vi } from 'vitest'
import { createRoutePrefetcher } from './routePrefetcher'

beforeEach(() => void vi.useFakeTimers())

function setUp(behind: (() => Promise<unknown>)[] = []) {
  const loads: string[] = []
  let finish = () => {}
  const loader = (name: string) => () => {
    loads.push(name)
    return new Promise<void>((done) => (finish = done))
  }
  const screens: Record<string, unknown> = { a: loader('a'), b: loader('b'), component: {} }
  const state = { allowed: true }
  const prefetcher = createRoutePrefetcher({
    resolve: (target) => ({ matched: [{ components: { default: screens[target as string] } }] as never }),
    allowed: () => state.allowed,
    behind,
  })
  return { prefetcher, loads, state, finish: () => finish() }
}

it('loads a screen only when the pointer rests on its link, and only once', async () => {
  const { prefetcher, loads, finish } = setUp()
  prefetcher.prepare('a')
  await vi.advanceTimersByTimeAsync(99)
  prefetcher.prepare('b')
  await vi.advanceTimersByTimeAsync(100)
  expect(loads).toEqual(['b'])
  prefetcher.prepare('a')
  await vi.advanceTimersByTimeAsync(500)
  expect(loads).toEqual(['b'])
  finish()
  await vi.advanceTimersByTimeAsync(100)
  expect(loads).toEqual(['b', 'a'])
  finish()
  prefetcher.prepare('component')
  prefetcher.prepare('b')
  await vi.advanceTimersByTimeAsync(500)
  expect(loads).toEqual(['b', 'a'])
})

it('loads nothing where it is not allowed, nor after it was disposed of', async () => {
  const { prefetcher, loads, state } = setUp()
  state.allowed = false
  prefetcher.prepare('a')
  state.allowed = true
  prefetcher.dispose()
  prefetcher.prepare('a')
  await vi.advanceTimersByTimeAsync(500)
  expect(loads).toEqual([])
})

it('continues with the code that a screen loads after opening', async () => {
  const home = vi.fn(async () => {})
  const { prefetcher, finish } = setUp([home])
  prefetcher.prepare('a')
  await vi.advanceTimersByTimeAsync(100)
  expect(home).not.toHaveBeenCalled()
  finish()
  await vi.advanceTimersByTimeAsync(0)
  expect(home).toHaveBeenCalledOnce()
})
