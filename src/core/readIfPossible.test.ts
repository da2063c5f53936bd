import { expect, it, vi } from 'vitest'
import { readIfPossible } from './readIfPossible'

it('returns the answer, and undefined if it fails, breaks or takes more than 3 seconds', async () => {
  const wait = vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => new AbortController().signal)
  expect(await readIfPossible(async () => 'paid')).toBe('paid')
  expect(await readIfPossible(() => Promise.reject(new Error('500')))).toBeUndefined()
  expect(await readIfPossible(() => JSON.parse('{'))).toBeUndefined()

  const timer = new AbortController()
  wait.mockImplementation(() => timer.signal)
  let given!: AbortSignal
  const answer = readIfPossible((signal) => {
    given = signal
    return new Promise(() => {})
  })
  await vi.waitFor(() => expect(given).toBeDefined())
  expect(wait).toHaveBeenLastCalledWith(3_000)
  timer.abort()
  expect(await answer).toBeUndefined()
  expect(given.aborted).toBe(true)
})
