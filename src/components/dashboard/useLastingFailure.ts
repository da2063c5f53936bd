import { ref, watch, type Ref } from 'vue'

/** What failed, until the next answer has come: also while it is asked for again. */
export function useLastingFailure({ error, loading }: { error: Ref<string>; loading: Ref<boolean> }) {
  const failure = ref('')
  watch([error, loading], ([text, isLoading]) => {
    if (text || !isLoading) failure.value = text
  })
  return failure
}
