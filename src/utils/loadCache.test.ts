/*
 * Checks the cache with a clock that the tests set by hand, so that ageing needs no waiting. Loads
 * return a running number or a fixed text, which shows whether a value came from the cache or from
 * a new load.
 */
import { expect, it } from 'vitest'
import { createLoadCache } from './loadCache'

it('shares a running load, forgets by age, number and failure', async () => {
  let time = 0
  let loads = 0
  const cache = createLoadCache<number>({ lifetime: 30, limit: 2, now: () => time })
  const load = async () => ++loads
  const read = (key: string) => cache.get(key, load)

  expect(await Promise.all([read('a'), read('a')])).toEqual([1, 1])
  time = 29
  expect(await read('a')).toBe(1)
  // An entry expires once its age reaches the lifetime: 29 is still fresh, 30 isn't.
  time = 30
  expect(await read('a')).toBe(2)

  await read('b')
  // The third key exceeds the limit of 2 and pushes out "a", the oldest. So "b" still has its 3,
  // while "a" is loaded again as number 5.
  await read('c')
  expect(await read('b')).toBe(3)
  expect(await read('a')).toBe(5)

  await expect(cache.get('d', () => Promise.reject(new Error('offline')))).rejects.toThrow('offline')
  expect(await read('d')).toBe(6)
  cache.clear('d')
  expect(await read('d')).toBe(7)
})

it('returns cached values without a request, and keeps the old one until it is renewed', async () => {
  let time = 0
  const cache = createLoadCache<string>({ lifetime: 30, limit: 2, now: () => time })
  expect(cache.peek('a')).toBeUndefined()
  await cache.get('a', async () => 'old')
  await expect(cache.renew('a', () => Promise.reject(new Error('offline')))).rejects.toThrow('offline')
  expect(cache.peek('a')).toBe('old')
  await cache.renew('a', async () => 'new')
  expect(cache.peek('a')).toBe('new')
  cache.set('b', 'from a list')
  expect(await cache.get('b', async () => 'read')).toBe('from a list')
  time = 30
  expect(cache.peek('a')).toBeUndefined()
})

it('ignores the response of an ordinary load that a renewal has overtaken', async () => {
  const cache = createLoadCache<string>({ lifetime: 30, limit: 2 })
  let answer = (_value: string) => {}
  // The load starts at once, within this call, so `answer` is already set when it is used below.
  const early = cache.get('a', () => new Promise((resolve) => (answer = resolve)))
  await cache.renew('a', async () => 'new')
  answer('old')
  // The early caller still gets its own response; it just isn't stored.
  expect(await early).toBe('old')
  expect(cache.peek('a')).toBe('new')
})
