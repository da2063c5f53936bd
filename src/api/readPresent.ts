import { isGone } from '@/core/errors'
import { settleInPool } from '@/utils/pool'

/** Returns the current version of a few records, without deleted ones. */
export async function readPresent<Key, Row>(keys: readonly Key[], read: (key: Key) => Promise<Row>) {
  const answers = await settleInPool(keys, read)
  return answers.flatMap((answer): Row | [] => {
    if (answer.status === 'fulfilled') return answer.value
    if (isGone(answer.reason)) return []
    throw answer.reason
  })
}
