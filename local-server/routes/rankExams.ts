/*
 * Runs grade exams from planning to published results and keeps members' grade tags in step. Each
 * entry holds its own rubric, grades and a snapshot of the member. Evaluators save scores,
 * finalize fixes the result and can raise the grade, and publish stores the copy that families
 * read. Later corrections can turn the grade back, but families see them only after another
 * publish. Revisions guard against changes based on old data, and record writes the history that
 * the events route lists.
 */
import { isAttending } from '../../src/api/attendanceStates'
import { gradeLevelOf, higherLevels } from '../../src/extensions/rank-exams/grades'
import type { GradeTrack, RankExamRubric } from '../../src/extensions/rank-exams/records'
import { keepsAdjustment } from '../../src/extensions/rank-exams/stages'
import { fail, found } from '../core/errors'
import { file } from '../core/kinds'
import type { Call, Subsystem } from '../core/server'
import { Table } from '../core/store'
import { attendance } from '../tables/attendance'
import { isAdmin } from '../tables/centers'
import { actorOf, chosenRows, extensionSettings, listCandidates, ownMembers, pdf } from '../tables/extensions'
import { members } from '../tables/members'
import {
  calculationOf,
  entriesOf,
  gradeOf,
  missingItems,
  newEntry,
  newRankExam,
  ownEntriesOf,
  publishedCopy,
  rankDeliveries,
  rankEntries,
  rankEvents,
  rankExams,
  rankExamSettings,
  rankNotices,
  resultOf,
  RUBRIC_EXAMPLES,
  rubrics,
  shownRankEntry,
  shownRankExam,
  type EntryRow,
  type ExamRow,
} from '../tables/rankExams'
import { tags } from '../tables/tags'
import { isToolOn } from '../tables/tools'

const STALE = '다른 곳에서 심사 내용이 변경되었습니다. 최신 내용을 확인해 주세요.'
/**
 * The price in won of one text message, which notify also names in its cost note.
 */
const SMS_PRICE = 30
/**
 * With the price above, 166 messages cost 4980 and fit, while 167 cost 5010 and give the preview a
 * cost_error.
 */
const SMS_BALANCE = 5_000

const stored = (call: Call) => call.rows(rankExamSettings).get(1)
/**
 * Later values win: stored settings replace extension settings of the same name, and enabled and
 * examples replace both.
 */
const settings = (call: Call) => ({
  ...extensionSettings(call),
  ...stored(call),
  enabled: isToolOn(call, 'rank-exam'),
  examples: RUBRIC_EXAMPLES,
})
function saveSettings(call: Call) {
  const { revision, tracks, snippets } = call.body as { revision: number; tracks: GradeTrack[]; snippets: [] }
  // All tracks are checked before the single change below, so one bad track leaves the settings as
  // they were.
  for (const { name, levels } of tracks) {
    if (!name.trim() || !levels.length) fail(400, '급수 체계마다 이름과 급수 단계를 넣어 주세요.')
    // The set keeps each tag once. Tags 4, 5 and 4 give a size of 2 for 3 levels, so the save
    // fails.
    if (new Set(levels.map(({ tag_id }) => tag_id)).size < levels.length)
      fail(400, `${name}: 같은 급수 태그를 두 번 넣을 수 없습니다.`)
  }
  call.rows(rankExamSettings).change(1, { expected_revision: revision, tracks, snippets })
  return settings(call)
}

/**
 * The ids are dropped so that a request can't write them into the rubric's row.
 */
function rubricValues({ id, request_id, ...values }: Record<string, any>) {
  if (!values.items.length) fail(400, '평가 항목을 하나 이상 넣어 주세요.')
  return values as Omit<RankExamRubric, 'id'>
}

/** Returns members who can be examined, with data that helps to decide, such as their attendance. */
function candidates(call: Call) {
  const { today } = call.world
  // Date.parse reads a plain date as UTC and toISOString writes UTC, so the local time zone can't
  // shift the day. Dates in this form can be compared as text.
  const from = new Date(Date.parse(today) - 90 * 86_400_000).toISOString().slice(0, 10)
  // Holds the separate days for each member, so two lessons on one day count as one.
  const days = new Map<number, Set<string>>()
  for (const { member_id, date, status } of call.rows(attendance).rows)
    if (date >= from && isAttending(status)) days.set(member_id, (days.get(member_id) ?? new Set()).add(date))
  const page = listCandidates(call)
  return {
    ...page,
    attendance_period: { from, to: today },
    results: (page.results as { id: number }[]).map((found) => {
      const { id, name, member_id, status, start_day, tags: held } = call.rows(members).get(found.id)
      // In entries and attendance rows, member_id holds the member's row id. A member's own
      // member_id is a different field, so the match here is against id.
      const earlier = call.rows(rankEntries).rows.find((row) => row.member_id === id && row.finalized_at)
      return {
        id,
        name,
        member_id,
        status,
        start_day,
        tags: held.map((tag) => ({ id: tag })),
        attendance_count: days.get(id)?.size ?? 0,
        previous_exam: earlier ? call.rows(rankExams).get(earlier.exam).date : '',
      }
    }),
  }
}

/** Gives a member a grade. It replaces the member's other grades of the same track. */
function setGrade(call: Call, member: number, ladder: string | null, tag: number | null) {
  const track = stored(call).tracks.find(({ id }) => id === ladder)
  const row = call.rows(members).rows.find(({ id }) => id === member)
  // If the new grade's tag has been deleted, the member keeps the old one.
  if (!track || !row || !call.rows(tags.member).rows.some(({ id }) => id === tag)) return
  // Only tags of this track are replaced. If the track has 4, 5 and 6, a member with tags 2 and 4
  // who is given 5 ends up with 2 and 5.
  const own = track.levels.map(({ tag_id }) => tag_id)
  row.tags = [...row.tags.filter((id) => !own.includes(Number(id))), tag] as number[]
}

/**
 * Without an entry_id the event concerns the exam as a whole.
 */
function record(call: Call, exam: number, action: string, entry_id: number | null = null, data: object = {}) {
  const actor = actorOf(call)
  call.rows(rankEvents).add({ exam, action, actor, entry_id, data, created_at: call.world.now.toISOString() })
}

const examOf = (call: Call) => call.rows(rankExams).get(call.id)
/**
 * Changes to the exam itself check the client's revision of the exam. Finalize and publish use
 * examOf instead, because they check the revisions of the chosen entries.
 */
const currentExam = (call: Call) => call.rows(rankExams).seen(call.id, call.body.revision, STALE)
const entryOf = (call: Call) =>
  found(ownEntriesOf(call, call.id).find(({ id }) => String(id) === call.param('entry')))
/**
 * The revision can arrive as text from the query, so it is converted: '3' matches 3, and a missing
 * field becomes NaN, which matches nothing.
 */
function currentEntry(call: Call, revision: unknown) {
  const entry = entryOf(call)
  if (entry.revision !== Number(revision)) fail(409, STALE)
  return entry
}
const chosen = (call: Call) => chosenRows(call.rows(rankEntries), call.body.entries, STALE)

function listExams(call: Call) {
  // Administrators see every exam, and others only those in which they have an entry of their own.
  // The member filter applies to both.
  const isMeant = ({ id }: ExamRow) => {
    const member = call.query.get('member')
    const own = ownEntriesOf(call, id)
    return (
      (isAdmin(call) || own.length > 0) &&
      (!member || own.some(({ member_id }) => String(member_id) === member))
    )
  }
  const rows = call.rows(rankExams).rows.filter(isMeant)
  // Sorting a copy leaves the table's order alone.
  const latest = rows.toSorted((a, b) => b.date.localeCompare(a.date))
  const counts = (id: number) => {
    const own = ownEntriesOf(call, id)
    return { finalized: own.filter(({ finalized_at }) => finalized_at).length, total: own.length }
  }
  const page = new Table(latest).page(call.query, { search: ['title'], filters: { state: true } })
  // Counts are added after paging, so they are worked out only for the rows on this page.
  return { ...page, results: (page.results as ExamRow[]).map((row) => ({ ...row, counts: counts(row.id) })) }
}

/**
 * Picks just these fields, so a create or update request can't set the state, kind or parent of an
 * exam.
 */
const examValues = ({ title, date, time, location, notes }: Record<string, string>) => ({
  title,
  date,
  time,
  location,
  notes,
})
function createExam(call: Call) {
  const exam = call.rows(rankExams).add({ ...newRankExam, ...examValues(call.body) } as ExamRow)
  record(call, exam.id, 'created')
  return shownRankExam(call, exam)
}

/** The grade that a candidate has, and the one that the exam is for. */
function gradesFor(call: Call, values: Record<string, any>, member?: { tags: unknown[] }) {
  const { track_id = null, target_tag_id = null } = values
  const ladder = stored(call).tracks.find(({ id }) => id === track_id)
  // Names are stored as text beside the ids. A tag that is null or has been deleted gives an empty
  // name.
  const nameOf = (tag: unknown) => call.rows(tags.member).rows.find(({ id }) => id === tag)?.name ?? ''
  const from_tag_id = member ? gradeOf(member, ladder) : null
  return {
    from_tag_id,
    grade: {
      track_id,
      from_name: nameOf(from_tag_id),
      to_name: nameOf(target_tag_id),
      to_tag_id: target_tag_id,
    },
  }
}
/**
 * A failure doesn't return, so callers can rely on getting a rubric.
 */
const rubricOf = (call: Call, id: unknown) =>
  call.rows(rubrics).rows.find((row) => row.id === id) ?? fail(400, '평가표를 선택해 주세요.')

function addEntries(call: Call) {
  const exam = currentExam(call)
  // The set skips members who are already in the exam or appear twice in the request, and its size
  // gives the position. With 4 entries known, the next one gets position 5.
  const known = new Set(entriesOf(call, exam.id).map(({ member_id }) => member_id))
  for (const values of call.body.entries) {
    if (known.has(values.member_id)) continue
    const member = call.rows(members).get(values.member_id)
    const { evaluator_id, rubric_id } = values
    call.rows(rankEntries).add({
      ...newEntry(exam.id, member, rubricOf(call, rubric_id)),
      ...gradesFor(call, values, member),
      evaluator_id,
      position: known.size + 1,
    } as EntryRow)
    known.add(values.member_id)
  }
  // The revision rises once for the whole request, however many entries were added.
  exam.revision++
  record(call, exam.id, 'participant_added')
  return shownRankExam(call, exam)
}

/**
 * Builds the handlers for starting and cancelling, which differ only in the new state and the
 * event's name. The body must contain a reason, though it may be empty.
 */
const move = (to: ExamRow['state'], event: string) => (call: Call) => {
  const exam = currentExam(call)
  const reason = call.body.reason.trim()
  exam.state = to
  exam.revision++
  record(call, exam.id, event, null, { reason })
  return shownRankExam(call, exam)
}

function finalize(call: Call) {
  const exam = examOf(call)
  for (const entry of chosen(call)) {
    // Overrides are keyed by entry id. An entry without one simply gets the automatic result.
    const adjusted = call.body.overrides[entry.id]
    if (adjusted && !adjusted.reason.trim())
      fail(400, `${entry.member_snapshot.name}: 결과 조정 사유를 입력해 주세요.`)
    // Worked out even if there is an override, because the event records it as the value before
    // the adjustment.
    const automatic = resultOf(entry)
    entry.result = adjusted?.result ?? automatic
    entry.finalized_at = call.world.now.toISOString()
    entry.revision++
    // Only a pass in a promotion exam changes the member's tags. Other kinds of exam just store
    // the result.
    if (exam.kind === 'promotion' && entry.result === 'pass')
      setGrade(call, entry.member_id, entry.grade.track_id, entry.grade.to_tag_id)
    record(call, exam.id, 'finalized', entry.id, {
      adjustment_reason: adjusted?.reason,
      before: { result: automatic },
      after: { result: entry.result },
    })
  }
  // This looks at all entries and not just the chosen ones, so the exam completes when the last
  // open entry is finalized.
  if (entriesOf(call, exam.id).every(({ finalized_at }) => finalized_at)) exam.state = 'completed'
  exam.revision++
  return shownRankExam(call, exam)
}

function publish(call: Call) {
  const exam = examOf(call)
  for (const entry of chosen(call)) {
    // Families read this copy and not the entry. Saving scores doesn't touch it, so a correction
    // sets needs_publish until this runs again.
    entry.published = publishedCopy(exam, entry, call.body.visibility)
    entry.published_at = call.world.now.toISOString()
    entry.needs_publish = false
    entry.revision++
    record(call, exam.id, 'published', entry.id)
  }
  return shownRankExam(call, exam)
}

/** Returns the grade for a repeated exam: the same one, or the next if the member has reached it since. */
function targetAgain(call: Call, { tags: held }: { tags: unknown[] }, grade: EntryRow['grade']) {
  const track = stored(call).tracks.find(({ id }) => id === grade.track_id)
  // Member rows hold plain tag ids, while the grade helpers are given objects with an id.
  const member = { tags: held.map((id) => ({ id: Number(id) })) }
  // Take a track with tags 10, 11 and 12 and an old target of 11. A member at 10 is aimed at 11
  // again, but for a member already at 11 the target comes from gradeLevelOf.
  const isAhead = higherLevels(member, track).some(({ tag_id }) => tag_id === grade.to_tag_id)
  return isAhead ? grade.to_tag_id : gradeLevelOf(member, track).target
}
function copyExam(call: Call) {
  const from = examOf(call)
  const { member_ids, kind, ...values } = call.body
  // The empty time comes first, so a copy made without a time gets an empty text instead of
  // undefined.
  const exam = call.rows(rankExams).add({
    ...newRankExam,
    ...examValues({ time: '', ...values }),
    kind,
    parent_id: from.id,
  } as ExamRow)
  for (const entry of entriesOf(call, from.id)) {
    if (member_ids && !member_ids.includes(entry.member_id)) continue
    // The member may have been deleted since. Then the old snapshot supplies the person's data and
    // the old target is kept, so the entry can still be copied.
    const member = call.rows(members).rows.find(({ id }) => id === entry.member_id)
    const { rubric, evaluator_id, group, position, member_snapshot: seen } = entry
    const { track_id, to_tag_id } = entry.grade
    // Starting from a new entry leaves the old scores and result behind. Only the rubric,
    // evaluator, group, position and grades are carried over.
    const again = newEntry(exam.id, member ?? { ...seen, id: entry.member_id, tags: [] }, rubric)
    const target_tag_id = member ? targetAgain(call, member, entry.grade) : to_tag_id
    const grades = gradesFor(call, { track_id, target_tag_id }, member)
    call.rows(rankEntries).add({ ...again, ...grades, evaluator_id, group, position } as EntryRow)
  }
  record(call, exam.id, 'copied')
  return shownRankExam(call, exam)
}

function saveEntry(call: Call) {
  const { action, revision } = call.body
  // The revision is checked before anything is written, and it rises only after the save has
  // succeeded.
  const entry = currentEntry(call, revision)
  if (action === 'prepare') prepare(call, entry)
  else score(call, entry, action === 'correct')
  entry.revision++
  return shownRankEntry(call)(entry)
}
function prepare(call: Call, entry: EntryRow) {
  const { evaluator_id, group, position, reason, reset_scores } = call.body
  const exam = examOf(call)
  // In a draft the rubric and the grades can still change. After that only the evaluator, group
  // and position can, and a new evaluator is recorded with the reason.
  if (exam.state === 'draft') {
    const member = call.rows(members).rows.find(({ id }) => id === entry.member_id)
    const { rubric_id } = call.body
    // A deleted rubric stays with candidates who already have it.
    if (rubric_id !== entry.rubric.id) entry.rubric = rubricOf(call, rubric_id)
    Object.assign(entry, gradesFor(call, call.body, member))
  } else if (evaluator_id !== entry.evaluator_id) {
    record(call, exam.id, 'evaluator_changed', entry.id, { reason })
    if (reset_scores) Object.assign(entry, { scores: {}, progress: 'waiting', submitted_at: null })
  }
  // The evaluator is assigned last because the branch above compares the request with the old one.
  // A position that isn't a number becomes 0.
  Object.assign(entry, { evaluator_id, group, position: Number(position) || 0 })
}
function score(call: Call, entry: EntryRow, isCorrection: boolean) {
  const { submit, attendance: seen, progress, scores, correction_reason, keep_current_grade } = call.body
  // Only a candidate who is present can have missing items, so an absent one can be submitted
  // without scores.
  const missing = seen === 'present' ? missingItems({ rubric: entry.rubric, scores }) : []
  if (submit && seen === 'unknown') fail(400, '출석·참가 상태를 선택해 주세요.')
  // An entry on hold may be submitted with items still open.
  if (submit && progress !== 'hold' && missing.length)
    fail(400, {
      detail: '아직 채점하지 않은 항목이 있습니다.',
      missing: missing.map(({ id, name }) => ({ id, name })),
    })
  // Taken before the fields are overwritten. The scores object is replaced below and not edited,
  // so the event keeps the old one.
  const before = { scores: entry.scores, result: entry.result }
  // This must be decided before the assignments below, because it compares the entry as it was
  // with the new attendance and progress.
  const isVerdictKept =
    isCorrection && keepsAdjustment(shownRankEntry(call)(entry), { attendance: seen, progress })
  const own = ['attendance', 'scores', 'praise', 'improvement', 'reason', 'internal_note'] as const
  // A field that the request leaves out keeps its value, while one sent as null is overwritten.
  for (const field of own) if (field in call.body) Object.assign(entry, { [field]: call.body[field] })
  // Submitting turns any progress except 'hold' into 'complete'. A plain save stores the progress
  // as it was sent.
  entry.progress = progress === 'hold' || !submit ? progress : 'complete'
  if (submit) entry.submitted_at = call.world.now.toISOString()
  // The result is worked out from the entry, so this has to follow the assignment of the new
  // scores and attendance.
  if (isCorrection) correct(call, entry, isVerdictKept ? entry.result : resultOf(entry), keep_current_grade)
  const event = isCorrection ? 'corrected' : submit ? 'score_submitted' : 'score_saved'
  const after = { scores, ...(isCorrection && { result: entry.result }) }
  const data = { reason: correction_reason, before, after }
  record(call, entry.exam, event, entry.id, data)
}
/** Corrects a result and the member's grade. If the grade has changed again since the exam, it stays. */
function correct(call: Call, entry: EntryRow, result: EntryRow['result'], keepsGrade: boolean) {
  const { track_id, to_tag_id } = entry.grade
  const before = entry.result
  entry.result = result
  // Families have seen nothing of an entry that was never published, so only a published one is
  // marked.
  entry.needs_publish = !!entry.published_at
  const ladder = stored(call).tracks.find(({ id }) => id === track_id)
  const member = call.rows(members).rows.find(({ id }) => id === entry.member_id)
  // Say the exam leads from tag 10 to tag 11. A fail corrected to a pass expects the member at 10
  // and sets 11; a pass corrected to a fail expects 11 and sets 10.
  const [expected, next] =
    entry.result === 'pass' ? [entry.from_tag_id, to_tag_id] : [to_tag_id, entry.from_tag_id]
  const isChanged = (before === 'pass') !== (entry.result === 'pass')
  // Changing one result to another without a pass on either side leaves the grade alone. So does a
  // member at tag 12 in that example, since neither expected tag matches.
  if (keepsGrade || !isChanged || !member || gradeOf(member, ladder) !== expected) return
  setGrade(call, entry.member_id, track_id, next)
}

/** Previews a message with its recipients and cost. The returned token sends it once. */
function notify(call: Call) {
  if (call.body.action === 'send') return send(call)
  const { channel, purpose, message } = call.body
  const exam = examOf(call)
  const people = call.rows(members).rows
  const isText = channel === 'sms'
  const reached = chosen(call).map((entry) => {
    const member = people.find(({ id }) => id === entry.member_id)
    const { name } = entry.member_snapshot
    // A member who has been deleted has neither an account nor a phone number, so the recipient is
    // empty and the entry is reported as blocked.
    const [account] = member?.linked_users ?? []
    const text = [
      `[${exam.title}]`,
      purpose === 'notice'
        ? `${name}님의 심사는 ${exam.date} ${exam.time} ${exam.location}에서 진행합니다.\n${exam.notes}`
        : `${name}님의 심사 결과를 오르베나에서 확인해 주세요.`,
      message,
    ]
    return {
      key: String(entry.id),
      name,
      recipient_name: isText ? member?.tel_relation || '보호자' : (account?.user_name ?? ''),
      recipient: (isText ? member?.tel : account?.username) ?? '',
      message: text.filter(Boolean).join('\n'),
    }
  })
  const receivers = reached.filter(({ recipient }) => recipient)
  // Only people who can be reached are charged: 12 receivers cost 360, and app notifications cost
  // nothing.
  const cost = isText ? receivers.length * SMS_PRICE : 0
  // The finished messages are stored with the token, so send delivers what was previewed even if
  // the exam changes in between.
  const notice = call.rows(rankNotices).add({ token: call.world.uuid(), exam: exam.id, channel, receivers })
  return {
    token: notice.token,
    receivers,
    blocked: reached
      .filter(({ recipient }) => !recipient)
      .map(({ name }) => ({ name, reason: isText ? '등록된 연락처 없음' : '연결된 계정 없음' })),
    cost,
    cost_note: isText ? `문자 1건에 ${SMS_PRICE}원씩 포인트에서 차감합니다.` : '앱 알림은 무료입니다.',
    cost_error: cost > SMS_BALANCE ? '포인트가 부족합니다. 충전한 뒤 다시 확인해 주세요.' : '',
  }
}
function send(call: Call) {
  const { token, retry } = call.body
  const notice = call.rows(rankNotices).rows.find((row) => row.token === token)!
  const deliveries = call.rows(rankDeliveries)
  // A token counts as sent once a delivery carries it. Sending it again returns the existing rows,
  // and only a retry turns failed ones into sent.
  const isOwn = (row: { token: string }) => row.token === token
  const { exam, channel, receivers } = notice
  // The second text message fails at the first attempt.
  if (!deliveries.rows.some(isOwn)) {
    for (const [at, { recipient }] of receivers.entries()) {
      // Positions count from 0, so this is the second receiver.
      const isFailed = channel === 'sms' && at === 1
      const detail = isFailed ? `${recipient}: 통신사에서 받지 않았습니다.` : `${recipient}: 접수했습니다.`
      deliveries.add({ exam, token, channel, recipient, state: isFailed ? 'failed' : 'sent', detail })
    }
    record(call, exam, 'delivery')
  } else if (retry)
    for (const row of deliveries.rows.filter(isOwn))
      if (row.state === 'failed')
        Object.assign(row, { state: 'sent', detail: `${row.recipient}: 접수했습니다.` })
  return deliveries.rows.filter(isOwn).map(({ id, state, detail }) => ({ id, state, detail }))
}

function exportExam(call: Call) {
  const { mode, format, ids } = call.body
  const exam = examOf(call)
  const rows = ownEntriesOf(call, exam.id).filter(({ id }) => !ids || ids.includes(id))
  // The last column depends on the mode: the group for a roster, otherwise the normalized score
  // and the result.
  const lineOf = (entry: EntryRow) => {
    const { member_snapshot: person, grade, group } = entry
    const about = mode === 'roster' ? group : [calculationOf(entry).normalized, entry.result].join(' ')
    return [person.member_id, person.name, grade.from_name, grade.to_name, about]
  }
  // The text starts with a byte order mark, by which spreadsheet programs recognise UTF-8 and show
  // Korean names correctly.
  if (format === 'csv')
    return file(`\uFEFF${rows.map((row) => lineOf(row).join(',')).join('\r\n')}`, 'text/csv; charset=utf-8')
  // A certificate needs a pass that has been finalized, so a result still open to change doesn't
  // count.
  const passed = rows.filter(({ result, finalized_at }) => finalized_at && result === 'pass')
  if (mode === 'certificate' && !passed.length) fail(400, '합격을 확정한 대상자가 없습니다.')
  const lines = (mode === 'certificate' ? passed : rows).map((row) => lineOf(row).join('  '))
  // A page takes 34 lines, so 35 lines need 2 pages. An empty list still gets one page.
  return pdf(exam.title, { lines, pages: Math.max(1, Math.ceil(lines.length / 34)) })
}

const photoKey = ({ id }: EntryRow) => `rank-exam-photo-${id}`
/**
 * An empty name means that the photo is removed. This changes only the entry, and the upload route
 * stores the contents itself.
 */
function changePhoto(call: Call, revision: unknown, name: string) {
  const entry = currentEntry(call, revision)
  Object.assign(entry, { has_photo: !!name, photo_name: name, revision: entry.revision + 1 })
  record(call, entry.exam, name ? 'photo_changed' : 'photo_removed', entry.id)
  return entry
}

/** Returns the published results of the account's own children, newest first. */
function published(call: Call) {
  // The filter and the order both use the published copy, so a change to the exam's date has no
  // effect here until the results are published again.
  const own = ownMembers(call)
  return call
    .rows(rankEntries)
    .rows.filter(({ published: copy, member_id }) => copy && own.has(member_id))
    .toSorted((a, b) => b.published!.date.localeCompare(a.published!.date))
}

export default ((on) => {
  const root = '/rank-exams/'
  on(`GET ${root}settings/`, settings)
  on(`PATCH ${root}settings/`, saveSettings)
  on(`GET ${root}rubrics/`, (call) => call.rows(rubrics).rows)
  on(`POST ${root}rubrics/`, (call) => call.rows(rubrics).add(rubricValues(call.body)))
  on(`PATCH ${root}rubrics/{id}/`, (call) => call.rows(rubrics).change(call.id, rubricValues(call.body)))
  on(`DELETE ${root}rubrics/{id}/`, (call) => call.rows(rubrics).remove(call.id))
  on(`GET ${root}members/`, candidates)
  on(`POST ${root}members/`, (call) => {
    const { member_ids, track_id, tag_id } = call.body
    // An unknown member, track or tag is skipped without an error, and the other members still get
    // their grade.
    for (const id of member_ids) setGrade(call, id, track_id, tag_id)
  })

  on(`GET ${root}exams/`, listExams)
  on(`POST ${root}exams/`, createExam)
  const exam = `${root}exams/{id}/`
  on(`GET ${exam}`, (call) => shownRankExam(call, examOf(call)))
  on(`PATCH ${exam}`, (call) => {
    // The exam's current values come first, so a request may send only the fields that change. The
    // revision is passed on under the name that the table expects.
    const values = { ...examValues({ ...examOf(call), ...call.body }), expected_revision: call.body.revision }
    const changed = call.rows(rankExams).change(call.id, values)
    record(call, changed.id, 'updated')
    return shownRankExam(call, changed)
  })
  on(`POST ${exam}entries/`, addEntries)
  on(`POST ${exam}start/`, move('active', 'started'))
  on(`POST ${exam}cancel/`, move('cancelled', 'cancelled'))
  on(`POST ${exam}finalize/`, finalize)
  on(`POST ${exam}publish/`, publish)
  on(`POST ${exam}copy/`, copyExam)
  on(`POST ${exam}export/`, exportExam)
  on(`GET ${exam}events/`, (call) => {
    // Exam ids are numbers in the rows but text in the address, so they are compared as text.
    const own = call.rows(rankEvents).rows.filter((row) => String(row.exam) === call.id)
    return new Table(own.toReversed()).page(call.query)
  })
  on(`GET ${exam}deliveries/`, (call) => ({
    results: call.rows(rankDeliveries).rows.filter((row) => String(row.exam) === call.id),
  }))
  on(`POST ${exam}deliveries/`, notify)

  const entry = `${exam}entries/{entry}/`
  on(`PATCH ${entry}`, saveEntry)
  on(`DELETE ${entry}`, (call) => {
    // The entry is looked up within this exam, so an id that belongs to another exam isn't
    // removed.
    call.rows(rankEntries).remove(entryOf(call).id)
    record(call, Number(call.id), 'participant_removed')
    return shownRankExam(call, examOf(call))
  })
  on(`GET ${entry}photo/`, (call) => {
    const photo = found(call.world.files.get(photoKey(entryOf(call))))
    return file(photo.bytes, photo.type)
  })
  on(`POST ${entry}photo/`, async (call) => {
    const given = call.body.file as File
    // The revision is checked in here, so an outdated upload fails before its contents replace the
    // stored photo.
    const changed = changePhoto(call, call.body.revision, given.name)
    const bytes = new Uint8Array(await given.arrayBuffer())
    call.world.files.set(photoKey(changed), { bytes, type: given.type, name: given.name })
    return shownRankEntry(call)(changed)
  })
  on(`DELETE ${entry}photo/`, (call) =>
    shownRankEntry(call)(changePhoto(call, call.query.get('revision'), '')),
  )

  on(`GET ${root}results/`, (call) => {
    const member = call.query.get('member')
    const rows = published(call).filter(({ member_id }) => !member || String(member_id) === member)
    // This list always has 20 rows on a page.
    const page = new Table(rows).page(new URLSearchParams({ page: call.query.get('page') ?? '1' }))
    // The entry's id is added to each copy because the route for a single result looks it up by
    // that id.
    return {
      ...page,
      results: (page.results as EntryRow[]).map(({ id, published: copy }) => ({ ...copy, id })),
    }
  })
  on(
    `GET ${root}results/{id}/`,
    (call) => found(published(call).find(({ id }) => String(id) === call.id)).published,
  )
}) satisfies Subsystem
