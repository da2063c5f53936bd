import {
  ENTRY_ATTENDANCE_LABELS,
  ENTRY_REGISTRATION_LABELS,
  ENTRY_RESULT_LABELS,
  type EventDivision,
  type EventEntry,
  type EventFeeLine,
  type EventHistoryRecord,
  type EventPerson,
} from '../../src/extensions/event-participation/records'
import { splitAwards } from '../../src/extensions/event-participation/events'
import { writeWorkbook } from '../../src/utils/workbook/write'
import { fail, found } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { ownCopy, Table } from '../core/store'
import { canAccess } from '../tables/centers'
import {
  attachmentsOf,
  consentRequests,
  entriesOf,
  EVENT_TOOL,
  eventAttachments,
  eventEntries,
  eventHistory,
  eventPeople,
  events,
  eventTeams,
  listedEvent,
  membersOf,
  newEntry,
  shownEntry,
  shownEvent,
  type EntryRecord,
  type EventRecord,
} from '../tables/events'
import {
  actorOf,
  chosenRows,
  extensionSettings,
  listCandidates,
  noticePreview,
  ownMembers,
  pdf,
} from '../tables/extensions'
import { members } from '../tables/members'

const STALE = '다른 곳에서 내용이 변경되었습니다.'
const CLOSED = '마무리하거나 취소한 행사입니다. 다시 연 뒤 변경해 주세요.'

const eventOf = (call: Call) => call.rows(events).get(call.id)
const now = (call: Call) => call.world.now.toISOString()
const answerEvent = (call: Call) => shownEvent(call, eventOf(call))

function record(call: Call, action: string, data: EventHistoryRecord['data'] = {}, event = Number(call.id)) {
  const actor = actorOf(call)
  call.rows(eventHistory).add({ event, action, actor, at: now(call), data })
}

/** Returns the event for a change. Refuses one that has ended or has been changed elsewhere. */
function openEvent(call: Call, revision?: number) {
  const event = eventOf(call)
  if (event.state !== 'active') fail(409, CLOSED)
  if (revision !== undefined && Number(revision) !== event.revision) fail(409, STALE)
  return event
}
/** Raises the revision, because something on the event's page has changed. */
const touch = (row: { revision: number }) => row.revision++

const chosen = (call: Call) =>
  chosenRows(
    new Table(entriesOf(call, call.id)),
    call.body.entries,
    '선택한 뒤 변경된 참가 항목이 있습니다. 다시 선택해 주세요.',
  )

function checkPeriod({ start_date, end_date }: Pick<EventRecord, 'start_date' | 'end_date'>) {
  if (start_date && end_date && end_date < start_date)
    fail(400, { end_date: ['종료일은 시작일보다 빠를 수 없습니다.'] })
}

/** Adds an event. Creates the sample entries and history first: otherwise they would include the new event. */
function addEvent(call: Call, values: Omit<EventRecord, 'id' | 'revision'>) {
  void call.rows(eventEntries)
  void call.rows(eventHistory)
  return call.rows(events).add(values)
}

function createEvent(call: Call) {
  checkPeriod(call.body)
  const made = addEvent(call, { ...call.body, state: 'active' })
  record(call, 'event_created', { title: made.title }, made.id)
  return { id: made.id }
}

const ACTIONS = { complete: 'completed', cancel: 'cancelled', reopen: 'active' } as const
function changeEvent(call: Call) {
  const { action, reason, request_id, ...values } = call.body
  const event = call.rows(events).seen(call.id, values.revision, STALE)
  if (action === 'delete') {
    call.rows(events).remove(event.id)
    return { deleted: true }
  }
  if (!action) {
    checkPeriod(values)
    const before = ownCopy(event)
    const used = new Set(entriesOf(call, event.id).map(({ division_id }) => division_id))
    const kept = new Set((values.divisions as EventDivision[]).map(({ id }) => id))
    if ([...used].some((id) => !kept.has(id)))
      fail(400, { divisions: ['참가자가 있는 부문은 삭제할 수 없습니다.'] })
    record(call, 'event_updated', { before: { ...before }, after: { ...values } })
    return shownEvent(call, call.rows(events).change(call.id, values))
  }
  const state = ACTIONS[action as keyof typeof ACTIONS]
  record(call, `event_${action}`, { before: { state: event.state }, after: { state }, reason })
  event.state = state
  touch(event)
  return shownEvent(call, event)
}

function copyEvent(call: Call) {
  const { revision, title, start_date, end_date, include_people } = call.body
  const source = call.rows(events).seen(call.id, revision, STALE)
  const { id: _id, revision: _revision, ...values } = source
  const made = addEvent(call, { ...values, title, start_date, end_date, deadline: null, state: 'active' })
  if (include_people) {
    const known = new Map<number, number>()
    for (const { id, event, ...person } of call
      .rows(eventPeople)
      .rows.filter((one) => one.event === source.id))
      known.set(id, call.rows(eventPeople).add({ ...person, event: made.id }).id)
    for (const { name, people, representative } of call
      .rows(eventTeams)
      .rows.filter((one) => one.event === source.id))
      call.rows(eventTeams).add({
        event: made.id,
        name,
        people: people.map((id) => known.get(id)!),
        representative: known.get(Number(representative)) ?? null,
      })
  }
  record(call, 'event_copied', { title: source.title }, made.id)
  return shownEvent(call, made)
}

/** Adds people to an event. Members who already take part are returned instead of added again. */
function addPeople(call: Call) {
  const event = openEvent(call)
  const own = call.rows(eventPeople).rows.filter((row) => row.event === event.id)
  const people = (call.body.people as (Partial<EventPerson> & { name?: string })[]).map(
    ({ member_id, name, phone }) => {
      if (member_id) {
        const known = own.find((one) => one.member_id === Number(member_id))
        if (known) return known
        const { name: own_, tel, id } = call.rows(members).get(member_id)
        return call
          .rows(eventPeople)
          .add({ event: event.id, name: own_ ?? '', phone: String(tel ?? ''), member_id: id })
      }
      return call.rows(eventPeople).add({ event: event.id, name: name!, phone: phone ?? '', member_id: null })
    },
  )
  touch(event)
  record(call, 'people_added', { count: people.length })
  return { people: people.map(({ event: _event, ...person }) => person), event: answerEvent(call) }
}

function saveTeam(call: Call) {
  const event = openEvent(call)
  const { id, revision, name, people, representative = null } = call.body
  if (!people.length) fail(400, { people: ['팀 구성원을 선택해 주세요.'] })
  const rows = call.rows(eventTeams)
  if (id && call.rows(eventEntries).rows.some((row) => row.team_id === id && row.result_state !== 'empty')) {
    const before = rows.get(id).people
    if (people.length !== before.length || before.some((one) => !people.includes(one)))
      fail(400, '결과가 기록된 팀의 구성원은 바꿀 수 없습니다. 새 팀으로 등록해 주세요.')
  }
  const team = id
    ? rows.change(id, { revision, name, people, representative })
    : rows.add({ event: event.id, name, people, representative })
  touch(event)
  record(call, 'team_saved', { name })
  const shown = answerEvent(call)
  return { team: shown.teams.find((one) => one.id === team.id), event: shown }
}

function addEntries(call: Call) {
  const event = openEvent(call)
  const { skip_existing, items } = call.body
  const own = entriesOf(call, event.id)
  const isSame = (row: EntryRecord, item: any) =>
    row.division_id === item.division_id &&
    (item.team_id ? row.team_id === item.team_id : row.person_id === item.person_id)
  let skipped_count = 0
  for (const item of items) {
    const division = event.divisions.find(({ id }) => id === item.division_id)
    if (!division) return fail(400, { division_id: ['참가 부문을 선택해 주세요.'] })
    const isKnown = own.some((row) => isSame(row, item))
    if (isKnown && skip_existing) {
      skipped_count++
      continue
    }
    if (isKnown && !item.separate) fail(400, '이미 같은 부문에 등록된 참가자입니다.')
    const {
      id: _id,
      revision: _revision,
      ...row
    } = newEntry({
      event: event.id,
      person_id: item.person_id ?? null,
      team_id: item.team_id ?? null,
      division_id: division.id,
      due: event.options.fees ? Number(division.fee ?? 0) : 0,
    })
    call.rows(eventEntries).add({ ...row, content: item.content, updated_at: now(call) })
  }
  const added_count = items.length - skipped_count
  if (added_count) record(call, 'entry_created', { count: added_count })
  return { added_count, skipped_count }
}

/** Returns the entry for a change, if the client has its latest revision. */
function openEntry(call: Call) {
  openEvent(call)
  return call.rows(eventEntries).seen(call.param('entry'), call.body.revision, STALE)
}
const answerEntry = (call: Call, row: EntryRecord) => shownEntry(call)(row)
function changed(call: Call, row: EntryRecord) {
  touch(row)
  row.updated_at = now(call)
  return answerEntry(call, row)
}

function changeEntry(call: Call, row: EntryRecord, values: Record<string, any>, reason: string) {
  if (row.published && 'result_state' in values && !reason?.trim())
    fail(400, { correction_reason: ['정정 사유를 입력해 주세요.'] })
  const { fee_due, refund_due, ...fields } = values
  const before = ownCopy(Object.fromEntries(Object.keys(fields).map((key) => [key, (row as any)[key]])))
  Object.assign(row, fields)
  if (fee_due !== undefined) row.due = fee_due
  if (refund_due !== undefined) row.refund_due = refund_due
  const { name } = answerEntry(call, row)
  record(call, 'entry_updated', { before, after: fields, name, ...(reason && { reason }) })
}

function saveEntry(call: Call) {
  const row = openEntry(call)
  const { revision, request_id, correction_reason, ...values } = call.body
  changeEntry(call, row, values, correction_reason)
  return changed(call, row)
}

/** Records a payment or refund. Refunds are also possible after the event has ended. */
function saveFee(call: Call) {
  const row = call.rows(eventEntries).seen(call.param('entry'), call.body.revision, STALE)
  const { void_id, reason, kind, amount, date, note } = call.body
  const known = row.lines.find(({ id }) => id === void_id)
  if ((known?.kind ?? kind) !== 'refund') openEvent(call)
  if (known) {
    known.voided = true
  } else {
    if (!date) fail(400, { date: ['처리일을 입력해 주세요.'] })
    const line: EventFeeLine = {
      id: row.lines.length + 1,
      date,
      kind,
      amount: Number(amount),
      note,
      voided: false,
    }
    row.lines.push(line)
  }
  const answer = changed(call, row)
  const { received, refunded } = answer.fee!
  record(call, 'fee_recorded', { name: answer.name, fee: { received, refunded }, ...(reason && { reason }) })
  return answer
}

function saveDocument(call: Call) {
  const row = openEntry(call)
  const { person_id, form_request_id, checked, note } = call.body
  const document = { person_id, request_id: form_request_id, status: '', checked, note }
  row.documents = [...row.documents.filter((one) => one.person_id !== person_id), document]
  const answer = changed(call, row)
  const { name } = call.rows(eventPeople).get(person_id)
  record(call, 'document_linked', { name })
  return answer
}

async function addAttachment(call: Call) {
  const { name, url, file, entry_id } = call.body
  const entry = entry_id ? call.rows(eventEntries).get(entry_id) : null
  const owner = entry ?? eventOf(call)
  openEvent(call)
  if (Number(call.body.revision) !== owner.revision) fail(409, STALE)
  if (!file && !/^https?:\/\//.test(url ?? ''))
    fail(400, { url: ['http:// 또는 https://로 시작하는 링크나 파일을 등록해 주세요.'] })
  if (file && file.size > 10 * 1024 * 1024) fail(400, { file: ['10MB 이하의 파일을 선택해 주세요.'] })
  const row = call.rows(eventAttachments).add({
    event: Number(call.id),
    entry: entry?.id ?? null,
    name: name || file?.name || url,
    ...(!file && { url }),
  })
  if (file) {
    const bytes = new Uint8Array(await (file as File).arrayBuffer())
    call.world.files.set(`event ${row.id}`, { bytes, type: file.type, name: file.name })
  }
  touch(owner)
  record(call, 'attachment_added', { name: row.name })
}

function removeAttachment(call: Call) {
  openEvent(call)
  const row = call.rows(eventAttachments).get(call.param('attachment'))
  const owner = row.entry ? call.rows(eventEntries).get(row.entry) : eventOf(call)
  if (call.body.revision !== owner.revision) fail(409, STALE)
  call.rows(eventAttachments).remove(row.id)
  touch(owner)
  record(call, 'attachment_removed', { name: row.name })
}

function readAttachment(call: Call, id: string) {
  const { name } = call.rows(eventAttachments).get(id)
  const kept = call.world.files.get(`event ${id}`)
  return kept ? new Response(kept.bytes, { headers: { 'Content-Type': kept.type } }) : pdf(name)
}

function changeMany(call: Call) {
  openEvent(call)
  const { correction_reason, ...changes } = call.body.changes
  const rows = chosen(call)
  for (const row of rows) {
    changeEntry(call, row, changes, correction_reason)
    changed(call, row)
  }
}

function publish(call: Call) {
  const rows = chosen(call)
  if (eventOf(call).state === 'cancelled') fail(409, CLOSED)
  if (rows.some(({ result_state }) => result_state === 'empty'))
    fail(400, '결과를 입력하지 않은 참가 항목이 있습니다.')
  const wanted = new Set((call.body.attachment_ids as number[]).map(Number))
  const own = attachmentsOf(call, Number(call.id), null)
  const show = shownEntry(call)
  const results = rows.map((row) => {
    const attachments = [...own, ...attachmentsOf(call, row.event, row.id)].filter(({ id }) => wanted.has(id))
    return { ...show(row).result, attachments }
  })
  if (!call.body.confirm) return { results }
  for (const [at, row] of rows.entries())
    Object.assign(row, { published: results[at], published_at: now(call) })
  record(call, 'result_published', { count: rows.length })
  return { count: rows.length }
}

function notify(call: Call) {
  const show = shownEntry(call)
  const rows = chosen(call)
  if (rows.some(({ published }) => !published)) fail(400, '공개한 결과만 안내할 수 있습니다.')
  const people = rows.map(show).flatMap(membersOf)
  const { title } = eventOf(call)
  const preview = noticePreview(call, people, `${title} 결과가 공개되었습니다.\n앱에서 확인해 주세요.`)
  if (!call.body.send) return preview
  record(call, 'notified', { count: preview.receivers.length })
  return { count: preview.receivers.length }
}

const RESULT_COLUMNS = { 참가ID: 'id', 수정버전: 'revision', 결과상태: 'result_state' }
const PERSON_NUMBER = '회원번호'
const OUTSIDER = '외부참가자'

/** Finds the person or entry for each imported row, and the reason if a row can't be imported. */
function judge(call: Call) {
  const { mode, rows, external } = call.body
  const event = openEvent(call, call.body.revision)
  const own = new Map(entriesOf(call, event.id).map((row) => [String(row.id), row]))
  const known = new Map(call.rows(members).rows.map((row) => [String(row.member_id), row]))
  return (rows as Record<string, string>[]).map((source, at) => {
    const row = { row: at + 2, source }
    if (mode === 'results') {
      const entry = own.get(source[`참가ID`] ?? '')
      const isStale = entry && String(entry.revision) !== source['수정버전']
      const state = Object.entries(ENTRY_RESULT_LABELS).find(([, label]) => label === source['결과상태'])?.[0]
      const error = !entry
        ? '참가ID를 찾을 수 없습니다.'
        : isStale
          ? '내보낸 뒤 변경된 참가 항목입니다.'
          : state
            ? ''
            : '결과상태를 확인해 주세요.'
      return { ...row, valid: !error, error, entry, state }
    }
    const member = known.get(source[PERSON_NUMBER] ?? '')
    const division = event.divisions.find(({ name }) => name === source['부문']) ?? event.divisions[0]!
    const isOutsider = !source[PERSON_NUMBER]
    const error =
      isOutsider && !external
        ? '회원번호가 필요합니다.'
        : isOutsider && !source[OUTSIDER]
          ? '외부참가자 이름이 필요합니다.'
          : !isOutsider && !member
            ? '회원번호를 찾을 수 없습니다.'
            : division.mode === 'team'
              ? '단체 부문은 가져올 수 없습니다.'
              : ''
    return { ...row, valid: !error, error, member, division }
  })
}

function importRows(call: Call) {
  const judged = judge(call)
  const { confirm, selected_rows, mode } = call.body
  if (!confirm) {
    const rows = judged.map(({ row, valid, error, source }) => ({ row, valid, error, source }))
    return {
      token: `import-${call.body.revision}`,
      valid_count: rows.filter(({ valid }) => valid).length,
      rows,
    }
  }
  const wanted = judged.filter(({ row, valid }) => valid && selected_rows.includes(row))
  const event = eventOf(call)
  for (const { source, entry, state, member, division } of wanted as any[]) {
    if (mode === 'results') {
      const isDone = state === 'completed'
      const numberIn = (column: string) => (source[column] ? Number(source[column]) : null)
      const values = {
        result_state: state,
        score: isDone ? numberIn('점수') : null,
        rank: isDone ? numberIn('순위') : null,
        awards: isDone ? splitAwards(source['수상']) : [],
      }
      changeEntry(call, entry, values, '파일 가져오기')
      changed(call, entry)
      continue
    }
    const own = call.rows(eventPeople).rows.filter((row) => row.event === event.id)
    const person =
      (member && own.find(({ member_id }) => member_id === member.id)) ??
      call.rows(eventPeople).add({
        event: event.id,
        name: member?.name ?? source[OUTSIDER],
        phone: String(member?.tel ?? source['연락처'] ?? ''),
        member_id: member?.id ?? null,
      })
    if (
      entriesOf(call, event.id).some((row) => row.person_id === person.id && row.division_id === division.id)
    )
      continue
    const due = event.options.fees ? Number(division.fee ?? 0) : 0
    const made = newEntry({
      event: event.id,
      person_id: person.id,
      team_id: null,
      division_id: division.id,
      due,
    })
    call.rows(eventEntries).add({ ...made, content: source['참가내용'] ?? '', updated_at: now(call) })
  }
  touch(event)
  record(call, 'imported', { count: wanted.length })
  return { count: wanted.length }
}

const XLSX = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'
function exportEntries(call: Call) {
  const { format, template, kind } = call.body
  if (template) {
    const headings = [PERSON_NUMBER, OUTSIDER, '연락처', '부문', '참가내용']
    const file = writeWorkbook({ name: '참가자', rows: [headings] })
    return new Response(file, { headers: { 'Content-Type': XLSX } })
  }
  const rows = chosen(call).map(shownEntry(call))
  const { title } = eventOf(call)
  if (format === 'pdf') {
    const lines = rows.map(({ name, division, result }) =>
      [name, division, ...(kind === 'results' ? result.awards : [])].join(' · '),
    )
    return pdf(`${title} ${kind === 'results' ? '결과' : '참가 명단'}`, { lines })
  }
  const headings = [...Object.keys(RESULT_COLUMNS), '참가자', '부문', '점수', '순위', '수상', '접수', '참가']
  const table = [headings, ...rows.map(cellsOf)]
  if (format === 'csv') {
    const csv = `\uFEFF${table.map((line) => line.map((cell) => `"${cell}"`).join(',')).join('\r\n')}`
    return new Response(csv, { headers: { 'Content-Type': 'text/csv; charset=utf-8' } })
  }
  return new Response(writeWorkbook({ name: '참가', rows: table }), { headers: { 'Content-Type': XLSX } })
}
const cellsOf = (entry: EventEntry) =>
  [
    entry.id,
    entry.revision,
    ENTRY_RESULT_LABELS[entry.result_state],
    entry.name,
    entry.division,
    entry.score ?? '',
    entry.rank ?? '',
    entry.awards.join('|'),
    ENTRY_REGISTRATION_LABELS[entry.registration],
    ENTRY_ATTENDANCE_LABELS[entry.attendance],
  ].map(String)

/** Returns the published results of the account's own children, newest first. */
function publishedResults(call: Call) {
  const own = ownMembers(call)
  const isShown = new Set(
    call.rows(events).rows.flatMap(({ id, state }) => (state === 'cancelled' ? [] : [id])),
  )
  const show = shownEntry(call)
  return call
    .rows(eventEntries)
    .rows.filter(({ published, event }) => published && isShown.has(event))
    .map((row) => ({ ...row.published!, members: membersOf(show(row)).map(({ member_id }) => member_id) }))
    .filter((row) => row.members.some((id) => own.has(id)))
    .sort((a, b) => (b.date ?? '').localeCompare(a.date ?? ''))
}
const publishedResult = (call: Call) =>
  publishedResults(call).find(({ id }) => String(id) === call.id) ??
  fail(404, '공개가 종료되었거나 볼 수 없는 결과입니다.')

const hasMember = (row: { members: number[] }, id: string) => row.members.includes(Number(id))

export default ((on) => {
  const root = '/event-participation/'
  on(`GET ${root}settings/`, (call) => ({
    ...extensionSettings(call),
    permissions: { write: canAccess(call, EVENT_TOOL, 'write') },
    drive_ready: true,
    image_upload_enabled: true,
  }))
  on(`GET ${root}members/`, listCandidates)

  on(`GET ${root}events/`, (call) => {
    const people = new Map<number, number[]>()
    for (const { event, member_id } of call.rows(eventPeople).rows)
      if (member_id !== null) people.set(event, [...(people.get(event) ?? []), member_id])
    const rows = call
      .rows(events)
      .rows.map(listedEvent(call))
      .sort((a, b) => (b.start_date ?? '9999').localeCompare(a.start_date ?? '9999'))
    return new Table(rows).page(call.query, {
      search: ['title'],
      filters: {
        state: true,
        kind: true,
        owner_id: true,
        date_from: ({ start_date, end_date }, day) => !!start_date && (end_date ?? start_date) >= day,
        date_to: ({ start_date }, day) => !!start_date && start_date <= day,
        member: ({ id }: { id: number }, member) => !!people.get(id)?.includes(Number(member)),
      },
    })
  })
  on(`POST ${root}events/`, createEvent)
  const one = `${root}events/{id}/`
  on(`GET ${one}`, answerEvent)
  on(`PATCH ${one}`, changeEvent)
  on(`POST ${one}copy/`, copyEvent)
  on(`GET ${one}history/`, (call) => {
    const rows = call.rows(eventHistory).rows.filter(({ event }) => String(event) === call.id)
    return new Table(rows.toReversed()).page(call.query)
  })

  on(`POST ${one}people/`, addPeople)
  on(`PATCH ${one}people/{person}/`, (call) => {
    const event = openEvent(call, call.body.revision)
    const { name, phone } = call.body
    Object.assign(call.rows(eventPeople).get(call.param('person')), { name, phone })
    touch(event)
  })
  on(`POST ${one}teams/`, saveTeam)

  on(`GET ${one}entries/`, (call) => {
    const rows = entriesOf(call, call.id)
      .map(shownEntry(call))
      .map(({ fee, documents, attachments, result, published, ...row }) => ({
        ...row,
        published: published ? (row.needs_publish ? 1 : 2) : 0,
      }))
    return new Table(rows).page(call.query, {
      search: ['name', 'content'],
      filters: {
        division_id: true,
        registration: true,
        attendance: true,
        result_state: true,
        member: (row: EventEntry, id) => membersOf(row).some(({ member_id }) => String(member_id) === id),
      },
    })
  })
  on(`POST ${one}entries/`, addEntries)
  const entry = `${one}entries/{entry}/`
  on(`GET ${entry}`, (call) => answerEntry(call, call.rows(eventEntries).get(call.param('entry'))))
  on(`PATCH ${entry}`, saveEntry)
  on(`POST ${entry}fees/`, saveFee)
  on(`GET ${entry}documents/`, (call) => {
    const { people } = answerEntry(call, call.rows(eventEntries).get(call.param('entry')))
    return { requests: consentRequests(call, people) }
  })
  on(`POST ${entry}documents/`, saveDocument)

  on(`POST ${one}attachments/`, addAttachment)
  on(`GET ${one}attachments/{attachment}/`, (call) => readAttachment(call, call.param('attachment')))
  on(`POST ${one}attachments/{attachment}/`, removeAttachment)

  on(`POST ${one}bulk/`, changeMany)
  on(`POST ${one}publish/`, publish)
  on(`POST ${one}notifications/`, notify)
  on(`POST ${one}import/`, importRows)
  on(`POST ${one}export/`, exportEntries)

  on(`GET ${root}results/`, (call) =>
    new Table(publishedResults(call)).page(call.query, { filters: { member: hasMember } }),
  )
  on(`GET ${root}results/{id}/`, (call) => {
    const { members: _members, ...result } = publishedResult(call)
    if (call.query.get('download') !== 'pdf') return result
    return pdf(result.title, {
      lines: [result.name, result.division, result.awards.join(' · '), result.comment],
    })
  })
  on(`GET ${root}results/{id}/attachments/{attachment}/`, (call) => {
    const id = call.param('attachment')
    found(publishedResult(call).attachments.find((one) => String(one.id) === id))
    return readAttachment(call, id)
  })
}) satisfies Subsystem
