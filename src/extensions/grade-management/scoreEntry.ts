import { createGradeScore, formatGradeValue } from './grades'
import { withParticle } from '@/utils/particles'
import {
  GRADE_OFFICIAL_FIELD_LABELS,
  GRADE_SCORE_STATUS_LABELS,
  type GradeBand,
  type GradeEntry,
  type GradeExam,
  type GradeOfficialField,
  type GradeScore,
  type GradeScoreStatus,
  type GradeSubject,
} from './records'

const VALUE_FIELDS = [
  'score',
  'grade',
  ...(Object.keys(GRADE_OFFICIAL_FIELD_LABELS) as GradeOfficialField[]),
] as const
export type GradeValueField = (typeof VALUE_FIELDS)[number]

/** Whether the score has values that a change of its status would delete. */
export const hasGradeValues = (score: GradeScore) =>
  VALUE_FIELDS.some((field) => score[field] != null && score[field] !== '')

export const isAway = ({ status }: GradeScore) => status === 'absent' || status === 'exempt'

/** Returns the grade that the score earns: the first one whose minimum it reaches. `bands` begins with the best grade. */
export function earnedGrade(bands: GradeBand[], score: GradeScore['score']) {
  return isNumber(score) ? (bands.find(({ min }) => Number(min) <= Number(score))?.grade ?? '') : ''
}
function isNumber(score: GradeScore['score']) {
  const text = String(score ?? '').trim()
  return !!text && Number.isFinite(Number(text))
}

/**
 * Updates an entry's grades to the exam's current score limits, which may have changed since the scores were entered. A grade
 * without a score stays.
 */
export function withPresentGrades({ subjects }: Pick<GradeExam, 'subjects'>, entry: GradeEntry): GradeEntry {
  const regraded = subjects.flatMap((subject) => {
    const { id, bands } = subject
    const score = entry.answers[id]
    const isEarned = bands.length && score?.status === 'scored' && isNumber(score.score)
    if (!isEarned || scoreProblem(subject, score)) return []
    const grade = earnedGrade(bands, score.score)
    return grade === score.grade ? [] : [[id, { ...score, grade }] as const]
  })
  return regraded.length
    ? { ...entry, answers: { ...entry.answers, ...Object.fromEntries(regraded) } }
    : entry
}

/** Lists grades that changed because the exam has new score limits: "수학 C → B". */
export const regradedText = (
  { subjects }: Pick<GradeExam, 'subjects'>,
  before: GradeEntry,
  { answers }: GradeEntry,
) =>
  subjects
    .flatMap(({ id, name, bands }) => {
      const [then, now] = [before.answers[id], answers[id]]
      return bands.length && then && now && then.score === now.score && then.grade !== now.grade
        ? `${name} ${formatGradeValue(then.grade)} → ${formatGradeValue(now.grade)}`
        : []
    })
    .join(', ')

/** Returns the error of a typed score; empty if it is valid. */
export function scoreProblem({ max }: Pick<GradeSubject, 'max'>, given?: Partial<GradeScore>) {
  const text = String(given?.score ?? '').trim()
  const isPossible = !text || (Number(text) >= 0 && Number(text) <= Number(max))
  return isPossible ? '' : `0점에서 ${max}점 사이로 입력해 주세요.`
}

/** Returns the score after one of its fields was edited, with its grade and status updated. */
export function typeGradeValue(
  subject: Pick<GradeSubject, 'bands'>,
  before: GradeScore,
  field: GradeValueField,
  text: string,
): GradeScore {
  const score = { ...before, [field]: field === 'grade' ? text : text || null }
  if (subject.bands.length) score.grade = earnedGrade(subject.bands, score.score)
  return { ...score, status: hasGradeValues(score) ? 'scored' : 'missing' }
}

/** Returns an empty score with the given status. */
export const withGradeStatus = (status: GradeScoreStatus): GradeScore => ({ ...createGradeScore(), status })

export function clearingQuestion(status: GradeScoreStatus) {
  const label = GRADE_SCORE_STATUS_LABELS[status]
  return `${withParticle(label, '로')} 바꾸면 이 과목에 입력한 점수와 등급을 지웁니다.`
}

/** Returns an empty score if the subject was added after the entry was created. */
export const scoreIn = (entry: GradeEntry, subject: string) => entry.answers[subject] ?? createGradeScore()

export const withScore = (entry: GradeEntry, subject: string, score: GradeScore): GradeEntry => ({
  ...entry,
  answers: { ...entry.answers, [subject]: score },
})

export const publicationOf = ({ needs_publish }: Pick<GradeEntry, 'needs_publish'>) =>
  needs_publish ? '변경 후 미공개' : '공개됨'
