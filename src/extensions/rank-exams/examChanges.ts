import { createSavesInOrder } from '@/composables/savesInOrder'
import { isSavedAs } from '@/utils/isSavedAs'
import { mergeRecord } from '@/utils/mergeRecord'
import { rankExamsApi as api } from './api'
import type { RankExam, RankExamValues } from './records'

export const examValuesOf = ({ title, date, time, location, notes }: RankExamValues): RankExamValues => ({
  title,
  date,
  time,
  location,
  notes,
})
const NAMES = { title: '심사명', date: '심사일', time: '시간', location: '장소', notes: '안내사항' }

/**
 * Saves the details of an exam. The server doesn't support idempotency keys for this request: after one without a response, the
 * exam is loaded to see whether it was saved.
 */
export function createExamChanges(code: string, exam: RankExam) {
  /** The exam as last returned by the server. */
  let known = exam
  const read = () => api.exam(code, exam.id)
  const saves = createSavesInOrder<RankExam, RankExam>({
    send: (body) => api.saveExam(code, body),
    read,
    isHeld: (stored, sent) => isSavedAs(stored, examValuesOf(sent)),
    follow: (stored) => void (known = stored),
  })
  return {
    save: (values: RankExamValues) => saves.save(() => ({ ...known, ...values })),
    /** Resolves a conflict after a colleague has saved first. */
    conflictOf: (form: RankExamValues) => ({
      read,
      take(latest: RankExam) {
        const { merged, contested } = mergeRecord(
          examValuesOf(latest),
          examValuesOf(form),
          examValuesOf(known),
          NAMES,
        )
        Object.assign(form, merged)
        known = latest
        return contested
      },
    }),
  }
}
