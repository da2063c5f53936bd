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

/** Returns the fields that were edited since the entry was loaded, including single fields of a score. */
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

/** Merges the local edits into the server's latest entry, field by field. */
export function mergeGradeEntry(base: GradeEntry, mine: GradeEntry, latest: GradeEntry): GradeEntry {
  return withChanges(latest, diffGradeEntry(base, mine))
}

/** Returns the entry with the changes applied. Its revision stays: only the server sets a new one. */
export function withChanges(entry: GradeEntry, { id, revision, answers = {}, ...own }: GradeEntryChanges) {
  const merged = { ...copyOf(entry), ...own }
  for (const [subject, changed] of Object.entries(answers))
    merged.answers[subject] = { ...(merged.answers[subject] ?? createGradeScore()), ...changed }
  return merged
}

/**
 * Whether both people changed the same field to different values. Such edits must not be merged before the user has seen them.
 */
export function contradicts(base: GradeEntry, mine: GradeEntry, latest: GradeEntry) {
  const isContested = <Part extends object>(fields: (keyof Part)[], ...parts: Partial<Part>[]) =>
    fields.some((field) => new Set(parts.map((part) => meaningOf(part[field]))).size === parts.length)
  return (
    isContested([...OWN_FIELDS], base, mine, latest) ||
    Object.entries(mine.answers).some(([subject, score]) => {
      const others = [base, latest].map(({ answers }) => answers[subject] ?? createGradeScore())
      return isContested(Object.keys(score) as (keyof GradeScore)[], score, ...others)
    })
  )
}

/** Makes values comparable: the server returns "88" as "88.00" and trims texts. */
function meaningOf(value: unknown) {
  const text = String(value ?? '').trim()
  return text && Number.isFinite(Number(text)) ? Number(text) : text
}
