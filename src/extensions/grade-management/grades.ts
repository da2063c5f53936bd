/*
 * Creates empty scores, subjects and exams, reduces an exam to the fields that the server
 * receives, and formats values for display. The factories return new objects on each call, so a
 * form can change its own without affecting another.
 */
import { copyOf } from '@/utils/copyOf'
import { labelIn } from '@/utils/labelIn'
import {
  GRADE_SCORE_STATUS_LABELS,
  type GradeExam,
  type GradeExamPayload,
  type GradeScore,
  type GradeSettings,
  type GradeSubject,
} from './records'

/**
 * "missing" means that nothing was entered yet, and such a score is shown as "미입력".
 */
export const createGradeScore = (): GradeScore => ({
  status: 'missing',
  score: null,
  grade: '',
  reason: '',
  standard_score: null,
  percentile: null,
  official_rank: null,
  population: null,
  official_average: null,
})

export const createGradeSubject = (): GradeSubject => ({
  id: '',
  name: '',
  mode: 'score',
  max: '100',
  scope: '',
  grades: ['A', 'B', 'C'],
  bands: [],
  extra_fields: [],
})

/**
 * A new exam starts with one unnamed subject, today's date from the settings and the current
 * membership as its owner.
 */
export const createGradeExam = (
  settings: Pick<GradeSettings, 'today' | 'membership_id'>,
): GradeExamPayload => ({
  title: '',
  date: settings.today,
  kind: 'academy',
  owner_id: settings.membership_id,
  subjects: [createGradeSubject()],
  details: { school: '', grade: '', term: '', provider: '', scope: '' },
  options: { total: false, ranking: false },
  family_exam_id: '',
})

/** Returns the fields of an exam that are sent to the server, in a fixed order. */
export const pickGradeExamPayload = (exam: Partial<GradeExam> & GradeExamPayload): GradeExamPayload =>
  copyOf({
    title: exam.title ?? '',
    date: exam.date ?? '',
    kind: exam.kind ?? '',
    owner_id: exam.owner_id ?? '',
    subjects: exam.subjects ?? '',
    details: exam.details ?? '',
    options: exam.options ?? '',
    family_exam_id: exam.family_exam_id ?? '',
  })

/**
 * Zero is a real value here, which a plain truthiness check would treat as empty.
 */
const isEmpty = (value: unknown) => value == null || value === ''

export const formatGradeValue = (value: unknown) => (isEmpty(value) ? '—' : String(value))

/** Formats a subject's score and grade in one line. */
export function formatGradeScore(subject: Pick<GradeSubject, 'max'>, given?: Partial<GradeScore> | null) {
  // Any other status hides the numbers, even if a score is still stored. An unknown or absent
  // status reads as "미입력".
  if (given?.status !== 'scored')
    return labelIn(GRADE_SCORE_STATUS_LABELS, given?.status) ?? GRADE_SCORE_STATUS_LABELS.missing
  const score = isEmpty(given.score) ? '' : `${given.score} / ${subject.max}점`
  // Joins only the parts that exist: 45 of 50 with an A gives "45 / 50점 · A", and a grade alone
  // gives "A". "입력 중" remains if the status is "scored" but both are empty.
  return [score, given.grade].filter(Boolean).join(' · ') || '입력 중'
}
