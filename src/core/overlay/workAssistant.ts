import { ref } from 'vue'

/** State of the page's only work assistant, which any screen can open. */
export const workAssistantOpen = ref(false)
export const workAssistantInput = ref('')
/** Number of confirmed tasks that the server has carried out. */
export const workAssistantActionCount = ref(0)
/** Question that the assistant sends as soon as it is ready. */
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
