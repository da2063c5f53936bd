import { toValue, watch, type Ref } from 'vue'
import { useLoad, type LoadKey } from '@/composables/useLoad'
import { useErrorUntilLoaded } from './useErrorUntilLoaded'

export interface CardLoad<Data> {
  data: Readonly<Ref<Data | undefined>>
  loading: Readonly<Ref<boolean>>
  failure: Readonly<Ref<string>>
  reload: () => Promise<void>
}

/** Loads a card's data. An error stays visible during the retry, until data has loaded or the key changes. */
export function useCardLoad<Data, const Key extends LoadKey>(
  options: Parameters<typeof useLoad<Data, Key>>[0],
) {
  const load = useLoad(options)
  const failure = useErrorUntilLoaded(load)
  watch(
    () => JSON.stringify(toValue(options.key)),
    () => (failure.value = ''),
  )
  return { ...load, failure }
}
