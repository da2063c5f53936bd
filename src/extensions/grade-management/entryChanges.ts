import { copyOf } from '@/utils/copyOf'
import { editedFields } from '@/utils/edits'
import { createGradeScore } from './grades'
import type { GradeEntry, GradeEntryChanges, GradeScore } from './records'

const OWN_FIELDS = ['comment', 'internal_note', 'evaluator_id'] as const
const ownFields = (entry: GradeEntry) =>
  Object.fromEntries(OWN_FIELDS.map((field) => [field, entry[field]])) as Pick<
    GradeEntry,
    (typeof OWN_FIELDS)[number]
  >
const pick = <State extends object>(state: State, fields: (keyof State)[]) =>
  Object.fromEntries(fields.map((field) => [field, state[field]])) as Partial<State>

/** What was edited since the entry came from the server, down to single fields of a score. */
export function diffGradeEntry(base: GradeEntry, entry: GradeEntry): GradeEntryChanges {
  const own = ownFields(entry)
  const answers = Object.entries(entry.answers).flatMap(([subject, score]) => {
    if (score === base.answers[subject]) return []
    const fields = editedFields(score, base.answers[subject] ?? ({} as GradeScore))
    return fields.length ? [[subject, pick(score, fields)] as const] : []
  })
  return {
    id: entry.id,
    revision: base.revision,
    ...pick(own, editedFields(own, ownFields(base))),
    ...(answers.length && { answers: Object.fromEntries(answers) }),
  }
}

export function hasGradeEntryChanges(base: GradeEntry, entry: GradeEntry) {
  const { id, revision, ...changes } = diffGradeEntry(base, entry)
  return Object.keys(changes).length > 0
}

/** The server's latest copy with what was edited here laid over it, field by field. */
export function mergeGradeEntry(base: GradeEntry, mine: GradeEntry, latest: GradeEntry): GradeEntry {
  const { id, revision, answers = {}, ...own } = diffGradeEntry(base, mine)
  const merged = { ...copyOf(latest), ...own }
  for (const [subject, changed] of Object.entries(answers))
    merged.answers[subject] = { ...(merged.answers[subject] ?? createGradeScore()), ...changed }
  return merged
}

/** Whether both changed the same thing in different ways: then nobody's is laid over the other's before it was seen. */
export function contradicts(base: GradeEntry, mine: GradeEntry, latest: GradeEntry) {
  const [here, there] = [diffGradeEntry(base, mine), diffGradeEntry(base, latest)]
  const differs = <Part extends object>(
    a: Part,
    b: Partial<Part> = {},
    fields = Object.keys(a) as (keyof Part)[],
  ) => fields.some((field) => field in a && field in b && a[field] !== b[field])
  return (
    differs(here, there, [...OWN_FIELDS]) ||
    Object.entries(here.answers ?? {}).some(([subject, score]) => differs(score, there.answers?.[subject]))
  )
}
