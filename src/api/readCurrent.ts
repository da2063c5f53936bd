import { isGone } from '@/core/errors'
import { readIfPossible } from '@/core/readIfPossible'
import { settleInPool } from '@/utils/pool'

const MOST_RECORDS = 20

/**
 * Returns the current version of a few records, without deleted ones. Returns `undefined` if there are more than 20, or if they
 * can't be loaded in time. Use the state on the screen then.
 */
export async function readCurrent<Key, Row>(
  keys: readonly Key[],
  read: (key: Key, signal: AbortSignal) => Promise<Row | undefined>,
) {
  if (keys.length > MOST_RECORDS) return undefined
  return readIfPossible(async (signal) => {
    const answers = await settleInPool(keys, (key) => read(key, signal))
    return answers.flatMap((answer): Row | [] => {
      if (answer.status === 'fulfilled') return answer.value ?? []
      if (isGone(answer.reason)) return []
      throw answer.reason
    })
  })
}
