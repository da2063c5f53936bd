import { toValue } from 'vue'
import { isPermanent } from '@/core/permanentProblem'
import { useLoad, type LoadKey } from './useLoad'
import { usePolling } from './usePolling'

const AGAIN_AFTER = 3_000

/**
 * Loads data that a form or page needs besides its own record, such as a member's earlier payments. `data` is `undefined` until
 * it is loaded; treat that as unknown, not as "none". A failed load is repeated automatically if that can help. If something
 * waits for the data, show `error` in a `RetryAlert` with `reload`.
 */
export function useRelatedLoad<Data, const Key extends LoadKey>(
  options: Parameters<typeof useLoad<Data, Key>>[0],
) {
  const reading = useLoad({ ...options, showsServerReason: true })
  const { data, error, refresh } = reading
  usePolling({
    shown: () => !!toValue(options.key) && data.value === undefined,
    read: refresh,
    isDue: () => !!error.value && !isPermanent(error.value),
    every: AGAIN_AFTER,
  })
  return reading
}
