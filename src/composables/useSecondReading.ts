import { toValue } from 'vue'
import { isLasting } from '@/core/lastingProblem'
import { useLoad, type LoadKey } from './useLoad'
import { useRepeatedReading } from './useRepeatedReading'

const AGAIN_AFTER = 3_000

/**
 * What a form or page goes on by besides its own record, such as what the chosen member has paid. What hasn't been read isn't
 * "none": `data` is undefined until the answer is there, and what depends on it waits. A reading that fails is tried again by itself,
 * unless that can't help; where something waits for it, `error` stands in a `RetryAlert` with `reload`.
 */
export function useSecondReading<Data, const Key extends LoadKey>(
  options: Parameters<typeof useLoad<Data, Key>>[0],
) {
  const reading = useLoad({ ...options, tellsReason: true })
  const { data, error, refresh } = reading
  useRepeatedReading({
    shown: () => !!toValue(options.key) && data.value === undefined,
    read: refresh,
    isDue: () => !!error.value && !isLasting(error.value),
    every: AGAIN_AFTER,
  })
  return reading
}
