/*
 * Checks the limit of four, the order of the results and what a failure stops, using work whose
 * end the test controls or delays.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { mapInPool, settleInPool } from './pool'

it('runs four at once, starts the next as one ends, and returns the results in the order of the items', async () => {
  // Holds the function that ends each started item, so its keys show which items have begun, and
  // in what order.
  const ends = new Map<number, () => void>()
  const run = settleInPool([0, 1, 2, 3, 4, 5, 6], async (item) => {
    await new Promise<void>((end) => ends.set(item, end))
    if (item === 1) throw new Error('refused')
    return item * 10
  })
  const end = async (item: number) => {
    ends.get(item)!()
    // Gives the freed place time to take its next item, which must be in `ends` before a later
    // call can end it.
    await flushPromises()
  }
  expect([...ends.keys()]).toEqual([0, 1, 2, 3])
  await end(3)
  expect([...ends.keys()]).toEqual([0, 1, 2, 3, 4])
  for (const item of [1, 0, 2, 4, 6, 5]) await end(item)
  expect((await run).map((one) => (one.status === 'fulfilled' ? one.value : one.reason.message))).toEqual([
    0,
    'refused',
    20,
    30,
    40,
    50,
    60,
  ])
  expect(await settleInPool([], Promise.reject)).toEqual([])
})

it('rejects with the first failure, and starts nothing more', async () => {
  const begun: number[] = []
  const work = async (item: number) => {
    begun.push(item)
    await flushPromises()
    if (item === 2) throw new Error('refused')
    return item * 10
  }
  await expect(mapInPool([0, 1, 2, 3, 4, 5, 6, 7, 8, 9], work)).rejects.toThrow('refused')
  await flushPromises()
  // Items 0 to 3 begin together. Places freed before item 2 fails may already have taken another
  // item, hence a bound instead of an exact number.
  expect(begun.length).toBeLessThan(8)
  expect(await mapInPool([5, 4, 3, 6, 7], work)).toEqual([50, 40, 30, 60, 70])
})
