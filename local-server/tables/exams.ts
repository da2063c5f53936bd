import { createQuestion, totalPoints } from '../../src/extensions/exam-builder/questions'
import type {
  AttemptRecord,
  ExamAnswer,
  ExamAnswers,
  ExamGrade,
  ExamHistoryEvent,
  ExamParticipant,
  ExamQuestion,
  ExamRecord,
  ExamStatistic,
  QuestionType,
  SavedQuestion,
} from '../../src/extensions/exam-builder/records'
import type { Call } from '../core/server'
import { table } from '../core/store'
import { uuidOf } from '../core/uuid'
import { canAccess, isBound } from './centers'
import { evaluatorNames, ownMembership } from './extensions'
import { members } from './members'

const TOOL = 'exam-builder'
const MINUTE = 60_000

let serial = 0
const question = (type: QuestionType, body: string, more: Partial<ExamQuestion> = {}): ExamQuestion => ({
  ...createQuestion(type),
  id: uuidOf(900_000 + ++serial),
  body: `<p>${body}</p>`,
  ...more,
})
const choices = (...texts: string[]) => texts.map((text, at) => ({ id: `c${at + 1}`, text }))
const PASSAGE = {
  id: uuidOf(800_001),
  title: '다음 글을 읽고 물음에 답하세요.',
  body: '<p>Mina gets up at <strong>seven</strong>. She walks to school with her brother. After school, she practises taekwondo for two hours.</p>',
  images: [],
}
/** One question of each kind. */
const QUESTIONS = [
  question('choice', 'When does Mina get up?', {
    passage_id: PASSAGE.id,
    points: '5',
    choices: choices('At six', 'At seven', 'At eight', 'At nine'),
    solutions: ['c2'],
    explanation: '<p>첫 문장에 답이 있습니다.</p>',
  }),
  question('multiple', '다음 중 <em>과일</em>을 모두 고르세요.', {
    points: '5',
    choices: choices('apple', 'desk', 'pear', 'window'),
    solutions: ['c1', 'c3'],
    images: [{ id: 'sample', alt: '과일과 물건' }],
  }),
  question('ox', 'Mina walks to school alone.', { passage_id: PASSAGE.id, points: '2', solutions: ['x'] }),
  question('short', "'사과'를 영어로 쓰세요.", {
    points: '3',
    solutions: ['apple', 'an apple'],
    case_sensitive: false,
  }),
  question('essay', '오늘 하루를 세 문장으로 쓰세요.', {
    points: '5',
    explanation: '<p>문장마다 주어와 동사를 확인합니다.</p>',
  }),
]

const WORDS =
  '사과 apple/배 pear/물 water/책 book/문 door/창문 window/의자 chair/책상 desk/연필 pencil/학교 school/친구 friend/가족 family/아침 morning/저녁 evening/여름 summer/겨울 winter/비 rain/눈 snow/바람 wind/하늘 sky/바다 sea/산 mountain/강 river/나무 tree/꽃 flower/새 bird/물고기 fish/고양이 cat/말 horse/소 cow/빵 bread/우유 milk/달걀 egg/손 hand/발 foot/머리 head/눈썹 eyebrow/무릎 knee/어깨 shoulder/허리띠 belt/도복 uniform/발차기 kick/인사 greeting/연습 practice'
const WORD_QUESTIONS = WORDS.split('/').map((pair) => {
  const [korean, english] = pair.split(' ') as [string, string]
  return question('short', `'${korean}'의 영어 단어를 쓰세요.`, { unit: '단어', solutions: [english] })
})
/** Returns the words of an exam. Half of them appear again in the next one. */
const wordsOf = (exam: number) => WORD_QUESTIONS.slice((exam * 4) % 40, ((exam * 4) % 40) + 8)

export type ExamRowRecord = Omit<
  ExamRecord,
  'id' | 'owner_name' | 'can_manage' | 'closed' | 'question_count' | 'counts' | 'maximum' | 'statistics'
> & { id: number; owner_id: number }

export const newExam = {
  title: '',
  date: '',
  subject_id: '1',
  subject_name: '영어',
  scope: '',
  instructions: '',
  mode: 'online' as const,
  starts_at: null,
  ends_at: null,
  limit_minutes: null,
  lesson_ids: [],
  revision: 1,
  state: 'draft' as const,
  archived: false,
  owner_id: 900,
  paper: { questions: [], passages: [] },
}

export const exams = table<ExamRowRecord>('exams', (make) => {
  const now = Date.parse(`${make.today}T00:00Z`)
  const at = (minutes: number) => new Date(now + minutes * MINUTE).toISOString()
  const exam = (id: number, title: string, more: Partial<ExamRowRecord> = {}): ExamRowRecord => ({
    ...newExam,
    id,
    title,
    date: make.day(-5 * (id - 1)),
    state: 'closed',
    scope: '1~3단원',
    instructions: '조용한 곳에서 풀어 주세요.\n모르는 문제는 표시해 두고 넘어가도 됩니다.',
    paper: { questions: QUESTIONS, passages: [PASSAGE] },
    ...more,
  })
  return [
    exam(1, '12월 영어 단원 평가', { state: 'open', limit_minutes: 40 }),
    exam(2, '1월 영어 단어시험', { state: 'draft', date: make.day(7) }),
    exam(3, '온라인 단어시험', { grade_exam_id: '3' }),
    exam(4, '종이 듣기 평가', { state: 'open', mode: 'paper' }),
    exam(5, '주말 시범단 준비반 영어 독해와 작문 종합 점검을 위한 긴 이름의 시험', {
      state: 'open',
      starts_at: at(-3 * 24 * 60),
      ends_at: at(-24 * 60),
      lesson_ids: [2],
    }),
    exam(6, '취소된 시험', { state: 'cancelled' }),
    exam(7, '작성을 시작한 시험', { state: 'draft', paper: { questions: [], passages: [] } }),
    exam(8, '지난해 기말 평가', { archived: true }),
    ...Array.from({ length: 18 }, (_, place) =>
      exam(place + 9, `${12 - (place % 12)}월 복습 시험`, {
        paper: { questions: [...QUESTIONS, ...wordsOf(place)], passages: [PASSAGE] },
      }),
    ),
  ]
})

export interface ParticipantRow {
  id: number
  exam: number
  /** Changes when employees need to look at the attempt again, but not with every answer that a member saves. */
  revision: number
  saves: number
  member_id: number
  state: ExamParticipant['state']
  evaluator_id: number | null
  /** The account that started the attempt. */
  account: number | null
  actor_name: string
  deadline: string | null
  answers: ExamAnswers
  flags: string[]
  grades: Record<string, ExamGrade>
  comment: string
  confirmed: boolean
  /** `kept` is the old result, which families read until a correction is published. */
  published: { review: boolean; kept?: AttemptRecord['result'] } | null
  published_at: string | null
  needs_publish: boolean
  needs_transfer: boolean
}
export const newParticipant = (exam: ExamRowRecord, member_id: number): Omit<ParticipantRow, 'id'> => ({
  exam: exam.id,
  revision: 1,
  saves: 0,
  member_id,
  state: 'assigned',
  evaluator_id: null,
  account: null,
  actor_name: '',
  deadline: null,
  answers: {},
  flags: [],
  grades: Object.fromEntries(exam.paper.questions.map(({ id }) => [id, { score: '', comment: '' }])),
  comment: '',
  confirmed: false,
  published: null,
  published_at: null,
  needs_publish: false,
  needs_transfer: false,
})

/** Returns the points for an answer as text, or '' if an employee has to grade it. */
export function pointsFor(of: ExamQuestion, answer: ExamAnswer | undefined) {
  const given = [answer ?? ''].flat().filter((one) => one.trim())
  if (of.all_correct) return of.points
  if (!given.length) return '0'
  if (of.type === 'essay') return ''
  const read = (text: string) => (of.case_sensitive ? text.trim() : text.trim().toLowerCase())
  const isRight =
    of.type === 'short'
      ? of.solutions.some((text) => read(text) === read(given[0]!))
      : given.length === of.solutions.length && given.every((id) => of.solutions.includes(id))
  return isRight ? of.points : '0'
}
export function submit(exam: ExamRowRecord, row: ParticipantRow) {
  Object.assign(row, { state: 'submitted', deadline: null, revision: row.revision + 1 })
  if (exam.mode === 'paper') return
  row.grades = Object.fromEntries(
    exam.paper.questions.map((one) => [one.id, { score: pointsFor(one, row.answers[one.id]), comment: '' }]),
  )
}
export function scoreOf({ paper }: ExamRowRecord, { state, grades }: ParticipantRow) {
  const scores = paper.questions.map(({ id }) => grades[id]?.score ?? '')
  if (state !== 'submitted' || scores.some((score) => score === '')) return null
  return totalPoints(scores.map((score) => ({ points: String(score) })))
}

const ANSWERS: ExamAnswer[] = [
  'c2',
  ['c1', 'c3'],
  'x',
  'Apple',
  'I got up at seven. I ate breakfast. I went to school.',
]
const WRONG: ExamAnswer[] = ['c3', ['c1'], 'o', 'aple', '']

export const participants = table<ParticipantRow>('exam participants', (make) => {
  const people = make.rows(members).rows
  let id = 0
  return make.rows(exams).rows.flatMap((exam) => {
    if (exam.id === 7) return []
    return people.slice(0, exam.id === 1 ? 60 : 18).map((member, at): ParticipantRow => {
      const row = { ...newParticipant(exam, member.id), id: ++id }
      if (exam.state === 'draft') return row
      const isDone = exam.state === 'closed'
      const state = isDone
        ? at === 4
          ? 'absent'
          : 'submitted'
        : (['submitted', 'assigned', 'active', 'submitted', 'exempt'] as const)[at % 5]!
      // The sample family's children haven't taken the newest exam yet.
      if (!isDone && [12, 15].includes(member.id)) return row
      if (state === 'submitted' || state === 'active') {
        row.account = 100 + member.id
        row.actor_name = `${member.name} 보호자`
        if (exam.mode === 'online')
          for (const [place, one] of exam.paper.questions.entries())
            row.answers[one.id] =
              ((at + place) % 4 ? ANSWERS : WRONG)[place] ??
              ((at + place + (exam.id >> 1)) % 2 ? one.solutions[0]! : '')
      }
      if (state === 'submitted') submit(exam, row)
      row.state = exam.state === 'cancelled' ? 'cancelled' : state
      if (state === 'active')
        row.deadline = exam.ends_at ?? new Date(Date.parse(`${make.today}T14:59Z`)).toISOString()
      if (!isDone || state !== 'submitted') return row
      for (const grade of Object.values(row.grades)) if (grade.score === '') grade.score = '4'
      const isPublished = exam.id !== 3 || at % 3 > 0
      return {
        ...row,
        confirmed: true,
        comment: at % 3 ? '' : '듣기를 조금 더 연습해요.',
        published: isPublished ? { review: at % 2 === 0 } : null,
        published_at: isPublished ? `${exam.date}T09:00:00Z` : null,
        needs_publish: isPublished && at === 5,
        needs_transfer: exam.id === 3 && at === 6,
      }
    })
  })
})

export const examEvents = table<ExamHistoryEvent & { exam: number }>('exam events', (make) => [
  {
    id: 1,
    exam: 1,
    action: 'exam_created',
    actor: '김대표',
    created_at: `${make.day(-2)}T01:00:00Z`,
    data: {},
  },
  { id: 2, exam: 1, action: 'open', actor: '김대표', created_at: `${make.day(-1)}T01:00:00Z`, data: {} },
])

export const savedQuestions = table<
  Omit<SavedQuestion, 'id' | 'revision'> & { id: number; revision: number; changed_at?: number }
>('saved questions', (make) =>
  make.list(24, (id) => {
    const content = QUESTIONS[id % QUESTIONS.length]!
    return {
      id,
      subject_id: String(1 + (id % 2)),
      subject_name: ['영어', '수학'][id % 2]!,
      unit: id % 3 ? `${1 + (id % 4)}단원` : '',
      content: { ...content, passage: content.passage_id ? PASSAGE : null },
      archived: id % 9 === 8,
      revision: 1,
      can_edit: id % 5 !== 4,
    }
  }),
)

export const participantsOf = (call: Call, exam: unknown) =>
  call.rows(participants).rows.filter((row) => String(row.exam) === String(exam))

/** Milliseconds after the deadline in which answers are still accepted, because they may have been sent in time. */
const GRACE = 10_000
/** Submits an attempt whose time has run out by the server's clock, even if the device doesn't. */
export function settle(call: Call, exam: ExamRowRecord, row: ParticipantRow) {
  if (row.state === 'active' && row.deadline && Date.parse(row.deadline) + GRACE <= call.world.now.getTime())
    submit(exam, row)
  return row
}
export const isClosed = (call: Call, { state, ends_at }: ExamRowRecord) =>
  state === 'closed' || (state === 'open' && !!ends_at && new Date(ends_at) <= call.world.now)

/** Tells whether a member with extra time can still start the exam. */
export const isLetIn = (call: Call, { state }: ExamRowRecord, row: ParticipantRow) =>
  ['open', 'closed'].includes(state) &&
  row.state === 'assigned' &&
  !!row.deadline &&
  new Date(row.deadline) > call.world.now

export function shownParticipant(call: Call) {
  const people = new Map(call.rows(members).rows.map((member) => [member.id, member]))
  const canGrade = canAccess(call, TOOL, 'conduct')
  return (given: ParticipantRow): ExamParticipant => {
    const exam = call.rows(exams).get(given.exam)
    const {
      id,
      account,
      flags,
      deadline,
      published,
      evaluator_id,
      saves,
      exam: _,
      ...row
    } = settle(call, exam, given)
    const member = people.get(row.member_id)
    return {
      ...row,
      id: uuidOf(id),
      name: member?.name ?? '',
      member_name: member?.name ?? '',
      member_number: String(member?.member_id ?? ''),
      linked: !!member?.linked_users?.length,
      score: scoreOf(exam, given),
      can_edit: canGrade && exam.state !== 'cancelled',
    }
  }
}

function statisticsOf({ paper }: ExamRowRecord, rows: ParticipantRow[]): ExamStatistic[] {
  const submitted = rows.filter(({ state }) => state === 'submitted')
  return paper.questions.map(({ id, type, points }) => {
    const scores = submitted.flatMap(({ grades }) =>
      (grades[id]?.score ?? '') === '' ? [] : [Number(grades[id]!.score)],
    )
    const mean = scores.reduce((sum, one) => sum + one, 0) / scores.length
    const right = scores.filter((score) => score === Number(points)).length
    return {
      id,
      correct_rate: scores.length && type !== 'essay' ? Math.round((right / scores.length) * 100) : null,
      mean: scores.length ? Math.round(mean * 10) / 10 : null,
      graded: scores.length,
      submitted: submitted.length,
      pending: submitted.length - scores.length,
    }
  })
}

export function shownExam(call: Call) {
  const changes = ['write', 'conduct'].some((right) => canAccess(call, TOOL, right))
  const staff = evaluatorNames(call)
  return (exam: ExamRowRecord): ExamRecord => {
    const { owner_id, ...row } = exam
    const people = participantsOf(call, exam.id).map((one) => settle(call, exam, one))
    const count = (test: (one: ParticipantRow) => unknown) => people.filter(test).length
    return {
      ...row,
      id: String(row.id),
      owner_name: staff.get(owner_id) ?? '',
      can_manage: changes && (!isBound(call, TOOL) || owner_id === ownMembership(call)),
      // The exam stays open while somebody with extra time is writing or can still start.
      closed:
        isClosed(call, exam) && !people.some((one) => one.state === 'active' || isLetIn(call, exam, one)),
      question_count: row.paper.questions.length,
      maximum: totalPoints(row.paper.questions),
      counts: {
        total: people.length,
        active: count(({ state }) => state === 'active'),
        submitted: count(({ state }) => state === 'submitted'),
        pending: count((one) => one.state === 'submitted' && scoreOf(exam, one) === null),
        confirmed: count(({ confirmed }) => confirmed),
      },
      statistics: statisticsOf(exam, people),
    }
  }
}

/** Returns the revision that the member's device uses. It changes with every saved answer. */
export const attemptRevision = ({ revision, saves }: ParticipantRow) => revision + saves

/** Returns a member's exam as the member and guardians may see it: without solutions until they are published. */
export function shownAttempt(call: Call, row: ParticipantRow): AttemptRecord {
  const exam = call.rows(exams).get(row.exam)
  settle(call, exam, row)
  const member = call.rows(members).get(row.member_id)
  const { title, subject_name, instructions, limit_minutes, starts_at, ends_at, mode, paper } = exam
  const withoutSolutions = {
    passages: paper.passages,
    questions: paper.questions.map((one) => ({
      ...one,
      solutions: [],
      explanation: '',
      explanation_images: [],
    })),
  }
  const hasBegun = row.state === 'active' || row.state === 'submitted'
  return {
    user_id: call.user,
    owns_attempt: row.account === call.user,
    actor_name: row.actor_name,
    name: member.name,
    title,
    subject: subject_name,
    instructions,
    question_count: paper.questions.length,
    maximum: totalPoints(paper.questions),
    limit_minutes,
    starts_at,
    ends_at,
    mode,
    exam_state: isClosed(call, exam) ? 'closed' : exam.state,
    state: row.state,
    enabled: true,
    deadline: row.deadline,
    server_time: call.world.now.toISOString(),
    revision: attemptRevision(row),
    answers: row.answers,
    flags: row.flags,
    paper: hasBegun && mode === 'online' ? withoutSolutions : { questions: [], passages: [] },
    result: publishedResult(exam, row),
  }
}

function publishedResult(exam: ExamRowRecord, row: ParticipantRow): AttemptRecord['result'] {
  if (!row.published || row.published.kept) return row.published?.kept ?? null
  const { review } = row.published
  return {
    id: uuidOf(row.id),
    score: scoreOf(exam, row) ?? 0,
    maximum: totalPoints(exam.paper.questions),
    comment: row.comment,
    review,
    paper: review ? exam.paper : { questions: [], passages: [] },
    grades: review ? row.grades : {},
    answers: review ? row.answers : {},
  }
}
/** Keeps the published result before a correction: families read the new one only after it has been published. */
export function keepPublished(exam: ExamRowRecord, row: ParticipantRow) {
  if (row.published) row.published = { ...row.published, kept: publishedResult(exam, row) }
}
