import type { ExamGradeBody } from './api'
import type { ExamGrade, ExamParticipant } from './records'

export type GradeField = keyof ExamGrade
/**
 * Edited values of one participant that differ from the server's, by field and question. The personal comment
 * has no question.
 */
export type GradeEdits = Record<string, string>

const keyOf = (field: GradeField, question: string) => `${field} ${question}`
const partsOf = (key: string) => key.split(' ') as [GradeField, string]

/** Returns the saved value as text. Scores may arrive as text, number or `null`. */
function savedText(row: ExamParticipant, key: string) {
  const [field, question] = partsOf(key)
  return String((question ? row.grades[question]?.[field] : row.comment) ?? '')
}
export const gradeText = (
  row: ExamParticipant,
  edits: GradeEdits | undefined,
  field: GradeField,
  question = '',
) => edits?.[keyOf(field, question)] ?? savedText(row, keyOf(field, question))

/**
 * Adds an edit. A value that matches the server's isn't an edit, unless it was `sent` in a request without a
 * response.
 */
export function withEdit(
  row: ExamParticipant,
  edits: GradeEdits | undefined,
  text: string,
  field: GradeField,
  question = '',
  sent: GradeEdits = {},
): GradeEdits {
  const key = keyOf(field, question)
  const { [key]: _, ...others } = edits ?? {}
  return text === savedText(row, key) && !(key in sent) ? others : { ...others, [key]: text }
}

/**
 * Builds the request for one participant, with complete grades for edited questions and always the personal
 * comment.
 */
export function toGradeBody(row: ExamParticipant, edits: GradeEdits): ExamGradeBody['participants'][number] {
  const { id, revision, comment, grades } = withEdits(row, edits)
  const edited = new Set(Object.keys(edits).map((key) => partsOf(key)[1]))
  edited.delete('')
  return {
    id,
    revision,
    comment,
    grades: Object.fromEntries([...edited].map((question) => [question, grades[question]!])),
  }
}

/** Returns the participant with the edits applied. */
export function withEdits(row: ExamParticipant, edits: GradeEdits): ExamParticipant {
  const next = { ...row, grades: { ...row.grades } }
  for (const key of Object.keys(edits)) {
    const [, question] = partsOf(key)
    if (question)
      next.grades[question] = {
        score: gradeText(row, edits, 'score', question),
        comment: gradeText(row, edits, 'comment', question),
      }
    else next.comment = edits[key]!
  }
  return next
}

/**
 * Merges the edits with the latest version of a participant. An edit is dropped if a colleague has changed
 * the same value differently; `isContested` is then `true`. `sent` contains values of a request without a
 * response, which may have been saved.
 */
export function rebaseEdits(
  before: ExamParticipant,
  latest: ExamParticipant,
  edits: GradeEdits = {},
  sent: GradeEdits = {},
) {
  const isSame = (a: string, b: string) => a === b || (!!a && !!b && Number(a) === Number(b))
  const open = Object.entries(edits).filter(([key, text]) => text !== savedText(latest, key))
  const kept = open.filter(([key]) =>
    [savedText(before, key), sent[key] ?? savedText(before, key)].some((text) =>
      isSame(text, savedText(latest, key)),
    ),
  )
  return { edits: Object.fromEntries(kept) as GradeEdits, isContested: kept.length < open.length }
}
