/*
 * Serves the grade-management routes: the subject catalogue, exams, and one entry per member
 * holding answers keyed by subject id. Handlers take the exam from the id in the path, change rows
 * in the shared in-memory tables, and pass them through the `shown…` functions before answering.
 * Several writes first pass the client's revision to `currentExam` or `chosen`, and successful
 * changes raise the row's revision. Many changes also append an event through `record`, which the
 * history route reads back. Import, publish and notification each have a preview mode that leaves
 * grades untouched until the body asks for the real action.
 */
import { createGradeScore } from '../../src/extensions/grade-management/grades'
import {
  GRADE_OFFICIAL_FIELD_LABELS,
  GRADE_SCORE_STATUS_LABELS,
  type GradeEntryChanges,
  type GradeImportPreview,
  type GradeImportRow,
  type GradeScore,
  type GradeSubject,
} from '../../src/extensions/grade-management/records'
import { scoreProblem } from '../../src/extensions/grade-management/scoreEntry'
import { toLabelOptions } from '../../src/utils/labelIn'
import { writeWorkbook, type WrittenCell } from '../../src/utils/workbook/write'
import { fail } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { Table } from '../core/store'
import { canAccess } from '../tables/centers'
import {
  actorOf,
  chosenRows,
  extensionSettings,
  listCandidates,
  noticePreview,
  pdf,
} from '../tables/extensions'
import {
  entriesOfExam,
  examFilters,
  gradeEntries,
  gradeEvents,
  gradeExams,
  gradeSubjects,
  newGradeEntry,
  publicResult,
  publishGrade,
  shownGradeEntry,
  shownGradeExam,
  type GradeEntryRow,
} from '../tables/grades'

const TOOL = 'grade-management'
const STALE = '다른 곳에서 성적이나 시험 정보가 변경되었습니다.'

/**
 * Subject ids become strings here because exams hold them as strings and use them as keys into an
 * entry's answers.
 */
const settings = (call: Call) => ({
  ...extensionSettings(call),
  permissions: { write: canAccess(call, TOOL, 'write'), publish: canAccess(call, TOOL, 'publish') },
  subjects: call.rows(gradeSubjects).rows.map((row) => ({ ...row, id: String(row.id) })),
  revision: 1,
})

const examOf = (call: Call) => call.rows(gradeExams).get(call.id)
const currentExam = (call: Call, revision: unknown) => call.rows(gradeExams).seen(call.id, revision, STALE)
const chosen = (call: Call) => chosenRows(call.rows(gradeEntries), call.body.entries, STALE)

/**
 * Takes the exam from the path, so call it only on routes whose `{id}` is an exam. `more` is
 * spread last, which lets its data replace the empty default.
 */
function record(call: Call, action: string, more: { member_name?: string; data?: object } = {}) {
  const actor = actorOf(call)
  const at = call.world.now.toISOString()
  call.rows(gradeEvents).add({ exam: Number(call.id), action, actor, at, data: {}, ...more })
}

/** Returns the subjects with their ids. Adds new names to the centre's catalogue. */
const inCatalogue = (call: Call, subjects: GradeSubject[]) =>
  subjects.map((subject) => {
    // A subject that already has an id passes through unchanged. Otherwise an exact name match is
    // reused, archived subjects included, and only an unknown name adds a row.
    if (subject.id) return subject
    const known = call.rows(gradeSubjects).rows.find(({ name }) => name === subject.name)
    const { id } = known ?? call.rows(gradeSubjects).add({ name: subject.name, archived: false })
    return { ...subject, id: String(id) }
  })

/**
 * Skips members who already have an entry, so their grades stay as they are. With member 3
 * enrolled, passing 3, 5 and 8 adds two entries and returns `{ added: 2, skipped: 1 }`.
 */
function addMembers(call: Call, exam: ReturnType<typeof examOf>, people: number[]) {
  const known = new Set(entriesOfExam(call, exam.id).map(({ member_id }) => member_id))
  const added = people.filter((id) => !known.has(id))
  for (const id of added) call.rows(gradeEntries).add(newGradeEntry(exam, id))
  return { added: added.length, skipped: people.length - added.length }
}

function saveEntries(call: Call) {
  const { exam_revision, action, reason = '' } = call.body
  currentExam(call, exam_revision)
  const rows = chosen(call)
  // Removal, or touching at least one published entry, needs a reason for the whole request. This
  // is checked before the loop, so a refusal here changes nothing.
  const isMissingReason = !reason && (action === 'remove' || rows.some(({ published }) => published))
  if (isMissingReason) fail(400, '사유를 입력해 주세요.')
  const show = shownGradeEntry(call)
  for (const [at, row] of rows.entries()) {
    const { member_name } = show(row)
    if (action === 'remove') {
      call.rows(gradeEntries).remove(row.id)
      continue
    }
    // Pairs each row with the request item at the same position, so `chosen` has to return rows in
    // the order of `call.body.entries`. Taking `id`, `revision` and `answers` out keeps them from
    // being assigned as plain fields below.
    const { id, revision, answers = {}, ...own }: GradeEntryChanges = call.body.entries[at]
    refuseWrongScores(call, member_name, answers)
    // Holds a reference to the old answers object, not a copy. It stays correct for the history
    // only because `saveAnswers` puts a new object on the row.
    const before = { answers: row.answers, comment: row.comment, state: row.state }
    saveAnswers(row, answers)
    // Runs after `saveAnswers` so that `stateOf` sees the merged answers. A state sent by the
    // client takes precedence over the derived one.
    Object.assign(row, own, { revision: revision + 1, state: own.state ?? stateOf(row) })
    const after = { answers: row.answers, comment: row.comment, state: row.state }
    record(call, 'entry_saved', { member_name, data: { reason, before, after } })
  }
}
/**
 * Stops at the first problem and names the member and subject in the message. It walks the exam's
 * subjects, so a subject absent from the request reaches `scoreProblem` as undefined.
 */
function refuseWrongScores(call: Call, name: string, answers: Record<string, Partial<GradeScore>>) {
  for (const subject of examOf(call).subjects) {
    const text = scoreProblem(subject, answers[subject.id])
    if (text) fail(400, `${name} ${subject.name}: ${text}`)
  }
}
/**
 * Merges field by field: a change holding only a score keeps the stored grade, and a subject
 * without an answer starts from `createGradeScore()`. Both levels are copied, which leaves earlier
 * snapshots intact.
 */
function saveAnswers(row: GradeEntryRow, answers: Record<string, Partial<GradeScore>>) {
  row.answers = { ...row.answers }
  for (const [subject, changed] of Object.entries(answers))
    row.answers[subject] = { ...(row.answers[subject] ?? createGradeScore()), ...changed }
}
/**
 * Never yields 'confirmed'; that state has to come from the client. A comment alone is enough for
 * 'draft', even when every answer is still missing.
 */
const stateOf = ({ answers, comment }: GradeEntryRow) =>
  comment || Object.values(answers).some(({ status }) => status !== 'missing') ? 'draft' : 'empty'

function act(call: Call) {
  const { action, revision, reason, title, date, copy_members } = call.body
  const exam = currentExam(call, revision)
  if (action === 'delete') {
    call.rows(gradeExams).remove(exam.id)
    return { deleted: true }
  }
  if (action === 'copy') {
    // Dropping `id` keeps the source's id out of the new row, while `family_exam_id` links back to
    // it. Only member ids go to `addMembers`, so the source's scores are not handed on.
    const { id, ...values } = exam
    const copy = { ...values, title, date, state: 'open' as const, source_id: '', family_exam_id: String(id) }
    const made = call.rows(gradeExams).add(copy)
    const people = entriesOfExam(call, id).map(({ member_id }) => member_id)
    if (copy_members) addMembers(call, made, people)
    return shownGradeExam(call)(made)
  }
  const state = { close: 'closed', reopen: 'open', cancel: 'cancelled' } as const
  // One unconfirmed entry blocks closing. An exam without entries can close, because `some` is
  // false for an empty list.
  if (action === 'close' && entriesOfExam(call, exam.id).some((row) => row.state !== 'confirmed'))
    fail(400, '확정하지 않은 성적이 있습니다.')
  // Must be taken before `Object.assign`, which changes this same exam object; the event's `after`
  // reads the state once it has changed.
  const before = { state: exam.state }
  Object.assign(exam, { state: state[action as keyof typeof state], revision: exam.revision + 1 })
  record(call, `exam_${action}`, { data: { reason, before, after: { state: exam.state } } })
  return shownGradeExam(call)(exam)
}

/**
 * Carries the live entry and subject along with the preview row, so that applying an import needs
 * no second lookup. `importRows` strips both before answering.
 */
type Verdict = GradeImportPreview['rows'][number] & { entry?: GradeEntryRow; subject?: GradeSubject }
const OFFICIAL = Object.keys(GRADE_OFFICIAL_FIELD_LABELS)
/** Returns what each imported row would change. Empty cells keep the stored value. */
function previewImport(call: Call): Verdict[] {
  const exam = examOf(call)
  const show = shownGradeEntry(call)
  const entries = new Map(entriesOfExam(call, exam.id).map((row) => [show(row).member_number, row]))
  return (call.body.rows as GradeImportRow[]).map((given, at) => {
    const { member_number = '', subject_id, subject_name, score } = given
    const entry = entries.get(member_number)
    const subject = exam.subjects.find(({ id, name }) => id === subject_id || name === subject_name)
    const found = {
      row: at + 1,
      source: { member_number, subject_name },
      member_name: entry && show(entry).member_name,
      subject_name: subject?.name,
    }
    // Rejected rows stay in the result with whatever names were resolved, so the preview can show
    // each row beside its error.
    const refuse = (error: string) => ({ ...found, valid: false, error })
    if (!entry) return refuse('시험에 등록되지 않은 회원번호입니다.')
    if (!subject) return refuse('시험에 없는 과목입니다.')
    const problem = scoreProblem(subject, { score })
    if (problem) return refuse(problem)
    const before = entry.answers[subject.id] ?? createGradeScore()
    const after = importedScore(given, before, subject)
    // Comparing JSON text depends on key order. Spreading `before` first in `importedScore` keeps
    // existing keys in place, so equal values give equal text.
    if (JSON.stringify(before) === JSON.stringify(after)) return refuse('변경할 내용이 없습니다.')
    if (entry.published && !call.body.reason) return refuse('공개한 성적입니다. 정정 사유를 입력해 주세요.')
    const action = before.status === 'missing' ? '입력' : '변경'
    return { ...found, valid: true, before, after, action, entry, subject }
  })
}
/**
 * Blank cells are left out of `typed`, so the stored values show through. A status other than
 * 'scored' instead starts from `createGradeScore()`, carrying over only the reason given in the
 * row.
 */
function importedScore(given: GradeImportRow, before: GradeScore, { bands }: GradeSubject): GradeScore {
  const typed = Object.fromEntries(
    ['score', 'grade', 'reason', ...OFFICIAL].flatMap((name) => (given[name] ? [[name, given[name]]] : [])),
  )
  // The first band whose minimum is reached wins, so bands must run from highest to lowest. With
  // minimums 90 and 80, a score of 85 fails the first and takes the second band's grade, which
  // also overrides a typed grade. A blank score becomes NaN and matches no band.
  const earned = bands.find(({ min }) => Number(typed.score) >= Number(min))?.grade
  const status = toLabelOptions(GRADE_SCORE_STATUS_LABELS).find(({ label }) => label === given.status)?.value
  if (status && status !== 'scored') return { ...createGradeScore(), status, reason: given.reason ?? '' }
  return { ...before, ...typed, ...(earned && { grade: earned }), status: 'scored' }
}
function importRows(call: Call) {
  const verdicts = previewImport(call)
  if (!call.body.apply)
    return {
      token: `import-${examOf(call).revision}`,
      valid_count: verdicts.filter(({ valid }) => valid).length,
      rows: verdicts.map(({ entry, subject, ...verdict }) => verdict),
    } satisfies GradeImportPreview
  // Verdicts are worked out again from current data on apply, so a row that is no longer valid is
  // dropped even if selected. `selected_rows` holds the 1-based numbers from the preview.
  const applied = verdicts.filter(({ row, valid }) => valid && call.body.selected_rows.includes(row))
  const people = new Set<number>()
  for (const { entry, subject, after } of applied) {
    if (!entry || !subject || !after) continue
    // Spreads the entry's current answers, so several subjects imported for one member build on
    // each other.
    entry.answers = { ...entry.answers, [subject.id]: after }
    people.add(entry.id)
  }
  for (const id of people) {
    const row = call.rows(gradeEntries).get(id)
    // Runs once per entry, however many subjects changed: two subjects for one member raise the
    // revision by 1 and return `members: 1, count: 2`. A confirmed entry drops back to 'draft' and
    // must be confirmed again before the exam can close.
    Object.assign(row, { state: 'draft', revision: row.revision + 1 })
  }
  record(call, 'imported')
  return { members: people.size, count: applied.length }
}

function exportExam(call: Call) {
  const { format, template } = call.body
  const exam = examOf(call)
  // A template lists every entry of the exam with blank score cells, ready to be filled in;
  // otherwise only the chosen entries are exported, with their scores.
  const rows = (template ? entriesOfExam(call, exam.id) : chosen(call)).map(shownGradeEntry(call))
  if (format === 'pdf') return pdf(`Grades ${exam.id}: ${rows.length}`)
  const headings = ['회원번호', '이름', ...exam.subjects.map(({ name }) => name)]
  const lines = rows.map((row) => [
    row.member_number,
    row.member_name,
    ...exam.subjects.map(({ id }) => (template ? '' : (row.answers[id]?.score ?? ''))),
  ])
  const table: WrittenCell[][] = [headings, ...lines]
  if (format === 'csv') {
    // The leading byte order mark lets Excel recognise the text as UTF-8, without which Korean
    // names can appear garbled.
    const csv = `\uFEFF${table.map((line) => line.join(',')).join('\n')}`
    return new Response(csv, { headers: { 'Content-Type': 'text/csv; charset=utf-8' } })
  }
  return new Response(writeWorkbook({ name: '성적', rows: table }), {
    headers: { 'Content-Type': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet' },
  })
}

export default ((on) => {
  const root = '/grade-management/'
  on(`GET ${root}settings/`, settings)
  on(`PATCH ${root}subjects/{id}/`, (call) => {
    call.rows(gradeSubjects).change(call.id, call.body)
    return settings(call)
  })
  on(`GET ${root}members/`, listCandidates)

  on(`GET ${root}exams/`, (call) =>
    new Table(call.rows(gradeExams).rows).page(call.query, {
      search: ['title'],
      view: shownGradeExam(call),
      filters: {
        ...examFilters,
        state: true,
        owner_id: true,
        lesson_context: (row: { lesson_ids: number[] }, value: string) =>
          row.lesson_ids.includes(Number(value)),
      },
    }),
  )
  on(`POST ${root}exams/`, (call) => {
    const { member_ids, ...values } = call.body
    // Create the sample entries before the new exam is added.
    void call.rows(gradeEntries)
    // Resolved before the exam is stored, so that its subjects already carry the ids that answers
    // are keyed by.
    const subjects = inCatalogue(call, values.subjects)
    const made = call.rows(gradeExams).add({ ...values, subjects, state: 'open', source_id: '' })
    addMembers(call, made, member_ids)
    return { id: made.id }
  })
  const one = `${root}exams/{id}/`
  on(`GET ${one}`, (call) => shownGradeExam(call)(examOf(call)))
  on(`PATCH ${one}`, (call) => {
    const { reason, ...values } = call.body
    // Copies the two values before `change` runs, so the event keeps the old title and date.
    const before = { title: examOf(call).title, date: examOf(call).date }
    const row = call
      .rows(gradeExams)
      .change(call.id, { ...values, subjects: inCatalogue(call, values.subjects) })
    record(call, 'exam_updated', { data: { reason, before, after: { title: row.title, date: row.date } } })
    return shownGradeExam(call)(row)
  })
  on(`POST ${one}action/`, act)
  on(`GET ${one}history/`, (call) => {
    // Events store the exam as a number while the path id is text, hence the conversion.
    // `toReversed` then lists the last stored event first without reordering the table.
    const rows = call.rows(gradeEvents).rows.filter(({ exam }) => String(exam) === call.id)
    return new Table(rows.toReversed()).page(call.query)
  })

  on(`GET ${one}entries/`, (call) => {
    const rows = entriesOfExam(call, call.id).map(shownGradeEntry(call))
    return new Table(rows as never[]).page(call.query, {
      search: ['member_name', 'member_number'],
      filters: {
        state: true,
        member: (row: { member_id: number }, id: string) => String(row.member_id) === id,
        // Only the value 'true' narrows the list, to entries with at least one missing answer;
        // other values let every row pass.
        missing: (row: { answers: Record<string, GradeScore> }, value: string) =>
          value !== 'true' || Object.values(row.answers).some(({ status }) => status === 'missing'),
      },
    })
  })
  on(`PATCH ${one}entries/`, saveEntries)
  on(`POST ${one}entries/`, (call) => {
    const exam = currentExam(call, call.body.exam_revision)
    const count = addMembers(call, exam, call.body.member_ids)
    record(call, 'members_added')
    return count
  })

  on(`POST ${one}publish/`, (call) => {
    const { exam_revision, options, confirm, unpublish } = call.body
    currentExam(call, exam_revision)
    const rows = chosen(call)
    // Without `confirm`, this returns what would be published under the given options and changes
    // no row, even when `unpublish` is set.
    if (!confirm)
      return { results: rows.map((row) => publicResult(shownGradeEntry(call)(row).result, options)) }
    for (const row of rows)
      if (unpublish) Object.assign(row, { published: null, published_at: null })
      else publishGrade(call, row, options)
    record(call, unpublish ? 'unpublished' : 'published')
    return { count: rows.length }
  })
  on(`POST ${one}notifications/`, (call) => {
    const people = chosen(call)
      .map(shownGradeEntry(call))
      .map(({ member_id, member_name: name }) => ({ member_id, name }))
    const { title } = examOf(call)
    // Built for both modes, so the count returned after sending comes from the same receivers the
    // preview lists. Only a send adds an event to the history.
    const preview = noticePreview(call, people, `${title} 성적이 공개되었습니다.\n앱에서 확인해 주세요.`)
    if (!call.body.send) return preview
    record(call, 'notified')
    return { count: preview.receivers.length }
  })
  on(`POST ${one}import/`, importRows)
  on(`POST ${one}export/`, exportExam)
}) satisfies Subsystem
