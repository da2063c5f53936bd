import { isBlankQuestion, isPossibleScore, totalPoints } from '../../src/extensions/exam-builder/questions'
import type {
  ExamAnswer,
  ExamParticipant,
  ExamQuestion,
  MistakeRow,
  MistakeUnit,
} from '../../src/extensions/exam-builder/records'
import { check, fail, found } from '../core/errors'
import { file } from '../core/kinds'
import type { Call, Subsystem } from '../core/server'
import { Table } from '../core/store'
import { numberOf, uuidOf } from '../core/uuid'
import { canAccess, isAdmin, isBound } from '../tables/centers'
import {
  attemptRevision,
  examEvents,
  exams,
  isClosed,
  isLetIn,
  keepPublished,
  newExam,
  newParticipant,
  participants,
  participantsOf,
  pointsFor,
  savedQuestions,
  scoreOf,
  settle,
  shownAttempt,
  shownExam,
  shownParticipant,
  submit,
  type ExamRowRecord,
  type ParticipantRow,
} from '../tables/exams'
import {
  actorOf,
  chosenRows,
  extensionSettings,
  listCandidates,
  noticePreview,
  ownMembers,
  ownMembership,
  pdf,
} from '../tables/extensions'
import { gradeEntries, gradeExams, gradeSubjects, newGradeEntry } from '../tables/grades'
import { createGradeScore, createGradeSubject } from '../../src/extensions/grade-management/grades'
import { members } from '../tables/members'
import { isToolOn } from '../tables/tools'

const TOOL = 'exam-builder'
const STALE = '다른 곳에서 시험이나 답안이 변경되었습니다.'
const MINUTE = 60_000

const settings = (call: Call) => ({
  ...extensionSettings(call),
  subjects: call.rows(gradeSubjects).rows.map(({ id, name }) => ({ id: String(id), name })),
  permissions: {
    ...Object.fromEntries(
      ['write', 'conduct', 'publish'].map((action) => [action, canAccess(call, TOOL, action)]),
    ),
    view_all: isAdmin(call) || !isBound(call, TOOL),
  },
  grade_enabled: isToolOn(call, 'grade-management'),
})

const examOf = (call: Call) => call.rows(exams).get(call.id)
const currentExam = (call: Call, revision: unknown) => call.rows(exams).seen(call.id, revision, STALE)
const chosen = (call: Call) => chosenRows(call.rows(participants), call.body.participants, STALE)

function record(call: Call, action: string, exam: unknown = call.id) {
  const actor = actorOf(call)
  const data = { reason: call.body.reason }
  call
    .rows(examEvents)
    .add({ exam: Number(exam), action, actor, created_at: call.world.now.toISOString(), data })
}

/** Returns the subject. Adds a new name to the centre's catalogue. */
function subjectOf(call: Call, { subject_id, subject_name = '' }: Record<string, string>) {
  const subjects = call.rows(gradeSubjects)
  const known = subjects.rows.find(({ id, name }) =>
    subject_id ? String(id) === String(subject_id) : name === subject_name,
  )
  const { id, name } = known ?? subjects.add({ name: subject_name, archived: false })
  return { subject_id: String(id), subject_name: name }
}
function examValues(call: Call) {
  const { questions, passages, date } = call.body
  check(call.body, { title: { required: true } }, true)
  const own = Object.fromEntries(
    Object.keys(newExam).flatMap((field) => (field in call.body ? [[field, call.body[field]]] : [])),
  )
  return { ...own, date, ...subjectOf(call, call.body), paper: { questions, passages } }
}
function addMembers(call: Call, exam: ExamRowRecord, people: number[]) {
  const known = new Set(participantsOf(call, exam.id).map(({ member_id }) => member_id))
  for (const id of people) if (!known.has(id)) call.rows(participants).add(newParticipant(exam, id))
}

/** Lists the people who are taking the exam. The token changes when the list does. */
function activeNow(call: Call) {
  const exam = examOf(call)
  const active = participantsOf(call, exam.id)
    .map((row) => settle(call, exam, row))
    .filter(({ state }) => state === 'active')
  const show = shownParticipant(call)
  return {
    active: active.map((row) => ({ name: show(row).name })),
    revision: exam.revision,
    active_token: `active-${active.map(({ id }) => id).join('-')}`,
  }
}

/** Refuses to open an exam that has no members, or questions without content or points. */
function refuseUnready({ paper: { questions } }: ExamRowRecord, people: number) {
  if (!questions.length) fail(400, '문제를 추가해 주세요.')
  const at = questions.findIndex((one) => isBlankQuestion(one) || !(Number(one.points) > 0))
  if (at >= 0) fail(400, `${at + 1}번 문제의 내용과 배점을 확인해 주세요.`)
  if (!people) fail(400, '응시할 회원을 추가해 주세요.')
}

function act(call: Call) {
  const { action, revision, preview, active_token, copy_members } = call.body
  if (preview) return activeNow(call)
  const exam = currentExam(call, revision)
  const rows = participantsOf(call, exam.id)
  if (['close', 'cancel'].includes(action) && active_token !== activeNow(call).active_token)
    fail(409, '응시 중인 회원이 달라졌습니다. 다시 확인해 주세요.')
  if (action === 'delete') {
    call.rows(exams).remove(exam.id)
    return { deleted: true }
  }
  if (action === 'copy') {
    const { id, grade_exam_id, ...values } = exam
    const copy = { ...values, title: `${exam.title} 복사`, state: 'draft' as const, archived: false }
    const made = call.rows(exams).add(copy)
    const people = copy_members ? chosen(call).map(({ member_id }) => member_id) : []
    addMembers(call, made, people)
    return { id: String(made.id) }
  }
  if (action === 'open') {
    refuseUnready(exam, rows.length)
    exam.state = 'open'
  }
  if (action === 'archive') exam.archived = !exam.archived
  if (action === 'close') {
    exam.state = 'closed'
    for (const row of rows)
      if (row.state === 'active') submit(exam, row)
      else row.deadline = null
  }
  if (action === 'cancel') {
    exam.state = 'cancelled'
    // The answers are kept, but the results are withdrawn, also from the grades.
    for (const row of rows) Object.assign(row, { state: 'cancelled', published: null, published_at: null })
    if (exam.grade_exam_id) call.rows(gradeExams).get(exam.grade_exam_id).state = 'cancelled'
  }
  exam.revision++
  record(call, action)
  return { id: String(exam.id) }
}

function actOnParticipants(call: Call) {
  const { action, deadline, evaluator_id } = call.body
  const exam = action === 'grade' ? examOf(call) : currentExam(call, call.body.revision)
  const rows = chosen(call)
  const refuse = (isWrong: (row: ParticipantRow) => unknown, text: string) =>
    refusePeople(call, rows.filter(isWrong), text)
  const isAway = ({ state }: ParticipantRow) => state === 'absent' || state === 'exempt'
  if (action === 'confirm')
    refuse((row) => !isAway(row) && scoreOf(exam, row) === null, '채점하지 않은 회원이 있습니다')
  if (['absent', 'exempt', 'extend'].includes(action))
    refuse(({ state }) => state === 'submitted', '이미 답안을 제출한 회원이 있습니다')
  if (action === 'extend' && !(Date.parse(deadline) > call.world.now.getTime()))
    fail(400, '종료 시각은 현재보다 이후여야 합니다.')
  if (action === 'grade') refuseWrongPoints(call, exam)
  if (action === 'grade' && !call.body.reason?.trim() && rows.some(({ published_at }) => published_at))
    fail(400, '공개 후 정정 사유를 입력해 주세요.')
  for (const [at, row] of rows.entries()) {
    if (action === 'remove') {
      call.rows(participants).remove(row.id)
      continue
    }
    if (action === 'grade') {
      const { comment, grades } = call.body.participants[at]
      keepPublished(exam, row)
      Object.assign(row, { comment, grades: { ...row.grades, ...grades }, confirmed: false })
    }
    if (action === 'confirm') row.confirmed = !isAway(row)
    if (action === 'paper-submit') submit(exam, row)
    if (action === 'absent' || action === 'exempt') row.state = action
    if (action === 'extend') {
      row.deadline = new Date(deadline).toISOString()
      if (isAway(row)) row.state = 'assigned'
    }
    if (action === 'assign') row.evaluator_id = evaluator_id || null
    row.needs_publish ||= !!row.published && action === 'grade'
    row.needs_transfer ||= !!exam.grade_exam_id && action === 'grade'
    row.revision++
  }
  record(call, action)
}

function refusePeople(call: Call, rows: ParticipantRow[], text: string) {
  const names = rows.map((row) => call.rows(members).get(row.member_id).name)
  if (names.length) fail(400, `${text}: ${names.join(', ')}`)
}
function refuseWrongPoints({ body }: Call, { paper }: ExamRowRecord) {
  for (const { grades = {} } of body.participants as { grades?: Record<string, { score: string }> }[])
    for (const [at, { id, points }] of paper.questions.entries())
      if (!isPossibleScore(grades[id]?.score, points))
        fail(400, `${at + 1}번 점수는 0점에서 ${points}점 사이로 입력해 주세요.`)
}

/** Wraps an action with a preview. The client repeats the request with the preview's token and `confirm` to carry it out. */
const step =
  (work: (call: Call, exam: ExamRowRecord, rows: ParticipantRow[], isConfirmed: boolean) => object) =>
  (call: Call) => {
    const exam = currentExam(call, call.body.exam_revision)
    return { token: `step-${exam.revision}`, ...work(call, exam, chosen(call), !!call.body.confirm) }
  }

const publish = step((call, exam, rows, isConfirmed) => {
  const { review, unpublish } = call.body
  if (!unpublish)
    refusePeople(
      call,
      rows.filter(({ confirmed }) => !confirmed),
      '채점을 확정하지 않은 회원이 있습니다',
    )
  const show = shownParticipant(call)
  const results = rows.map((row) => {
    const { id, name, score, comment } = show(row)
    return { id, name, score, comment, review, maximum: totalPoints(exam.paper.questions) }
  })
  if (!isConfirmed) return { results }
  for (const row of rows)
    Object.assign(row, {
      published: unpublish ? null : { review },
      published_at: unpublish ? null : call.world.now.toISOString(),
      needs_publish: false,
      revision: row.revision + 1,
    })
  record(call, unpublish ? 'unpublished' : 'published')
  return {}
})

const notify = step((call, exam, rows, isConfirmed) => {
  const people = rows.map(shownParticipant(call)).map(({ member_id, name }) => ({ member_id, name }))
  const about = call.body.kind === 'exam' ? '시험에 응시해 주세요.' : '시험 결과가 공개되었습니다.'
  if (isConfirmed) record(call, 'notified')
  return noticePreview(call, people, `${exam.title}\n${about}`)
})

const correct = step((call, exam, _, isConfirmed) => {
  const { question_id, solutions, all_correct, recheck_manual } = call.body
  const place = exam.paper.questions.findIndex(({ id }) => id === question_id)
  const old = exam.paper.questions[place]!
  const corrected: ExamQuestion = { ...old, solutions, all_correct }
  const show = shownParticipant(call)
  const changes = participantsOf(call, exam.id).flatMap((row) => {
    if (row.state !== 'submitted') return []
    const before = row.grades[question_id]?.score ?? ''
    const isManual = before !== pointsFor(old, row.answers[question_id])
    const keeps = isManual && !recheck_manual
    const after = keeps ? before : pointsFor(corrected, row.answers[question_id])
    const number = (score: string | number) => (score === '' ? null : Number(score))
    const { id, name } = show(row)
    return [{ id, name, before: number(before), after: number(after), kept_manual: keeps, row, score: after }]
  })
  if (!isConfirmed) return { changes: changes.map(({ row, score, ...shown }) => shown) }
  for (const row of participantsOf(call, exam.id)) keepPublished(exam, row)
  exam.paper = { ...exam.paper, questions: exam.paper.questions.with(place, corrected) }
  for (const { row, score } of changes) {
    row.grades = { ...row.grades, [question_id]: { comment: row.grades[question_id]?.comment ?? '', score } }
    Object.assign(row, {
      confirmed: false,
      needs_publish: !!row.published,
      needs_transfer: !!exam.grade_exam_id,
      revision: row.revision + 1,
    })
  }
  exam.revision++
  record(call, 'answer_corrected')
  return {}
})

/** Copies the scores to the grade management, where the first transfer creates an exam for them. */
const transfer = step((call, exam, rows, isConfirmed) => {
  const entries = call.rows(gradeEntries)
  const known =
    exam.grade_exam_id && call.rows(gradeExams).rows.find(({ id }) => String(id) === exam.grade_exam_id)
  const maximum = totalPoints(exam.paper.questions)
  const { title, date, subject_id, subject_name } = exam
  const entryOf = (member: number) =>
    known ? entries.rows.find((row) => row.exam === known.id && row.member_id === member) : undefined
  const show = shownParticipant(call)
  const results = rows.map((row) => {
    const { id, name, score } = show(row)
    const stored = entryOf(row.member_id)?.answers[subject_id]
    const before = stored?.score ? { score: Number(stored.score) } : null
    const after = score === null ? { status: row.state === 'absent' ? '결시' : '미입력' } : { score }
    return { id, name, before, after, changed: before?.score !== score }
  })
  if (!isConfirmed) return { title, subject: subject_name, maximum, results }
  const subject = { ...createGradeSubject(), id: subject_id, name: subject_name, max: String(maximum) }
  const target =
    known ||
    call.rows(gradeExams).add({
      title,
      date,
      kind: 'academy',
      owner_id: exam.owner_id,
      subjects: [subject],
      details: { school: '', grade: '', term: '', provider: '', scope: exam.scope },
      options: { total: false, ranking: false },
      family_exam_id: '',
      state: 'open',
      lesson_ids: exam.lesson_ids ?? [],
      source_id: `exam-builder:${exam.id}`,
    })
  for (const row of rows) {
    const score = scoreOf(exam, row)
    const entry = entryOf(row.member_id) ?? entries.add(newGradeEntry(target, row.member_id))
    const status = score === null ? (row.state === 'absent' ? 'absent' : 'missing') : 'scored'
    const answer = { ...createGradeScore(), status, score: score === null ? null : String(score) } as const
    Object.assign(entry, {
      answers: { [subject_id]: answer },
      state: 'confirmed',
      revision: entry.revision + 1,
    })
    row.needs_transfer = false
  }
  exam.grade_exam_id = String(target.id)
  exam.revision++
  record(call, 'grade_transferred')
  return {}
})

function attemptOf(call: Call) {
  const own = ownMembers(call)
  return found(
    call.rows(participants).rows.find(({ id, member_id }) => id === numberOf(call.id) && own.has(member_id)),
  )
}
function answerAttempt(call: Call) {
  const row = attemptOf(call)
  const exam = call.rows(exams).get(row.exam)
  const { action, revision, answers, flags } = call.body
  if (action === 'start' && row.state === 'assigned') {
    const isOpen = exam.state === 'open' && !isClosed(call, exam)
    if (!isOpen && !isLetIn(call, exam, row)) fail(400, '응시할 수 없는 시험입니다.')
    const limit = Number(exam.limit_minutes) || 0
    const ends = [
      ...(limit ? [call.world.now.getTime() + limit * MINUTE] : []),
      ...[row.deadline ?? exam.ends_at ?? []].flat().map(Date.parse),
    ]
    Object.assign(row, {
      state: 'active',
      account: call.user,
      actor_name: '보호자',
      deadline: ends.length ? new Date(Math.min(...ends)).toISOString() : null,
      revision: row.revision + 1,
    })
    record(call, 'started', exam.id)
  }
  settle(call, exam, row)
  if (action !== 'start' && row.state === 'active') {
    if (attemptRevision(row) !== revision) fail(409, STALE)
    Object.assign(row, { answers, flags, saves: row.saves + 1 })
    if (action === 'submit') submit(exam, row)
  }
  return shownAttempt(call, row)
}

/** Every question that a member got wrong at least once, with all tries at it. */
function mistakesOf(call: Call) {
  const { query } = call
  const tries = call
    .rows(participants)
    .rows.filter((row) => String(row.member_id) === query.get('member') && row.confirmed)
    .map((row) => ({ row, exam: call.rows(exams).get(row.exam) }))
    .filter(
      ({ exam }) =>
        exam.date >= (query.get('start') ?? '') &&
        exam.date <= (query.get('end') || '9999') &&
        (!query.get('subject') || exam.subject_id === query.get('subject')),
    )
    .toSorted((a, b) => a.exam.date.localeCompare(b.exam.date))
  const found = new Map<string, MistakeRow & { subject_id: string; isRight: boolean }>()
  for (const { row, exam } of tries)
    for (const [at, question] of exam.paper.questions.entries()) {
      const score = Number(row.grades[question.id]?.score)
      const maximum = Number(question.points)
      const attempt = {
        exam_id: String(exam.id),
        title: exam.title,
        date: exam.date,
        number: at + 1,
        score,
        maximum,
        answer: row.answers[question.id] ?? ('' as ExamAnswer),
        comment: row.grades[question.id]?.comment ?? '',
      }
      const attempts = [...(found.get(question.id)?.attempts ?? []), attempt]
      const isRight = score === maximum
      found.set(question.id, {
        id: question.id,
        version: exam.revision,
        participant_id: uuidOf(row.id),
        question,
        passages: exam.paper.passages,
        subject_id: exam.subject_id,
        subject_name: exam.subject_name,
        unit: question.unit ?? '',
        date: exam.date,
        exam_title: exam.title,
        number: at + 1,
        status: isRight ? 'resolved' : score ? 'partial' : 'wrong',
        attempts,
        isRight: attempts.every((one) => one.score === one.maximum),
      })
    }
  return [...found.values()]
}
function review(call: Call) {
  const all = mistakesOf(call)
  const mistakes = all.filter(({ isRight }) => !isRight)
  const count = (status: string) => mistakes.filter((row) => row.status === status).length
  const units = new Map<string, MistakeUnit>()
  for (const { subject_id, subject_name, unit, status } of all) {
    const key = `${subject_id}/${unit}`
    const one = units.get(key) ?? {
      subject_id,
      subject_name,
      unit,
      correct: 0,
      total: 0,
      wrong: 0,
      partial: 0,
    }
    one.total++
    one[status === 'resolved' ? 'correct' : status]++
    units.set(key, one)
  }
  const rows = mistakes.map(({ isRight, ...row }) => ({ ...row, text: row.question.body }))
  const answer = new Table(rows as never[]).page(call.query, {
    search: ['text', 'exam_title'],
    filters: {
      unit: (row: MistakeRow, value: string) => row.unit === (value === '__unclassified__' ? '' : value),
      status: (row: MistakeRow, value: string) =>
        value === 'all' || (value === 'pending' ? row.status !== 'resolved' : row.status === value),
    },
  })
  return {
    ...answer,
    units: [...units.values()],
    counts: { wrong: count('wrong'), partial: count('partial'), resolved: count('resolved') },
    total_questions: all.length,
  }
}

/** Picture in the sample questions. */
const SAMPLE_PICTURE =
  '<svg xmlns="http://www.w3.org/2000/svg" width="480" height="160"><rect width="480" height="160" fill="#f4f4f5"/><circle cx="90" cy="84" r="42" fill="#ef4444"/><rect x="180" y="60" width="90" height="12" fill="#a16207"/><rect x="188" y="72" width="8" height="50" fill="#a16207"/><rect x="254" y="72" width="8" height="50" fill="#a16207"/><ellipse cx="370" cy="88" rx="34" ry="44" fill="#84cc16"/></svg>'

/** Removes the time of the last change: it is used only for sorting. */
const told = <Row extends { changed_at?: number }>({ changed_at, ...question }: Row) => question

export default ((on) => {
  const root = '/exam-builder/'
  on(`GET ${root}settings/`, settings)
  on(`GET ${root}members/`, listCandidates)

  on(`GET ${root}exams/`, (call) => {
    const isArchived = call.query.get('archived') === 'true'
    const rows = call.rows(exams).rows.filter(({ archived }) => archived === isArchived)
    return new Table(rows).page(call.query, {
      search: ['title'],
      view: shownExam(call),
      filters: {
        state: true,
        member: (row: { id: string }, value: string) =>
          participantsOf(call, row.id).some(({ member_id }) => String(member_id) === value),
        lesson_context: (row: { lesson_ids: number[] }, value: string) =>
          row.lesson_ids.includes(Number(value)),
      },
    })
  })
  on(`POST ${root}exams/`, (call) => {
    // Create the sample participants first: they are made for all exams that exist when they are first read.
    void call.rows(participants)
    const made = call.rows(exams).add({ ...newExam, ...examValues(call), owner_id: ownMembership(call) })
    addMembers(call, made, call.body.member_ids)
    record(call, 'exam_created', made.id)
    return { id: String(made.id) }
  })
  const one = `${root}exams/{id}/`
  on(`GET ${one}`, (call) => shownExam(call)(examOf(call)))
  on(`PATCH ${one}`, (call) => {
    const exam = currentExam(call, call.body.revision)
    Object.assign(exam, examValues(call), { id: exam.id, revision: exam.revision + 1, state: exam.state })
    record(call, 'draft_saved')
    return { id: call.id }
  })
  on(`POST ${one}action/`, act)
  on(`GET ${one}history/`, (call) => {
    const rows = call.rows(examEvents).rows.filter(({ exam }) => String(exam) === call.id)
    return new Table(rows.toReversed()).page(call.query)
  })
  on(`POST ${one}export/`, (call) => pdf(`Exam ${call.id}`))

  on(`GET ${one}participants/`, (call) => {
    const rows = participantsOf(call, call.id).map(shownParticipant(call))
    return new Table(rows as never[]).page(call.query, {
      search: ['name', 'member_number'],
      filters: {
        state: true,
        participant: (row: { id: string }, id: string) => row.id === id,
        pending: (row: ExamParticipant, value: string) =>
          value !== 'true' || (row.state === 'submitted' && row.score === null),
      },
    })
  })
  on(`POST ${one}participants/`, (call) => {
    addMembers(call, currentExam(call, call.body.revision), call.body.member_ids)
  })
  on(`PATCH ${one}participants/`, actOnParticipants)
  on(`POST ${one}publish/`, publish)
  on(`POST ${one}notifications/`, notify)
  on(`POST ${one}correction/`, correct)
  on(`POST ${one}transfer/`, transfer)

  on(`GET ${root}questions/`, (call) => {
    const isArchived = call.query.get('archived') === 'true'
    const rows = call.rows(savedQuestions).rows.filter(({ archived }) => archived === isArchived)
    const latest = rows.toSorted((a, b) => (b.changed_at ?? 0) - (a.changed_at ?? 0))
    const { results, ...page } = new Table(latest).page(call.query, {
      search: ['body', 'unit'],
      filters: { subject: (row: { subject_id: string }, value: string) => row.subject_id === value },
      view: ({ changed_at, ...row }) => ({
        ...row,
        id: String(row.id),
        body: row.content.body,
        type: row.content.type,
        can_edit: row.can_edit && canAccess(call, TOOL, 'write'),
      }),
    })
    // These fields are used only for sorting the list.
    return { ...page, results: results.map(({ body, type, ...row }) => row) }
  })
  on(`POST ${root}questions/`, (call) => {
    const { id, revision, ...values } = call.body
    const changed_at = call.world.now.getTime()
    const made = { archived: false, ...values, ...subjectOf(call, call.body), can_edit: true, changed_at }
    return told(call.rows(savedQuestions).add(made))
  })
  on(`PATCH ${root}questions/{id}/`, (call) => {
    const { id, ...values } = call.body
    const changed_at = call.world.now.getTime()
    const changes = { ...values, ...subjectOf(call, call.body), changed_at }
    return told(call.rows(savedQuestions).change(call.id, changes))
  })
  on(`POST ${root}questions/check/`, ({ body: { content, answer } }) => ({
    score: pointsFor(content, answer),
    maximum: content.points,
  }))
  on(`POST ${root}assets/`, async (call) => {
    const given = call.body.file as File
    const id = call.world.uuid()
    const bytes = new Uint8Array(await given.arrayBuffer())
    call.world.files.set(id, { bytes, type: given.type, name: given.name })
    return { id }
  })
  on(`GET ${root}assets/{id}/`, (call) => {
    if (call.id === 'sample') return file(SAMPLE_PICTURE, 'image/svg+xml')
    const { bytes, type } = found(call.world.files.get(call.id))
    return file(bytes as Uint8Array<ArrayBuffer>, type)
  })

  on(`GET ${root}attempts/`, (call) => {
    const own = ownMembers(call)
    const rows = call.rows(participants).rows.flatMap((row) => {
      const exam = call.rows(exams).get(row.exam)
      if (!own.has(row.member_id) || exam.state === 'draft' || exam.archived) return []
      const { title, date, mode } = exam
      const { name } = call.rows(members).get(row.member_id)
      return [{ id: uuidOf(row.id), title, name, date, mode, state: row.state, published: !!row.published }]
    })
    return new Table(rows as never[]).page(call.query)
  })
  on(`GET ${root}attempts/{id}/`, (call) => shownAttempt(call, attemptOf(call)))
  on(`POST ${root}attempts/{id}/`, answerAttempt)
  on(`GET ${root}attempts/{id}/pdf/`, (call) => pdf(`Result ${attemptOf(call).id}`))

  on(`GET ${root}review/`, review)
  on(`GET ${root}review/members/`, (call) => {
    const graded = call.rows(participants).rows.filter(({ confirmed }) => confirmed)
    const known = new Set(graded.map(({ member_id }) => member_id))
    return listCandidates(call, ({ id }) => known.has(id))
  })
  on(`POST ${root}review/draft/`, (call) => {
    const { questions: wanted, title, date, mode, lesson_ids, member } = call.body
    const chosen = wanted as { id: string; version: number; participant_id: string }[]
    const found = chosen.map(({ id, version, participant_id }) => {
      const exam = call.rows(exams).get(call.rows(participants).get(numberOf(participant_id)).exam)
      if (exam.revision !== version) fail(409, '선택한 뒤 변경된 문제가 있습니다.')
      const question = exam.paper.questions.find((one) => one.id === id)!
      return { question, passages: exam.paper.passages }
    })
    const used = new Set(found.map(({ question }) => question.passage_id))
    const passages = found.flatMap((one) => one.passages).filter(({ id }) => used.has(id))
    const made = call.rows(exams).add({
      ...newExam,
      owner_id: ownMembership(call),
      title,
      date,
      mode,
      lesson_ids,
      paper: {
        questions: found.map(({ question }) => question),
        passages: [...new Map(passages.map((passage) => [passage.id, passage])).values()],
      },
    })
    addMembers(call, made, [Number(member)])
    return { id: String(made.id) }
  })
}) satisfies Subsystem
