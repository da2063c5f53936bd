import { ref, watch, type Ref } from 'vue'
import { contestedText } from '@/composables/useRecordConflict'
import { copyOf } from '@/utils/copyOf'
import { mergeRecord, type MergeRules } from '@/utils/mergeRecord'

/**
 * Form for a part of the event. When the event is loaded again, the edits are merged with it, and `notice`
 * names the fields that a colleague has changed as well.
 */
export function useStoredForm<Values extends object>(
  stored: () => Values | undefined,
  rules: MergeRules<Values>,
) {
  const begun = ref(copyOf(stored()!)) as Ref<Values>
  const form = ref(copyOf(stored()!)) as Ref<Values>
  const notice = ref('')
  watch(stored, (latest) => {
    if (!latest) return
    const { merged, contested } = mergeRecord(latest, form.value, begun.value, rules)
    form.value = merged
    begun.value = copyOf(latest)
    if (contested.length) notice.value = contestedText(contested)
  })
  return { form, notice }
}
