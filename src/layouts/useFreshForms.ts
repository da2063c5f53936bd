import { ref, watch } from 'vue'
import { useRoute } from 'vue-router'
import { useToday } from '@/composables/useToday'
import { hasUnsavedInput } from '@/core/session/unsavedInput'

const FOR_SOMETHING_NEW = /\/(new|create)$/

/**
 * Payments, members and events begin with the present day. A form that was left open overnight, with nothing typed into it, would
 * save yesterday: it begins anew whenever this number changes.
 */
export function useFreshForms() {
  const route = useRoute()
  const beginning = ref(0)
  watch(useToday(hasUnsavedInput), () => {
    if (FOR_SOMETHING_NEW.test(route.path)) beginning.value++
  })
  return beginning
}
