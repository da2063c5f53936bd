/*
 * Holds the sample data of rank exams and the rules that turn scores into results. Settings and
 * exams come first, then entries built from them and the members, then events built from the
 * entries. An entry carries its own rubric, so calculationOf and resultOf need nothing but the
 * entry. Finalizing stores a result, and publishing stores a separate copy of what families see.
 * Rows go to the client through shownRankEntry, which adds the computed fields and withholds the
 * internal ones.
 */
import { cardNumber } from '../../src/api/cardNumber'
import type {
  GradeTrack,
  PublishedRankExam,
  RankExam,
  RankExamCalculation,
  RankExamDelivery,
  RankExamEntry,
  RankExamEvent,
  RankExamRubric,
  RubricForm,
} from '../../src/extensions/rank-exams/records'
import type { Sample } from '../core/sample'
import type { Call } from '../core/server'
import { table } from '../core/store'
import { uuidOf } from '../core/uuid'
import { isAdmin } from './centers'
import { employeeOf } from './employees'
import { evaluatorNames } from './extensions'
import { BELTS, JIUJITSU_BELTS, members, type MemberRecord } from './members'
import { tags } from './tags'

/**
 * Items default to required, with a maximum of 100 and no minimum. The ids key the scores of an
 * entry, so they must differ within a rubric.
 */
const item = (id: number, name: string, more: Partial<RankExamRubric['items'][number]> = {}) => ({
  id: uuidOf(700_000 + id),
  name,
  max: 100,
  min: null,
  required: true,
  ...more,
})
/**
 * The maximums add up to 100, so points and percentage are equal here. The second item also has
 * its own minimum of 20.
 */
const SCORED: Omit<RankExamRubric, 'id'> = {
  name: '태권도 기본 심사',
  description: '기본 동작부터 겨루기까지 차례로 봅니다.',
  mode: 'score',
  threshold: 70,
  items: [
    item(1, '기본 동작', { max: 30 }),
    item(2, '품새', { max: 40, min: 20 }),
    item(3, '겨루기', { max: 20 }),
    item(4, '예절과 태도', { max: 10 }),
  ],
}
/**
 * Pass mode doesn't read the threshold or the maximums: calculationOf looks at the required items
 * instead.
 */
const PASSED: Omit<RankExamRubric, 'id'> = {
  name: '주짓수 기술 확인',
  description: '',
  mode: 'pass',
  threshold: 70,
  items: [
    item(5, '낙법'),
    item(6, '가드 패스'),
    item(7, '서브미션 방어'),
    item(8, '지도 보조', { required: false }),
  ],
}
export const RUBRIC_EXAMPLES: RubricForm[] = [
  { ...SCORED, name: '점수제 기본 심사 예시' },
  { ...PASSED, name: '기술 확인 예시' },
]

/** Returns the rows only for the first centre: the others don't use rank exams yet. */
const inUse = <Value>({ center }: Sample, rows: Value[]) => (center === 'A1' ? rows : [])

export const rubrics = table<RankExamRubric & { revision?: number }>('rank exam rubrics', (make) =>
  inUse(make, [
    { ...SCORED, id: 1 },
    { ...PASSED, id: 2 },
    {
      ...SCORED,
      id: 3,
      name: '품띠 승급을 앞둔 관원을 위한 종합 심사표 (기본 동작, 품새, 겨루기, 격파, 예절)',
    },
  ]),
)

/**
 * The first belt gets no rubric, while each later belt gets the given one. The order of belts
 * matters, because the next level in the list is taken as the grade to reach.
 */
const track = (id: number, name: string, belts: number[], rubric_id: number | null): GradeTrack => ({
  id: uuidOf(600_000 + id),
  name,
  levels: belts.map((tag_id, at) => ({ tag_id, rubric_id: at ? rubric_id : null })),
})
/**
 * A single row with id 1, which readers fetch with get(1). Centres that don't use rank exams still
 * get the row, but with empty tracks and snippets.
 */
export const rankExamSettings = table<{
  id: number
  revision: number
  tracks: GradeTrack[]
  snippets: string[]
}>(
  'rank exam settings',
  (make) => [
    {
      id: 1,
      revision: 1,
      tracks: inUse(make, [track(1, '태권도', BELTS, 1), track(2, '주짓수', JIUJITSU_BELTS, 2)]),
      snippets: inUse(make, [
        '동작이 크고 정확합니다.',
        '시선 처리를 조금 더 연습해 주세요.',
        '끝까지 집중하는 모습이 훌륭했습니다.',
      ]),
    },
  ],
  () => [{ id: 1, revision: 1, tracks: [], snippets: [] }],
)

/**
 * Exams are stored without their entries, which live in their own table and are joined in
 * shownRankExam.
 */
export type ExamRow = Omit<RankExam, 'entries'>
export const newRankExam: Omit<ExamRow, 'id'> = {
  revision: 1,
  title: '',
  date: '',
  time: '',
  location: '',
  notes: '',
  kind: 'promotion',
  state: 'draft',
  parent_id: null,
}
/**
 * The id of the exam that gets 300 candidates.
 */
const LARGE = 7
export const rankExams = table<ExamRow>('rank exams', (make) => {
  // Later spreads win, so the values in "more" replace both the defaults and the sample time,
  // place and notes.
  const exam = (id: number, title: string, days: number, more: Partial<ExamRow> = {}): ExamRow => ({
    ...newRankExam,
    id,
    title,
    date: make.day(days),
    time: '14:00',
    location: '본관 대련장',
    notes: '도복과 띠를 챙겨 주세요.\n시작 20분 전까지 도착해 주세요.',
    ...more,
  })
  // The last 22 exams have ids 9 to 30 and lie 30 days apart, from 90 to 720 days back. Their
  // title months count down from 12 and start again after 1, whatever the actual date is.
  return inUse(make, [
    exam(1, '겨울 정기 승급심사', 0, { state: 'active' }),
    exam(2, '새해 승급심사', 20),
    exam(3, '대상자를 아직 정하지 않은 심사', 34, { time: '', location: '', notes: '' }),
    exam(4, '가을 정기 승급심사', -60, { state: 'completed' }),
    exam(5, '폭설로 취소한 심사', -20, { state: 'cancelled' }),
    exam(6, '여름 실력 평가', -150, { state: 'active', kind: 'assessment' }),
    exam(LARGE, '한빛 태권도 본관과 모든 분관이 함께하는 연말 합동 정기 승급심사 및 시범 공연', 0, {
      state: 'active',
      location: '시민체육관 대체육관 2층 (주차는 지하 1층과 별관 앞 임시 주차장을 이용해 주세요)',
    }),
    exam(8, '가을 정기 승급심사 재심사', -45, { state: 'completed', parent_id: 4 }),
    ...Array.from({ length: 22 }, (_, at) =>
      exam(at + 9, `${12 - (at % 12)}월 승급심사`, -90 - 30 * at, { state: 'completed' }),
    ),
  ])
})

/**
 * These fields are worked out on each read by shownRankEntry, so they can't become stale in the
 * table.
 */
type Kept = 'evaluator_name' | 'grade_conflict' | 'calculation'
export type EntryRow = Omit<RankExamEntry, Kept | 'internal_note'> & {
  exam: number
  internal_note: string
  /** The grade held when the exam was prepared. */
  from_tag_id: number | null
  /** The result that families read. Later changes don't affect it. */
  published: PublishedRankExam | null
}
/**
 * Gives the belt tag a member holds on a ladder. Holding none of its tags, or more than one, gives
 * null because the grade is then unclear. A missing ladder gives null too.
 */
export const gradeOf = ({ tags: held }: { tags: unknown[] }, ladder?: GradeTrack) => {
  const own = (ladder?.levels ?? []).filter(({ tag_id }) => held.includes(tag_id))
  return own.length === 1 ? own[0]!.tag_id : null
}
/**
 * Makes a blank entry for a member; the caller adds the id. The name, number and photo are taken
 * over now, so a later change of the member's row doesn't alter the entry.
 */
export const newEntry = (
  exam: number,
  member: Pick<MemberRecord, 'id' | 'name' | 'member_id' | 'photo_url' | 'tags'>,
  rubric: RankExamRubric,
): Omit<EntryRow, 'id'> => ({
  revision: 1,
  exam,
  member_id: member.id,
  member_snapshot: {
    name: member.name ?? '',
    member_id: member.member_id ?? cardNumber(''),
    photo_url: member.photo_url ?? '',
  },
  grade: { track_id: null, from_name: '', to_name: '', to_tag_id: null },
  from_tag_id: null,
  rubric,
  evaluator_id: null,
  group: '',
  position: 0,
  attendance: 'unknown',
  progress: 'waiting',
  result: 'pending',
  reason: '',
  scores: {},
  praise: '',
  improvement: '',
  internal_note: '',
  has_photo: false,
  photo_name: '',
  submitted_at: null,
  finalized_at: null,
  published_at: null,
  needs_publish: false,
  published: null,
})

/**
 * An absent score and an empty string both count as missing. A score of 0 counts as entered.
 */
export const missingItems = ({ rubric, scores }: Pick<EntryRow, 'rubric' | 'scores'>) =>
  rubric.items.filter(({ id }) => (scores[id] ?? '') === '')
/**
 * Keeps two decimals: 66.666 becomes 66.67.
 */
const rounded = (value: number) => Math.round(value * 100) / 100
/** Returns the points, and the result once every item is scored. Absent candidates have no points, not zero. */
export function calculationOf(
  entry: Pick<EntryRow, 'rubric' | 'scores' | 'attendance'>,
): RankExamCalculation {
  const { rubric, scores, attendance } = entry
  if (attendance !== 'present') return {}
  const isDone = !missingItems(entry).length
  if (rubric.mode === 'pass') {
    // An optional item may be short of "pass" without failing the candidate, but it still needs a
    // value before any result appears.
    const isPassed = rubric.items.every(({ id, required }) => !required || scores[id] === 'pass')
    return isDone ? { result: isPassed ? 'pass' : 'fail' } : {}
  }
  const maximum = rubric.items.reduce((sum, { max }) => sum + Number(max), 0)
  // Items without a score add 0, so a running total is available while the examiner is still
  // scoring.
  const total = rubric.items.reduce((sum, { id }) => sum + Number(scores[id] || 0), 0)
  // Both conditions must hold. With SCORED, 30 + 19 + 20 + 10 gives 79 of 100, above the threshold
  // of 70, yet the candidate fails because 19 is below the second item's minimum of 20. The
  // percentage is compared before rounding, so 69.996 fails although it is shown as 70.
  const isPassed =
    (total / maximum) * 100 >= Number(rubric.threshold) &&
    rubric.items.every(({ id, min }) => Number(scores[id]) >= Number(min ?? 0))
  // While items are missing, the result key is left out entirely, which lets resultOf fall back to
  // "pending".
  return {
    total: rounded(total),
    maximum,
    normalized: rounded((total / maximum) * 100),
    ...(isDone && { result: isPassed ? 'pass' : 'fail' }),
  }
}
/**
 * The order of the checks matters: attendance comes before progress, and a hold comes before the
 * scores. A candidate who didn't attend gets the attendance value itself as the result.
 */
export function resultOf(entry: EntryRow) {
  if (entry.attendance === 'unknown') return 'pending'
  if (entry.attendance !== 'present') return entry.attendance
  return entry.progress === 'hold' ? 'hold' : (calculationOf(entry).result ?? 'pending')
}

/**
 * Copies what families may read, with parts that are switched off emptied. The result comes from
 * the entry and not from the scores, so an adjusted pass survives. Pass in an entry whose result
 * is already set.
 */
export const publishedCopy = (
  { title, date }: ExamRow,
  entry: EntryRow,
  { scores, result, comments } = { scores: true, result: true, comments: true },
): PublishedRankExam => ({
  name: entry.member_snapshot.name,
  exam_title: title,
  date,
  grade: { from_name: entry.grade.from_name, to_name: entry.grade.to_name },
  result: result ? entry.result : null,
  rubric: scores ? { mode: entry.rubric.mode, items: entry.rubric.items } : null,
  scores: scores ? entry.scores : {},
  calculation: scores ? calculationOf(entry) : {},
  praise: comments ? entry.praise : '',
  improvement: comments ? entry.improvement : '',
})

/** Gives a sample candidate a state: waiting, started, absent, on hold or scored. */
function scored(make: Sample, entry: EntryRow, at: number): EntryRow {
  // Weak candidates are 3, 10, 17 and so on. Under SCORED they get 60% of each maximum: 18 + 24 +
  // 12 + 6 = 60, a fail against 70. The others get at least 75% per item and pass.
  const isWeak = at % 7 === 3
  const scores = Object.fromEntries(
    entry.rubric.items.map(({ id, max }) => [
      id,
      entry.rubric.mode === 'pass'
        ? isWeak && make.int(0, 1)
          ? 'improve'
          : 'pass'
        : Math.round(Number(max) * (isWeak ? 0.6 : 0.75 + make.int(0, 25) / 100)),
    ]),
  )
  const done = { submitted_at: `${make.today}T05:10:00Z`, progress: 'complete' as const }
  // Absent candidates, such as 4 and 13, leave without the scores prepared above.
  if (at % 9 === 4) return { ...entry, ...done, attendance: 'absent', reason: '' }
  // The hold has to follow the spread of "done", which would otherwise set the progress back to
  // complete.
  if (at % 19 === 8)
    return { ...entry, ...done, attendance: 'present', scores, progress: 'hold', reason: '다시 확인합니다.' }
  return {
    ...entry,
    ...done,
    attendance: 'present',
    scores,
    praise: at % 3 ? '동작이 크고 정확합니다.' : '',
    improvement: at % 2 ? '시선 처리를 조금 더 연습해 주세요.\n집에서 하루 10분이면 충분합니다.' : '',
    internal_note: at % 5 ? '' : '다음 심사에서는 1조로 배정합니다.',
  }
}

/** The index of a candidate who failed, but whom an administrator let pass. */
const ADJUSTED = 10
export const rankEntries = table<EntryRow>('rank exam entries', (make) => {
  // Other centres have no tracks, so this is undefined for them. They have no exams either, so the
  // code below that relies on it doesn't run.
  const [taekwondo] = make.rows(rankExamSettings).get(1).tracks
  const belts = new Map(make.rows(tags.member).rows.map(({ id, name }) => [id, name]))
  const people = make.rows(members).rows
  // Runs on across all exams, which keeps entry ids unique in the whole table.
  let id = 0
  return make.rows(rankExams).rows.flatMap((exam) => {
    if (exam.id === 3) return []
    // Exams after the eighth get 6 candidates, which also leaves them without groups. Larger exams
    // are split into groups of eight.
    const many = exam.id === LARGE ? 300 : exam.id > 8 ? 6 : 24
    return Array.from({ length: many }, (_, at): EntryRow => {
      // Most candidates of the large exam come from other branches and aren't members of this centre.
      const guest = {
        id: 1000 + at,
        member_id: String(5000 + at),
        name: at % 50 ? make.name() : '알렉산드라 마리아 김 로드리게스 데 라 크루스 이 몬테네그로 살바도르',
        photo_url: '',
        tags: [BELTS[at % 5]!],
      }
      const member = people[at] ?? guest
      const from = gradeOf(member, taekwondo)
      // Without a current grade, findIndex gives -1 and this picks the first level; the next line
      // discards it. At the top level there is no next one, and the target becomes null.
      const next = taekwondo!.levels[taekwondo!.levels.findIndex(({ tag_id }) => tag_id === from) + 1]
      const to = from === null ? null : (next?.tag_id ?? null)
      const isPromotion = exam.kind === 'promotion'
      const entry: EntryRow = {
        ...newEntry(exam.id, member, { ...SCORED, id: 1 }),
        id: ++id,
        evaluator_id: at % 3 ? 1 : 900,
        group: many > 6 ? `${1 + Math.floor(at / 8)}조` : '',
        position: at + 1,
        from_tag_id: from,
        grade: {
          track_id: taekwondo!.id,
          from_name: isPromotion ? (belts.get(Number(from)) ?? '') : '',
          to_name: isPromotion ? (belts.get(Number(to)) ?? '') : '',
          to_tag_id: isPromotion ? to : null,
        },
      }
      // Entries of exams that haven't started or were cancelled stay blank.
      if (exam.state === 'draft' || exam.state === 'cancelled') return entry
      const isRunning = exam.state === 'active'
      // In a running exam, of each five candidates the first two go on to be scored, the third is
      // only marked present and the last two are still waiting.
      if (isRunning && at % 5 > 1) return at % 5 > 2 ? entry : { ...entry, attendance: 'present' }
      const row = scored(make, entry, at)
      // A running promotion exam stops at scores. A running assessment goes on, so its candidates
      // can be finalized one by one.
      if (isRunning && exam.kind === 'promotion') return row
      // Candidate 10 is one of the weak ones with 60 points, so resultOf would give "fail" here.
      const result = at === ADJUSTED ? 'pass' : resultOf(row)
      const finalized = { ...row, result, finalized_at: `${exam.date}T09:00:00Z` }
      // Candidates 7, 15 and 23 are finalized but not yet published.
      if (at % 8 === 7) return finalized
      return {
        ...finalized,
        published_at: `${exam.date}T10:00:00Z`,
        needs_publish: at % 11 === 2,
        published: publishedCopy(exam, finalized, {
          scores: at % 2 === 0,
          result: true,
          comments: at % 4 !== 1,
        }),
      }
    })
  })
})
/**
 * Compares as text, so an id matches whether it arrives as a number or as a string.
 */
export const entriesOf = (call: Call, exam: unknown) =>
  call.rows(rankEntries).rows.filter((row) => String(row.exam) === String(exam))
/** Returns the candidates of an exam that the account may see. Examiners see only those assigned to them. */
export const ownEntriesOf = (call: Call, exam: unknown) => {
  // Without an employee this is undefined, which doesn't equal the null of an unassigned entry, so
  // such entries stay hidden from accounts that aren't administrators.
  const own = employeeOf(call)?.id
  return entriesOf(call, exam).filter(({ evaluator_id }) => isAdmin(call) || evaluator_id === own)
}

export const rankEvents = table<RankExamEvent & { exam: number }>('rank exam events', (make) => {
  const entries = make.rows(rankEntries).rows.filter(({ exam }) => exam === 4)
  const [corrected] = entries
  // Event 1 falls on day -60, the date of exam 4, and each later id is one day after.
  const event = (id: number, action: string, more: Partial<RankExamEvent> = {}) => ({
    id,
    exam: 4,
    action,
    actor: '김대표',
    created_at: `${make.day(id - 61)}T09:00:00Z`,
    entry_id: null,
    data: {},
    ...more,
  })
  // Centres without rank exams have no entries, and the lines below need at least one.
  if (!corrected) return []
  const [first] = corrected.rubric.items
  return [
    event(1, 'created'),
    event(2, 'started'),
    event(3, 'finalized', {
      entry_id: entries[ADJUSTED]!.id,
      data: {
        adjustment_reason: '다친 손목으로 끝까지 해냈습니다.',
        before: { result: 'fail' },
        after: { result: 'pass' },
      },
    }),
    event(4, 'corrected', {
      entry_id: corrected.id,
      data: {
        reason: '기본 동작 점수를 잘못 옮겨 적었습니다.',
        before: { scores: { ...corrected.scores, [first!.id]: 12 } },
        after: { scores: corrected.scores },
      },
    }),
  ]
})

export interface NoticeRow {
  id: number
  token: string
  exam: number
  channel: RankExamDelivery['channel']
  receivers: { key: string; recipient: string }[]
}
/** Previews of messages. They are sent as they were shown. */
export const rankNotices = table<NoticeRow>('rank exam notices')
export const rankDeliveries = table<RankExamDelivery & { exam: number; token: string }>(
  'rank exam deliveries',
  (make) =>
    inUse(make, [
      ['inbox', 'sent', '보호자 앱 알림함', ''],
      ['sms', 'sent', '010-2345-6789', '접수했습니다.'],
      ['sms', 'unknown', '010-3456-7890', '통신사의 응답을 확인하고 있습니다.'],
    ] as const).map(([channel, state, recipient, detail], at) => ({
      id: at + 1,
      exam: 4,
      token: 'sample',
      channel,
      state,
      recipient,
      detail,
    })),
)

/**
 * Prepares the lookups once and returns a function for single entries, so a list of 300 doesn't
 * rebuild them for each row.
 */
export function shownRankEntry(call: Call) {
  const staff = evaluatorNames(call)
  const { tracks } = call.rows(rankExamSettings).get(1)
  const people = new Map(call.rows(members).rows.map((member) => [member.id, member]))
  const seesNotes = isAdmin(call)
  // Takes the internal fields out of the row before the rest is spread into the answer. The note
  // is put back for administrators alone.
  return ({ exam, from_tag_id, published, internal_note, ...row }: EntryRow): RankExamEntry => {
    const member = people.get(row.member_id)
    const ladder = tracks.find(({ id }) => id === row.grade.track_id)
    // A grade conflict means that the member's belt has changed since the exam was prepared. It is
    // reported only while the entry has a target grade, isn't finalized and belongs to a known
    // member, so outside guests don't raise it.
    return {
      ...row,
      ...(seesNotes && { internal_note }),
      evaluator_name: staff.get(Number(row.evaluator_id)) ?? '',
      calculation: calculationOf(row),
      grade_conflict:
        !!row.grade.to_tag_id && !row.finalized_at && !!member && gradeOf(member, ladder) !== from_tag_id,
    }
  }
}
export const shownRankExam = (call: Call, exam: ExamRow): RankExam => ({
  ...exam,
  entries: ownEntriesOf(call, exam.id).map(shownRankEntry(call)),
})
