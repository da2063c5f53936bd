/*
 * Counts the calls that reach the native side to show which requests the lock merges, skips or
 * repeats.
 */
import { expect, it, vi } from 'vitest'
import { createPresentationLock } from './presentationLock'

it('lets the screen rotate from the first presentation to the end of the last', async () => {
  const setPresentation = vi.fn(async () => {})
  const lock = createPresentationLock({ native: true, setPresentation, onError: vi.fn() })
  await lock.sync(true)
  // Both acquisitions and the sync below queue up, but only the newest request sends true.
  const releases = [lock.acquirePresentation(), lock.acquirePresentation()]
  await lock.sync()
  for (const release of releases) await release()
  // Releasing the same holder again finds it gone and sends nothing.
  await releases[1]!()
  expect(setPresentation.mock.calls.flat()).toEqual([false, true, false])
})

it('sends again after a failure, and a forced value always', async () => {
  const setPresentation = vi.fn().mockRejectedValueOnce(new Error('busy')).mockResolvedValue(undefined)
  const onError = vi.fn()
  const lock = createPresentationLock({ native: true, setPresentation, onError })
  // The first call fails, the second sends again, the third is skipped as unchanged and the fourth
  // is forced: three sends, one error.
  expect([await lock.sync(), await lock.sync(), await lock.sync(), await lock.sync(true)]).toEqual([
    false,
    true,
    true,
    true,
  ])
  expect([setPresentation, onError].map((call) => call.mock.calls.length)).toEqual([3, 1])
})
