import { isGone } from '@/core/errors'
import { settleInPool } from '@/utils/pool'

/** A few records as they are by now, without those that are gone. */
export async function readPresent<Key, Row>(keys: readonly Key[], read: (key: Key) => Promise<Row>) {
  const answers = await settleInPool(keys, read)
  return answers.flatMap((answer): Row | [] => {
    if (answer.status === 'fulfilled') return answer.value
    if (isGone(answer.reason)) return []
    throw answer.reason
  })
}
