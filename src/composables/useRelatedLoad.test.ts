/*
 * Checks that `useRelatedLoad` repeats a failed load after 3 s, but leaves a refusal with status
 * 403 alone.
 */
import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { mountApp } from '../../tests/mountApp'
import { useRelatedLoad } from './useRelatedLoad'

it.each([
  ['tries again by itself', new Error('Network Error'), [5]],
  ['lets it be where that can’t help', { response: { status: 403, data: {} } }, undefined],
])('is undefined until it is loaded, and %s', async (_, failure, later) => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] })
  const read = vi.fn(async () => [5])
  // Rejects just the first call; a repetition gets `[5]`.
  read.mockRejectedValueOnce(failure)
  const member = ref('')
  let last!: ReturnType<typeof useRelatedLoad<number[], string>>
  await mountApp({
    setup() {
      last = useRelatedLoad({ key: member, read, failure: '지난 납부를 불러오지 못했습니다.' })
      return () => null
    },
  })
  // The key is empty while mounting, and the call count below would reveal a read made for it.
  member.value = '가'
  await vi.waitFor(() => expect(last.error.value).not.toBe(''))
  expect(last.data.value).toBeUndefined()
  await vi.advanceTimersByTimeAsync(3_000)
  await vi.waitFor(() => expect(last.data.value).toEqual(later))
  // Two calls are the failure and its repetition.
  expect(read).toHaveBeenCalledTimes(later ? 2 : 1)
  vi.useRealTimers()
})
