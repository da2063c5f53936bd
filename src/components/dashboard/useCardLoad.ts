import { toValue, watch, type Ref } from 'vue'
import { useLoad, type LoadKey } from '@/composables/useLoad'
import { useLastingFailure } from './useLastingFailure'

export interface CardLoad<Data> {
  data: Readonly<Ref<Data | undefined>>
  loading: Readonly<Ref<boolean>>
  failure: Readonly<Ref<string>>
  reload: () => Promise<void>
}

/**
 * What a card shows of the server. It says what failed until the next answer has come, also while it asks again; not under
 * another key.
 */
export function useCardLoad<Data, const Key extends LoadKey>(
  options: Parameters<typeof useLoad<Data, Key>>[0],
) {
  const load = useLoad(options)
  const failure = useLastingFailure(load)
  watch(
    () => JSON.stringify(toValue(options.key)),
    () => (failure.value = ''),
  )
  return { ...load, failure }
}
