/*
 * Creates batches of member reports with one draft entry per chosen member, lets entries be edited
 * and published, and shows published reports to the accounts whose children they concern. The text
 * being edited and the published result are held separately: publishing stores the result of that
 * moment in `published`, and the results routes read only that field. Edits carry a revision
 * number, so a screen with old data can't overwrite newer work. Creating, saving, publishing,
 * cancelling and notifying each add an event, which the history route lists.
 */
import type { ReportKind } from '../../src/extensions/member-reports/records'
import { fail, found } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { Table } from '../core/store'
import { numberOf, uuidOf } from '../core/uuid'
import { canAccess } from '../tables/centers'
import { employeeOf } from '../tables/employees'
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
import {
  availableKinds,
  batches,
  createGatherer,
  entries,
  entriesOf,
  events,
  shownBatch,
  shownEntry,
  type EntryRow,
} from '../tables/memberReports'
import { members } from '../tables/members'

const TOOL = 'member-reports'
const STALE = '다른 화면에서 저장한 내용이 있습니다.'
/**
 * The table filter passes the wanted member as text, hence the conversion before comparing.
 */
const hasMember = (call: Call) => (row: { id: unknown }, member: string) =>
  entriesOf(call, row.id).some(({ member_id }) => String(member_id) === member)

function record(call: Call, batch: number, action: string, reason = '') {
  const actor = actorOf(call)
  call.rows(events).add({ batch, action, actor, reason, at: call.world.now.toISOString() })
}

const chosen = (call: Call) =>
  chosenRows(call.rows(entries), call.body.entries, '선택한 뒤 변경된 리포트가 있습니다.')

function create(call: Call) {
  const { title, start, end, sections, lesson_ids, member_ids } = call.body
  // Only a start later than the end is refused, so a period of one day passes.
  if (start > end) fail(400, { end: ['종료일은 시작일보다 빠를 수 없습니다.'] })
  // Read the entries before adding the new set: the first reading creates sample entries for every existing set.
  const list = call.rows(entries)
  const batch = call.rows(batches).add({ title, start, end, lesson_ids, state: 'active' })
  const gather = createGatherer((def) => call.rows(def))
  const available = availableKinds(call)
  // A requested section that isn't available is dropped from `included` without an error. The
  // gathered `sections` belong to this moment; a save with `refresh` gathers them again.
  for (const id of member_ids)
    list.add({
      batch: batch.id,
      member_id: Number(id),
      state: 'draft',
      summary: '',
      included: (sections as ReportKind[]).filter((kind) => available[kind]),
      evaluator_id: employeeOf(call)?.id ?? 900,
      published_at: null,
      published: null,
      collected_at: call.world.now.toISOString(),
      sections: gather(call.rows(members).get(id), batch),
    })
  record(call, batch.id, 'created')
  return shownBatch(call)(batch)
}

function save(call: Call) {
  const { revision, summary, included, evaluator_id, reason, refresh } = call.body
  const entry = call.rows(entries).seen(numberOf(call.id), revision, STALE)
  // Changing an entry that is already published needs a reason, and one made of spaces doesn't
  // count.
  if (entry.published && !reason.trim()) fail(400, { reason: ['정정 사유를 입력해 주세요.'] })
  // Raising the revision makes older screens stale: if two screens both loaded revision 3, the
  // first save stores 4 and the second, still sending 3, is refused.
  Object.assign(entry, { summary, included, evaluator_id, revision: revision + 1 })
  // A refresh puts the entry back to draft whatever state was sent, so it must be completed again
  // before `publish` accepts it.
  entry.state = refresh ? 'draft' : call.body.state
  if (refresh) {
    const gather = createGatherer((def) => call.rows(def))
    entry.sections = gather(call.rows(members).get(entry.member_id), call.rows(batches).get(entry.batch))
    entry.collected_at = call.world.now.toISOString()
  }
  record(call, entry.batch, refresh ? 'refreshed' : 'saved', reason)
  return shownEntry(call)(entry)
}

/**
 * Meant to be called twice: without `confirm` it returns the results and changes nothing, with
 * `confirm` it stores them. Both calls refuse entries that aren't completed and name their
 * members. Withdrawing skips that check, since an entry may have gone back to draft after it was
 * published.
 */
function publish(call: Call) {
  const rows = chosen(call)
  const show = shownEntry(call)
  const open = call.body.unpublish ? [] : rows.filter(({ state }) => state !== 'completed')
  const names = open.map((row) => show(row).member_name).join(', ')
  if (names) fail(400, `작성을 마치지 않은 리포트가 있습니다: ${names}`)
  if (!call.body.confirm) return { results: rows.map((row) => show(row).result) }
  const { unpublish } = call.body
  for (const row of rows) {
    row.published = unpublish ? null : show(row).result
    row.published_at = unpublish ? null : call.world.now.toISOString()
    // A later save raises `revision` above this number, while the published result stays as it was
    // until the next publishing.
    row.published_revision = row.revision
  }
  record(call, Number(call.id), unpublish ? 'unpublished' : 'published')
  return {}
}

/** Returns the published reports of the account's own children, newest first. */
function published(call: Call): EntryRow[] {
  // Cancelling a batch leaves the published copies in its entries, so the batch state has to be
  // checked here to hide them. Sorting can rely on `published_at` because `publish` sets and
  // clears it together with the copy.
  const own = ownMembers(call)
  return call
    .rows(entries)
    .rows.filter(
      ({ published: copy, member_id, batch }) =>
        copy && own.has(member_id) && call.rows(batches).get(batch).state === 'active',
    )
    .sort((a, b) => b.published_at!.localeCompare(a.published_at!))
}

export default ((on) => {
  const root = '/member-reports/'
  on(`GET ${root}settings/`, (call) => ({
    ...extensionSettings(call),
    permissions: { write: canAccess(call, TOOL, 'write'), publish: canAccess(call, TOOL, 'publish') },
    available: availableKinds(call),
  }))
  on(`GET ${root}members/`, listCandidates)

  on(`GET ${root}batches/`, (call) => {
    const { rows } = call.rows(batches)
    const lesson = call.query.get('lesson_context')
    // Without a lesson context no batch is left out.
    const inScope = rows.filter(({ lesson_ids }) => !lesson || lesson_ids.includes(Number(lesson)))
    const shown = inScope
      .map(shownBatch(call))
      .map((row) => ({ ...row, id: Number(row.id), period: row.start }))
    return new Table(shown).page(call.query, {
      search: ['title'],
      filters: { state: true, member: hasMember(call) },
    })
  })
  on(`POST ${root}batches/`, create)
  const batch = `${root}batches/{id}/`
  on(`GET ${batch}`, (call) => shownBatch(call)(call.rows(batches).get(call.id)))
  on(`POST ${batch}`, (call) => {
    const { revision, reason } = call.body
    if (!reason.trim()) fail(400, { reason: ['취소 사유를 입력해 주세요.'] })
    // The entries aren't touched; the changed state alone takes their reports out of `published`.
    const row = call.rows(batches).change(call.id, { revision, state: 'cancelled' })
    record(call, row.id, 'cancelled', reason)
  })
  on(`GET ${batch}entries/`, (call) => {
    const rows = entriesOf(call, call.id).map(shownEntry(call))
    // The list gets a number in place of the published copy: 0 without a copy, 1 if the entry
    // needs publishing again, 2 otherwise. The long fields are left out of the rows.
    const shown = rows.map(({ result, published: copy, sources, summary, included, ...row }) => ({
      ...row,
      published: copy ? (row.needs_publish ? 1 : 2) : 0,
    }))
    return new Table(shown as never[]).page(call.query, {
      search: ['member_name', 'member_number'],
      filters: {
        state: true,
        member: ({ member_id }: { member_id: number }, id: string) => String(member_id) === id,
      },
    })
  })
  // Events are added in order of time, so reversing puts the newest first. The filter has made a
  // new array, so the table itself keeps its order.
  on(`GET ${batch}history/`, (call) =>
    new Table(
      call
        .rows(events)
        .rows.filter((event) => String(event.batch) === call.id)
        .reverse(),
    ).page(call.query),
  )
  on(`POST ${batch}publish/`, publish)
  on(`POST ${batch}notifications/`, (call) => {
    const people = chosen(call)
      .map(shownEntry(call))
      .map(({ member_id, member_name: name }) => ({ member_id, name }))
    const { title } = call.rows(batches).get(call.id)
    const preview = noticePreview(call, people, `${title}가 공개되었습니다.\n앱에서 확인해 주세요.`)
    // Receivers are worked out either way. Without `send` the caller gets the preview and no event
    // is recorded.
    if (!call.body.send) return preview
    record(call, Number(call.id), 'notified')
    return { count: preview.receivers.length }
  })
  on(`POST ${batch}export/`, (call) => pdf(`Member reports: ${chosen(call).length}`))

  on(`GET ${root}entries/{id}/`, (call) => shownEntry(call)(call.rows(entries).get(numberOf(call.id))))
  on(`PATCH ${root}entries/{id}/`, save)

  on(`GET ${root}results/`, (call) => {
    const rows = published(call).map(({ id, member_id, published: copy }) => {
      const { title, name, start, end } = copy!
      // The id leaves as a UUID, which the detail route turns back with `numberOf`.
      return { id: uuidOf(id), member_id, title, name, start, end, period: start }
    })
    const filters = { member: (row: { member_id: number }, id: string) => String(row.member_id) === id }
    return {
      ...new Table(rows as never[]).page(call.query, { filters }),
      members: ownChildren(call).slice(0, 30),
    }
  })
  on(`GET ${root}results/{id}/`, (call) => {
    // Searching in `published` instead of the whole table means that a draft, a withdrawn report
    // or another family's report is answered like an unknown id.
    const entry = found(published(call).find(({ id }) => id === numberOf(call.id)))
    return call.query.get('download') === 'pdf' ? pdf(`Report ${entry.id}`) : entry.published
  })
}) satisfies Subsystem
