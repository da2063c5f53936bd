import type { ExamGradeBody } from './api'
import type { ExamGrade, ExamParticipant } from './records'

export type GradeField = keyof ExamGrade
/** What was typed for one participant and differs from what the server has. Without a question: the personal comment. */
export type GradeEdits = Record<string, string>

const keyOf = (field: GradeField, question: string) => `${field} ${question}`
const partsOf = (key: string) => key.split(' ') as [GradeField, string]

/** Always a text, though scores arrive as texts, numbers or nothing. */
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

/** What is typed back to what the server has is no edit any more, unless it was `sent` meanwhile, and nobody knows what became of it. */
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

/** One participant as the server is told: every edited grade whole, and the personal comment in any case. */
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

/** The participant as it stands on the server once the edits are saved. */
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
 * Lays what was typed over the latest state of a participant. Where a colleague has changed the very same in another way, the
 * edit is left out, and `isContested` tells of it. `sent` may have been saved: nobody had answered.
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
