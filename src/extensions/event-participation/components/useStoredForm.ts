import { ref, watch, type Ref } from 'vue'
import { copyOf } from '@/utils/copyOf'
import { mergeRecord } from '../../shared/mergeRecord'

/** A form over a part of the event: when the event is read anew, what was edited here is laid over it. */
export function useStoredForm<Values extends object>(stored: () => Values | undefined) {
  const begun = ref(copyOf(stored()!)) as Ref<Values>
  const form = ref(copyOf(stored()!)) as Ref<Values>
  watch(stored, (latest) => {
    if (!latest) return
    form.value = mergeRecord(latest, form.value, begun.value)
    begun.value = copyOf(latest)
  })
  return form
}
