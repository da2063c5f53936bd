import { ref, watch } from 'vue'
import { useRoute } from 'vue-router'
import { useToday } from '@/composables/useToday'
import { useNotifications } from '@/core/overlay/notifications'
import { workAssistantActionCount, workAssistantOpen } from '@/core/overlay/workAssistant'
import { hasUnsavedInput } from '@/core/session/unsavedInput'

const FOR_SOMETHING_NEW = /\/(new|create)$/
const DAY_TURNED = '그사이 날짜가 바뀌었습니다. 저장하기 전에 입력된 날짜를 확인해 주세요.'

/**
 * Returns a key for the screen that changes when a form has to be drawn again. New forms are filled in with today's date, so an
 * empty one that was left open overnight would save the previous day. A form with unsaved input keeps its date, and the user is
 * warned.
 */
export function useFreshForms() {
  const route = useRoute()
  const notify = useNotifications()
  const beginning = ref(0)
  const isForSomethingNew = () => FOR_SOMETHING_NEW.test(route.path)
  watch(useToday(hasUnsavedInput), () => {
    if (isForSomethingNew()) beginning.value++
  })
  followAssistant()
  watch(useToday(), () => {
    if (isForSomethingNew() && hasUnsavedInput()) notify.warning(DAY_TURNED, { timeout: false })
  })
  return beginning

  /** Loads the screen again once the work assistant has closed after a task, which may have changed what the screen shows. */
  function followAssistant() {
    let outdated = ''
    watch(workAssistantActionCount, () => (outdated = route.path))
    watch(
      workAssistantOpen,
      (isOpen) => {
        if (!isOpen && outdated === route.path && !hasUnsavedInput()) beginning.value++
        if (!isOpen) outdated = ''
      },
      // Wait for the update: the assistant's own input counts as unsaved until its dialog has closed.
      { flush: 'post' },
    )
  }
}
