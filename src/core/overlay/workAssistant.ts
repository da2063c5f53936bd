import { ref } from 'vue'

/** The one work assistant of the page, which any screen opens without holding it. */
export const workAssistantOpen = ref(false)
export const workAssistantInput = ref('')
/** Rises with every confirmed task that the server has carried out. */
export const workAssistantActionCount = ref(0)
/** A question that the assistant asks as soon as it can. */
export const workAssistantPendingQuestion = ref('')

export function openWorkAssistant(input = '') {
  workAssistantInput.value = input
  workAssistantOpen.value = true
}
export function askWorkAssistant(question: string) {
  const text = question.trim()
  if (!text) return
  workAssistantOpen.value = true
  workAssistantPendingQuestion.value = text
}
export function closeWorkAssistant() {
  workAssistantOpen.value = false
  workAssistantInput.value = workAssistantPendingQuestion.value = ''
}
