import { createSavesInOrder } from '@/composables/savesInOrder'
import { isSavedAs } from '@/utils/isSavedAs'
import { rankExamsApi as api } from './api'
import type { RankExam, RankExamValues } from './records'

export const examValuesOf = ({ title, date, time, location, notes }: RankExamValues): RankExamValues => ({
  title,
  date,
  time,
  location,
  notes,
})

/** Saves what is written of an exam, as often as it takes. The server knows no key for it. */
export function createExamChanges(code: string, exam: RankExam) {
  let { revision } = exam
  const saves = createSavesInOrder<RankExam, RankExam>({
    send: (body) => api.saveExam(code, body),
    read: () => api.exam(code, exam.id),
    isHeld: (stored, sent) => isSavedAs(stored, examValuesOf(sent)),
    follow: (stored) => (revision = stored.revision),
  })
  return (values: RankExamValues) => saves.save(() => ({ ...exam, ...values, revision }))
}
