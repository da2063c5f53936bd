/*
 * Manages evaluation sheets from template to published result. An evaluation holds a snapshot of
 * its form and has one entry per recipient; staff fill in the entries, and saving them decides
 * whether the evaluation counts as completed. Finished entries can then be published, announced
 * and exported. Staff routes show live entries through `shownEntry`, while the results routes read
 * the `published` copy and limit it to the caller's own members. Most changes to an evaluation are
 * also logged by `record`.
 */
import type { EvaluationComparison, EvaluationEntryRow } from '../../src/extensions/evaluation-sheets/records'
import { createEvaluationSchema } from '../../src/extensions/evaluation-sheets/score'
import { fail, found } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { Table } from '../core/store'
import { canAccess, isBound } from '../tables/centers'
import {
  entries,
  entriesOf,
  evaluations,
  evaluationSettings,
  events,
  EXAMPLES,
  publish,
  shownEntry,
  shownEvaluation,
  templates,
  type EntryRow,
} from '../tables/evaluations'
import {
  actorOf,
  chosenRows,
  extensionSettings,
  listCandidates,
  noticePreview,
  ownChildren,
  ownMembers,
  pdf,
} from '../tables/extensions'

const TOOL = 'evaluation-sheets'
const STALE = '다른 곳에서 변경되었습니다. 최신 내용을 확인해 주세요.'

/**
 * Later spreads win, so fields of the stored settings row replace fields of the same name above.
 * Row 1 is the single settings row, which the PATCH route below also changes.
 */
const settings = (call: Call) => ({
  ...extensionSettings(call),
  permissions: {
    write: canAccess(call, TOOL, 'write'),
    publish: canAccess(call, TOOL, 'publish'),
    templates: canAccess(call, TOOL, 'write'),
    view_all: !isBound(call, TOOL),
  },
  examples: EXAMPLES,
  ...call.rows(evaluationSettings).get(1),
})

/** Returns a page of any rows. */
function page<Row extends { id: number }>(call: Call, rows: Row[], rules = {}) {
  return new Table(rows).page(call.query, rules)
}

/**
 * Takes the evaluation from the `{id}` of the path, so it can be used just in routes where that id
 * is an evaluation.
 */
function record(call: Call, action: string, more: { name?: string; reason?: string } = {}) {
  const actor_name = actorOf(call)
  call.rows(events).add({
    evaluation: Number(call.id),
    created_at: call.world.now.toISOString(),
    action,
    actor_name,
    ...more,
  })
}

const chosen = (call: Call) =>
  chosenRows(call.rows(entries), call.body.entries, '선택한 뒤 변경된 평가가 있습니다.')

/**
 * A missing evaluator or an id of 0 becomes null, meaning that nobody is assigned yet.
 */
const newEntry = (evaluation: number, { member_id, evaluator_id }: Record<string, number>) => ({
  evaluation,
  member_id: member_id!,
  evaluator_id: evaluator_id || null,
  state: 'waiting' as const,
  updated_at: null,
  published_at: null,
  answers: {},
  summary: '',
  praise: '',
  next_goal: '',
  internal_note: '',
  reason: '',
})

function create(call: Call) {
  // The fields named here steer the creation and must not end up on the evaluation, which gets
  // just `values`.
  const { recipients, copy_from, template_id, template_revision, schema, example_id, ...values } = call.body
  const source = copy_from && call.rows(evaluations).get(copy_from)
  const template = template_id && call.rows(templates).get(template_id)
  // The client sends the revision it saw. If it chose revision 2 and the template is now at 3, the
  // form would differ from what was shown.
  if (template && template.revision !== template_revision)
    fail(409, '양식이 변경되었습니다. 다시 선택해 주세요.')
  const example = EXAMPLES.find(({ id }) => id === example_id)
  // The first source present wins: a copied evaluation, a template, a schema in the request, an
  // example, then an empty default. The form is stored with the evaluation, which keeps its own
  // reference to it.
  const snapshot =
    source?.snapshot ?? template?.schema ?? schema ?? example?.schema ?? createEvaluationSchema()
  // Create the sample entries first: they are made for all evaluations that exist when they are first read.
  const list = call.rows(entries)
  // A copy keeps the template id of its source, because `compare` recognises evaluations of the
  // same form by that id.
  const made = call.rows(evaluations).add({
    ...values,
    snapshot,
    template_id: source?.template_id ?? template_id,
    template_name: snapshot.name,
    state: 'draft',
  })
  for (const recipient of recipients) list.add(newEntry(made.id, recipient))
  return shownEvaluation(call)(made)
}

function update(call: Call) {
  const { cancel, reason, ...values } = call.body
  // Cancelling keeps just the revision from the request. A new title sent along with `cancel` is
  // dropped.
  const row = call
    .rows(evaluations)
    .change(call.id, cancel ? { revision: values.revision, state: 'cancelled' } : values)
  record(call, cancel ? 'cancelled' : 'updated', { reason })
  return shownEvaluation(call)(row)
}

/** Returns an entry without its content, for lists. */
const listed = ({
  answers,
  result,
  published,
  ...row
}: EvaluationEntryRow & Partial<EntryRow> & { result?: unknown }) => row

function listEntries(call: Call) {
  // Entries are expanded before paging, because the search and the `editable` filter need
  // `member_name` and `can_edit`, which `shownEntry` supplies.
  const rows = entriesOf(call, call.id).map(shownEntry(call))
  const answer = page(call, rows, {
    search: ['member_name'],
    filters: {
      state: true,
      member: (row: EntryRow, id: string) => String(row.member_id) === id,
      editable: (row: { can_edit: boolean }) => row.can_edit,
    },
  })
  // Content is removed after paging, so the filters still work on full entries.
  return { ...answer, results: (answer.results as never[]).map(listed) }
}

function save(call: Call) {
  // `request_id` is taken out so that it isn't saved on the entry.
  const { revision, request_id, ...values } = call.body
  const row = call.rows(entries).seen(call.param('entry'), revision, STALE)
  // Tests whether the field is present, not its value, so removing the evaluator with null also
  // needs a reason once work has begun.
  if ('evaluator_id' in values && row.state !== 'waiting' && !values.reason)
    fail(400, '담당자를 바꾸는 이유를 입력해 주세요.')
  // The row is changed in place, so the revision has to be raised by hand. Otherwise a second
  // client holding the old revision could overwrite this change.
  Object.assign(row, values, { revision: row.revision + 1, updated_at: call.world.now.toISOString() })
  // Must follow the assignment, since the entry just saved counts too. With two of three entries
  // completed, completing the third makes the evaluation completed; setting one back to draft
  // reopens it.
  const open = entriesOf(call, call.id).some(({ state }) => ['waiting', 'draft'].includes(state))
  call.rows(evaluations).get(call.id).state = open ? 'draft' : 'completed'
  const shown = shownEntry(call)(row)
  // A save that includes `evaluator_id` is logged as an assignment, even if it changes answers as
  // well.
  record(call, 'evaluator_id' in values ? 'assigned' : 'entry_saved', {
    name: shown.member_name,
    reason: values.reason,
  })
  return shown
}

function compare(call: Call): EvaluationComparison {
  const show = shownEntry(call)
  const entry = call.rows(entries).get(call.param('entry'))
  const { template_id, date } = call.rows(evaluations).get(call.id)
  // Candidates for comparison are completed entries of the same member from evaluations with the
  // same template.
  const earlier = call
    .rows(entries)
    .rows.filter((row) => {
      const other = call.rows(evaluations).get(row.evaluation)
      const isSame = row.member_id === entry.member_id && other.template_id === template_id
      // The date must be strictly earlier, which also keeps the entry from being compared with
      // itself.
      return isSame && row.state === 'completed' && other.date < date
    })
    .map((row) => show(row).result)
  const wanted = call.query.get('previous')
  // An unknown or missing `previous` falls back to the first candidate in table order. Without
  // candidates it is null, and each row then counts as new.
  const previous = earlier.find(({ id }) => String(id) === wanted) ?? earlier[0] ?? null
  const current = show(entry).result
  // Rows follow the current form. An item that exists only in the previous form gets no row.
  const rows = current.snapshot.items.map((item): EvaluationComparison['rows'][number] => {
    const old = previous?.snapshot.items.find(({ id }) => id === item.id) ?? null
    const [now, before] = [current.answers[item.id], previous?.answers[item.id]]
    // A difference needs a score on both sides; otherwise `delta` is null. Values are converted
    // first, so '4' after '3' gives 1.
    const isScored = item.type === 'score' && now?.value && before?.value
    return {
      item,
      previous_item: old,
      status: old ? 'same' : 'new',
      current: now ?? null,
      previous: before ?? null,
      delta: isScored ? Number(now.value) - Number(before.value) : null,
    }
  })
  // Compared with null and not by truthiness, so a total of 0 counts: 0 after 12 gives -12. If
  // either total is missing, there is no difference.
  const totals = [current.calculation.total, previous?.calculation.total]
  return {
    current,
    previous,
    history: earlier.map(({ id, date: day, title }) => ({ id, date: day, title })),
    rows,
    total_delta: totals.every((total) => total != null) ? totals[0]! - totals[1]! : null,
  }
}

/**
 * Results the caller may see: published, about one of their own members, and not from a cancelled
 * evaluation. The list and the single result both use it, so cancelling an evaluation hides its
 * results in both places.
 */
const published = (call: Call) => {
  const own = ownMembers(call)
  return call
    .rows(entries)
    .rows.filter(
      (entry) =>
        entry.published &&
        own.has(entry.member_id) &&
        call.rows(evaluations).get(entry.evaluation).state !== 'cancelled',
    )
}

export default ((on) => {
  const root = '/evaluation-sheets/'
  on(`GET ${root}settings/`, settings)
  on(`PATCH ${root}settings/`, (call) => {
    // 30 snippets pass, 31 are refused before anything is saved.
    if (call.body.snippets.length > 30) fail(400, '문구는 30개까지 등록할 수 있습니다.')
    call
      .rows(evaluationSettings)
      .change(1, { expected_revision: call.body.revision, snippets: call.body.snippets })
    return settings(call)
  })
  // Archived templates are left out unless the query asks for them with exactly 'true'.
  on(`GET ${root}templates/`, (call) =>
    call.rows(templates).rows.filter(({ archived }) => !archived || call.query.get('archived') === 'true'),
  )
  // The server's time comes last and replaces any `updated_at` in the body.
  const saved = (call: Call) => ({ ...call.body, updated_at: call.world.now.toISOString() })
  on(`POST ${root}templates/`, (call) => call.rows(templates).add({ archived: false, ...saved(call) }))
  on(`PATCH ${root}templates/{id}/`, (call) => call.rows(templates).change(call.id, saved(call)))
  on(`GET ${root}members/`, listCandidates)

  on(`GET ${root}evaluations/`, (call) =>
    page(call, call.rows(evaluations).rows.map(shownEvaluation(call)), {
      search: ['title'],
      filters: {
        state: true,
        template_id: true,
        // An evaluation matches if at least one of its entries has this evaluator; the member
        // filter works the same way.
        evaluator: (row: { id: number }, value: string) =>
          entriesOf(call, row.id).some(({ evaluator_id }) => String(evaluator_id) === value),
        member: (row: { id: number }, value: string) =>
          entriesOf(call, row.id).some(({ member_id }) => String(member_id) === value),
        lesson_context: (row: { lesson_ids: number[] }, value: string) =>
          row.lesson_ids.includes(Number(value)),
        // Dates are compared as text, which needs the year-month-day form with leading zeros. Both
        // ends of the range are included.
        date_from: (row: { date: string }, value: string) => row.date >= value,
        date_to: (row: { date: string }, value: string) => row.date <= value,
      },
    }),
  )
  on(`POST ${root}evaluations/`, create)
  const one = `${root}evaluations/{id}/`
  on(`GET ${one}`, (call) => shownEvaluation(call)(call.rows(evaluations).get(call.id)))
  on(`PATCH ${one}`, update)
  on(`GET ${one}entries/`, listEntries)
  on(`POST ${one}entries/`, (call) => {
    // Passes just the client's revision, and does so before any entry is added.
    call.rows(evaluations).change(call.id, { revision: call.body.revision })
    // Members who already have an entry keep it. If 4 and 7 are known and the request names 7 and
    // 9, just 9 is added.
    const known = new Set(entriesOf(call, call.id).map(({ member_id }) => member_id))
    for (const recipient of call.body.recipients)
      if (!known.has(recipient.member_id)) call.rows(entries).add(newEntry(Number(call.id), recipient))
    record(call, 'members_added')
  })
  on(`GET ${one}entries/{entry}/`, (call) => shownEntry(call)(call.rows(entries).get(call.param('entry'))))
  on(`PATCH ${one}entries/{entry}/`, save)
  on(`GET ${one}entries/{entry}/comparison/`, compare)
  on(`POST ${one}publish/`, (call) => {
    const rows = chosen(call)
    // The whole selection is checked before the first entry is published, so one unfinished entry
    // stops them all and none is published halfway.
    const open = rows.filter(({ state }) => state !== 'completed').map(shownEntry(call))
    const names = open.map(({ member_name }) => member_name).join(', ')
    if (names) fail(400, `작성을 마치지 않은 평가가 있습니다: ${names}`)
    for (const row of rows) publish(call, row, call.body.visibility)
    record(call, 'published')
    return { count: rows.length }
  })
  on(`POST ${one}notifications/`, (call) => {
    const people = chosen(call)
      .map(shownEntry(call))
      .map(({ member_id, member_name: name }) => ({ member_id, name }))
    const { title } = call.rows(evaluations).get(call.id)
    const preview = noticePreview(call, people, `${title} 결과가 공개되었습니다.\n앱에서 확인해 주세요.`)
    // Without `send` this is a dry run: the client gets the preview and nothing is logged.
    if (!call.body.send) return preview
    record(call, 'notified')
    return { message: `앱 알림함 ${preview.receivers.length}건에 결과를 안내했습니다.` }
  })
  // Filtering makes a new array, so reversing it leaves the stored order alone.
  on(`GET ${one}events/`, (call) =>
    page(
      call,
      // Newest events first.
      call
        .rows(events)
        .rows.filter(({ evaluation }) => String(evaluation) === call.id)
        .reverse(),
    ),
  )
  on(`POST ${one}export/`, (call) => {
    const rows = chosen(call).map(shownEntry(call))
    if (call.body.format === 'pdf') return pdf(`Evaluation ${call.id}: ${rows.length}`)
    // A missing total leaves the column empty, while a total of 0 is written as 0.
    const lines = rows.map(({ member_name, calculation }) => `${member_name},${calculation.total ?? ''}`)
    // The byte order mark at the start lets Excel recognise the file as UTF-8; without it, Korean
    // names can appear garbled.
    const csv = `\uFEFF회원,합계\n${lines.join('\n')}`
    return new Response(csv, { headers: { 'Content-Type': 'text/csv; charset=utf-8' } })
  })

  on(`GET ${root}results/`, (call) => {
    // Title, name and date come from the published copy, not from the live entry or evaluation.
    const rows = published(call).map(({ id, member_id, published: copy }) => {
      const { title, name, date } = copy!
      return { id, member_id, title, name, date }
    })
    const filters = { member: (row: { member_id: number }, value: string) => String(row.member_id) === value }
    return { ...page(call, rows, { filters }), members: ownChildren(call).slice(0, 30) }
  })
  on(`GET ${root}results/{entry}/`, (call) => {
    // Searches the same filtered list, so an unpublished result or another family's is handled
    // like an unknown id.
    const entry = found(published(call).find(({ id }) => String(id) === call.param('entry')))
    return call.query.get('download') === 'pdf' ? pdf(`Result ${entry.id}`) : entry.published
  })
}) satisfies Subsystem
