import { createGradeSubject } from './grades'
import type { GradeExamPayload, GradeSubject } from './records'

export const MOST_SUBJECTS = 20
const REQUIRED = '필수 항목입니다.'
const NO_FULL_SCORE = '0.01부터 100000까지 0.01 단위로 입력해 주세요.'

/** Changes how a subject is graded, and removes grades and score limits that the new mode doesn't use. */
export function changeMode(subject: GradeSubject, mode: GradeSubject['mode']) {
  subject.mode = mode
  if (mode === 'score') subject.grades = []
  else if (!subject.grades.length) subject.grades = createGradeSubject().grades
  if (mode !== 'both') subject.bands = []
}

export const splitGrades = (text: string) => text.split(',').map((grade) => grade.trim())

/** Creates a score limit for each grade. The last grade begins at 0. */
export const createBands = ({ grades }: GradeSubject) =>
  grades.map((grade, at) => ({ grade, min: at === grades.length - 1 ? '0' : '' }))

/** Returns one score limit for each current grade, in the same order. Earlier minimums are kept by position. */
export const currentBands = ({ grades, bands }: GradeSubject) =>
  bands.length ? grades.map((grade, at) => ({ grade, min: bands[at]?.min ?? '' })) : []

/**
 * Returns the subjects of an exam as they are saved: only external exams have official fields, only the centre's own exams have
 * score limits. The form keeps both, because its kind may have been changed by mistake.
 */
export const subjectsToSave = ({ kind, subjects }: Pick<GradeExamPayload, 'kind' | 'subjects'>) =>
  subjects.map((subject) =>
    kind === 'academy'
      ? { ...subject, bands: currentBands(subject), extra_fields: [] }
      : { ...subject, bands: [] },
  )

export function changeMinimum(subject: GradeSubject, at: number, min: string) {
  subject.bands = currentBands(subject).map((band, place) => (place === at ? { ...band, min } : band))
}

/**
 * Gives new subjects the ids under which the server has stored them, so that they aren't added twice. They are found by name; a
 * subject renamed since the request is found by the name in `sent`.
 */
export function takeSubjectIds(
  subjects: GradeSubject[],
  stored: readonly GradeSubject[],
  sent: readonly GradeSubject[] = [],
) {
  const isFree = ({ id }: GradeSubject) => !subjects.some((subject) => subject.id === id)
  const named = ({ name }: GradeSubject) => stored.find((one) => one.name === name.trim() && isFree(one))
  for (const subject of subjects) if (!subject.id) subject.id = named(subject)?.id ?? ''
  for (const [at, subject] of subjects.entries())
    if (!subject.id && sent[at]?.id === '') subject.id = named(sent[at])?.id ?? ''
}

/** Returns a subject's errors by field; `bands` has one item for each band. */
export function subjectProblems(subject: GradeSubject) {
  const { name, mode, max } = subject
  const isFullScore = isScore(max, 0.01, 100_000)
  const highest = isFullScore ? Number(max) : Infinity
  const range = isFullScore ? `0부터 ${max}까지` : '0 이상'
  return {
    name: name.trim() ? undefined : REQUIRED,
    max: mode === 'grade' || isFullScore ? undefined : String(max).trim() ? NO_FULL_SCORE : REQUIRED,
    bands: currentBands(subject).map(({ min }) =>
      min === '' || isScore(min, 0, highest) ? undefined : `${range} 0.01 단위로 입력해 주세요.`,
    ),
  }
}

export const isComplete = (subject: GradeSubject) =>
  !Object.values(subjectProblems(subject)).flat().some(Boolean)

const isScore = (typed: string, least: number, most: number) =>
  /^\d+(\.\d{1,2})?$/.test(String(typed).trim()) && Number(typed) >= least && Number(typed) <= most
