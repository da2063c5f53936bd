import { ref, watch, type Ref } from 'vue'

/** Keeps the error message during a retry, until data has loaded. */
export function useErrorUntilLoaded({ error, loading }: { error: Ref<string>; loading: Ref<boolean> }) {
  const failure = ref('')
  watch([error, loading], ([text, isLoading]) => {
    if (text || !isLoading) failure.value = text
  })
  return failure
}
