import {
  createGradeExam,
  createGradeScore,
  createGradeSubject,
} from '../../src/extensions/grade-management/grades'
import type {
  GradeCatalogueSubject,
  GradeEntry,
  GradeExam,
  GradeExamStatistics,
  GradeHistoryEvent,
  GradeResult,
  GradeScore,
  GradeSubject,
} from '../../src/extensions/grade-management/records'
import type { Call } from '../core/server'
import { table, type ListRules } from '../core/store'
import { uuidOf } from '../core/uuid'
import { canAccess, isBound } from './centers'
import { employeeOf } from './employees'
import { exams, participants, scoreOf } from './exams'
import { evaluatorNames } from './extensions'
import { members } from './members'

const TOOL = 'grade-management'
const CATALOGUE = ['영어', '수학', '국어', '과학', '한문']

export const gradeSubjects = table<Omit<GradeCatalogueSubject, 'id'> & { id: number }>('grade subjects', () =>
  CATALOGUE.map((name, at) => ({ id: at + 1, name, archived: name === '한문', revision: 1 })),
)

const subject = (name: string, more: Partial<GradeSubject> = {}): GradeSubject => ({
  ...createGradeSubject(),
  id: String(CATALOGUE.indexOf(name) + 1),
  name,
  ...more,
})
const BANDS = [
  { grade: 'A', min: '90' },
  { grade: 'B', min: '70' },
  { grade: 'C', min: '0' },
]
const SCHOOL = { school: '한빛초등학교', grade: '5학년', term: '2학기', provider: '', scope: '' }

type GradeExamRow = Omit<GradeExam, 'id' | 'owner_name' | 'can_manage' | 'counts' | 'statistics'> & {
  id: number
}

export const gradeExams = table<GradeExamRow>('grade exams', (make) => {
  const plain = createGradeExam({ today: make.today, membership_id: 900 })
  const exam = (id: number, title: string, more: Partial<GradeExamRow> = {}): GradeExamRow => ({
    ...plain,
    id,
    title,
    date: make.day(-7 * (id - 1)),
    subjects: [subject('영어')],
    state: 'closed',
    revision: 1,
    lesson_ids: [],
    source_id: '',
    ...more,
  })
  const weekly = { details: { ...plain.details, scope: '중급 영어 주간시험' }, family_exam_id: '8' }
  return [
    exam(1, '12월 학력 평가', {
      state: 'open',
      options: { total: true, ranking: true },
      subjects: [
        subject('영어', { mode: 'both', bands: BANDS, scope: '중급 단어 1~5과' }),
        subject('수학'),
        subject('국어', { mode: 'grade' }),
      ],
    }),
    exam(2, '2학기 기말고사', {
      state: 'open',
      kind: 'school',
      details: SCHOOL,
      subjects: [
        subject('수학', { mode: 'both', extra_fields: ['official_rank', 'population', 'official_average'] }),
        subject('과학', { extra_fields: ['percentile'] }),
      ],
    }),
    exam(3, '온라인 단어시험', {
      state: 'open',
      date: make.rows(exams).get(3).date,
      subjects: [subject('영어', { max: '20' })],
      source_id: 'exam-builder:3',
    }),
    exam(4, '주말 시범단 준비반 상반기 종합 학력 진단과 다음 학기 반 편성을 위한 시험', { lesson_ids: [2] }),
    exam(5, '영어 주간시험 4회', weekly),
    exam(6, '영어 주간시험 3회', weekly),
    exam(7, '영어 주간시험 2회', weekly),
    exam(8, '영어 주간시험 1회', { ...weekly, family_exam_id: '' }),
    exam(9, '취소된 모의고사', { state: 'cancelled', kind: 'mock' }),
    exam(10, '1월 반 편성 시험', { state: 'open', date: make.day(7) }),
    ...Array.from({ length: 16 }, (_, at) => exam(at + 11, `${12 - (at % 12)}월 월말 평가`)),
  ]
})

export type GradeEntryRow = Pick<
  GradeEntry,
  'revision' | 'member_id' | 'state' | 'answers' | 'comment' | 'internal_note' | 'evaluator_id'
> & {
  id: number
  exam: number
  published_at: string | null
  /** The result that families read, and its revision. */
  published: GradeResult | null
  published_revision?: number
}

/** Returns a sample result in the format that the form sends: scores are texts. */
function typedScore(of: GradeSubject, score: number): GradeScore {
  const rounded = Math.min(Number(of.max), score)
  const earned = of.bands.find(({ min }) => rounded >= Number(min))?.grade
  const official = Object.fromEntries(of.extra_fields.map((field, at) => [field, String(20 + at * 40)]))
  return {
    ...createGradeScore(),
    ...official,
    status: 'scored',
    score: of.mode === 'grade' ? null : String(rounded),
    grade: of.mode === 'score' ? '' : (earned ?? of.grades[score % of.grades.length]!),
  }
}

export const newGradeEntry = (exam: GradeExamRow, member_id: number): Omit<GradeEntryRow, 'id'> => ({
  exam: exam.id,
  revision: 1,
  member_id,
  state: 'empty',
  answers: Object.fromEntries(exam.subjects.map(({ id }) => [id, createGradeScore()])),
  comment: '',
  internal_note: '',
  evaluator_id: null,
  published_at: null,
  published: null,
})

export const gradeEntries = table<GradeEntryRow>('grade entries', (make) => {
  const people = make.rows(members).rows
  const online = make.rows(exams).get(3)
  const points = new Map(
    make
      .rows(participants)
      .rows.flatMap((one) => (one.exam === 3 ? [[one.member_id, scoreOf(online, one)]] : [])),
  )
  let id = 0
  return make.rows(gradeExams).rows.flatMap((exam) => {
    const count = { 1: people.length, 2: 24, 10: 0 }[exam.id] ?? 18
    return people.slice(0, count).map((member, at): GradeEntryRow => {
      const row = { ...newGradeEntry(exam, member.id), id: ++id }
      const isDone = !['open'].includes(exam.state) || exam.id === 3
      // The newest exam has only a few results: one confirmed, one started, one absent, one published and corrected since.
      const isIn = isDone || at < 5 || exam.id === 2
      if (!isIn) return row
      for (const [place, of] of exam.subjects.entries()) {
        const usual = at === 3 ? null : 62 + ((at * 7 + place * 5 + exam.id * 3) % 39)
        const score = exam.source_id ? points.get(member.id) : usual
        row.answers[of.id] =
          score == null
            ? { ...createGradeScore(), status: 'absent', reason: '가족 여행' }
            : typedScore(of, score)
      }
      if (at === 1 && !isDone) row.answers[exam.subjects.at(-1)!.id] = createGradeScore()
      row.state = at === 1 && !isDone ? 'draft' : 'confirmed'
      row.comment = at % 3 ? '' : '꾸준히 복습한 결과가 보입니다.'
      row.internal_note = at % 5 ? '' : '보호자 상담 예정'
      if (exam.state === 'cancelled' || (!isDone && at !== 4)) return row
      row.published = resultOf(row, exam, member.name, member.member_id)
      row.published_at = `${exam.date}T09:00:00Z`
      row.published_revision = isDone ? 1 : 0
      return row
    })
  })
})

export const gradeEvents = table<GradeHistoryEvent & { exam: number }>('grade events', (make) => [
  {
    id: 1,
    exam: 1,
    action: 'exam_created',
    actor: '김대표',
    at: `${make.day(-2)}T01:00:00Z`,
    data: {},
  },
])

/** Returns the sum and average of the scored subjects, or `null` if the exam doesn't show them. */
function totalOf({ subjects, options }: GradeExamRow, answers: GradeEntryRow['answers']) {
  const scored = subjects.filter(({ id }) => answers[id]?.status === 'scored' && answers[id]?.score)
  if (!options.total || !scored.length) return null
  const sum = (numbers: number[]) => numbers.reduce((all, one) => all + one, 0)
  const total = sum(scored.map(({ id }) => Number(answers[id]!.score)))
  return {
    total,
    maximum: sum(scored.map(({ max }) => Number(max))),
    average: Math.round((total / scored.length) * 10) / 10,
  }
}

function resultOf(row: GradeEntryRow, exam: GradeExamRow, name: string, number: unknown): GradeResult {
  const { title, date, kind, details, subjects } = exam
  return {
    title,
    date,
    kind,
    details,
    subjects,
    name,
    member_number: String(number ?? ''),
    answers: row.answers,
    total: totalOf(exam, row.answers),
    comment: row.comment,
    state: row.state,
  }
}

export const entriesOfExam = (call: Call, exam: unknown) =>
  call.rows(gradeEntries).rows.filter((row) => String(row.exam) === String(exam))

/** Returns an entry as employees read it. */
export function shownGradeEntry(call: Call) {
  const people = new Map(call.rows(members).rows.map((member) => [member.id, member]))
  const canPublish = canAccess(call, TOOL, 'publish')
  return ({ id, exam: examId, published_revision, ...row }: GradeEntryRow): GradeEntry => {
    const exam = call.rows(gradeExams).get(examId)
    const member = people.get(row.member_id)
    // Subjects that joined the exam later begin empty.
    const answers = {
      ...Object.fromEntries(exam.subjects.map((one) => [one.id, createGradeScore()])),
      ...row.answers,
    }
    const result = resultOf(
      { ...row, answers, id, exam: examId },
      exam,
      member?.name ?? '',
      member?.member_id,
    )
    return {
      ...row,
      answers,
      id: uuidOf(id),
      member_name: result.name,
      member_number: result.member_number,
      member_status: member?.status ?? '',
      can_edit: exam.state !== 'cancelled' && canAccess(call, TOOL, 'write'),
      can_publish: canPublish && row.state === 'confirmed',
      needs_publish: !!row.published && published_revision !== row.revision,
      result,
      // An empty record, until the result is published.
      published: (row.published ? { ...row.published, id: uuidOf(id) } : {}) as GradeResult,
    }
  }
}

export function publishGrade(call: Call, row: GradeEntryRow, options: Record<string, boolean>) {
  const { result } = shownGradeEntry(call)(row)
  row.published = publicResult(result, options)
  row.published_revision = row.revision
  row.published_at = call.world.now.toISOString()
}
/** Returns the part of a result that families will see. */
export function publicResult(result: GradeResult, { comment, official_rank }: Record<string, boolean>) {
  const isRank = (field: string) => ['official_rank', 'population'].includes(field)
  return {
    ...result,
    comment: comment ? result.comment : '',
    subjects: result.subjects.map((one) => ({
      ...one,
      extra_fields: one.extra_fields.filter((field) => official_rank || !isRank(field)),
    })),
  }
}

export function statisticsOf(exam: GradeExamRow, rows: GradeEntryRow[]): GradeExamStatistics {
  return {
    scope: exam.details.scope || exam.title,
    provisional: rows.some(({ state }) => state !== 'confirmed'),
    subjects: exam.subjects.map(({ id, name }) => {
      const scores = rows.flatMap((row) => {
        const { status, score } = row.answers[id] ?? createGradeScore()
        return status === 'scored' && score ? [{ entry: uuidOf(row.id), score: Number(score) }] : []
      })
      const values = scores.map(({ score }) => score)
      const mean = values.reduce((all, one) => all + one, 0) / values.length
      const rankOf = (score: number) => 1 + values.filter((other) => other > score).length
      return {
        id,
        name,
        mean: values.length ? Math.round(mean * 10) / 10 : null,
        max: values.length ? Math.max(...values) : null,
        min: values.length ? Math.min(...values) : null,
        count: values.length,
        ranks: Object.fromEntries(scores.map(({ entry, score }) => [entry, rankOf(score)])),
      }
    }),
  }
}

export function shownGradeExam(call: Call) {
  const staff = evaluatorNames(call)
  const own = employeeOf(call)?.id
  return (row: GradeExamRow): GradeExam => {
    const rows = entriesOfExam(call, row.id)
    const count = (test: (entry: GradeEntryRow) => unknown) => rows.filter(test).length
    const has = (status: string) => (entry: GradeEntryRow) =>
      row.subjects.some(({ id }) => (entry.answers[id]?.status ?? 'missing') === status)
    return {
      ...row,
      id: String(row.id),
      owner_name: staff.get(Number(row.owner_id)) ?? '',
      can_manage: canAccess(call, TOOL, 'write') && (!isBound(call, TOOL) || row.owner_id === own),
      counts: {
        total: rows.length,
        confirmed: count(({ state }) => state === 'confirmed'),
        missing: count(has('missing')),
        absent: count(has('absent')),
        published: row.state === 'cancelled' ? 0 : count(({ published }) => published),
      },
      statistics: statisticsOf(row, rows),
    }
  }
}

/** Filters for exams and their results. */
export const examFilters: ListRules<never>['filters'] = {
  kind: true,
  subject: ({ subjects }: GradeExamRow, id) => subjects.some((one) => one.id === id),
  date_from: ({ date }: GradeExamRow, day) => date >= day,
  date_to: ({ date }: GradeExamRow, day) => date <= day,
}
