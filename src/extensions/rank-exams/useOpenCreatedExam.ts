import { shallowRef, type Ref } from 'vue'
import { useRouter } from 'vue-router'
import { useCenter } from '@/composables/useCenter'

/**
 * Opens the page of an exam that a dialog has created. If that fails, the dialog opens again and only offers to retry the
 * navigation, so that no second exam is created.
 */
export function useOpenCreatedExam<Exam extends { id: number }>(dialog: Ref<boolean>) {
  const code = useCenter()
  const router = useRouter()
  /** The created exam, until its page has opened. */
  const made = shallowRef<Exam>()
  return {
    made,
    async lead(exam: Exam) {
      made.value = exam
      const to = { name: 'RankExamDetail', params: { code, examId: String(exam.id) } }
      const problem = await router.push(to).catch((cause: unknown) => cause ?? true)
      if (problem) dialog.value = true
      else made.value = undefined
    },
  }
}
