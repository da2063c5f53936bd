import { shallowRef, type Ref } from 'vue'
import { useRouter } from 'vue-router'
import { useCenter } from '@/composables/useCenter'

/**
 * Leads to an exam that a dialog has made. Where that fails, the dialog opens again and offers the way only: a second press on
 * the same button would make a second exam.
 */
export function useWayToExam<Exam extends { id: number }>(dialog: Ref<boolean>) {
  const code = useCenter()
  const router = useRouter()
  /** Made, and not reached yet. */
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
