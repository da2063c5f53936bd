import type { CardNumber } from '@/api/cardNumber'
import type { PersonSearchResult } from '@/utils/personSearch'
import type { RevisionRef } from '../shared/revisions'

export const rankExamStateLabels = {
  draft: '준비 중',
  active: '진행 중',
  completed: '완료',
  cancelled: '취소',
} as const
type RankExamState = keyof typeof rankExamStateLabels

export const rankExamResultLabels = {
  pending: '미확정',
  pass: '합격',
  fail: '불합격',
  hold: '판정 보류',
  absent: '결시',
  withdrawn: '응시 취소',
  stopped: '중도 중단',
} as const
export type RankExamResult = keyof typeof rankExamResultLabels

export const rankExamAttendanceLabels = {
  unknown: '미확인',
  present: '참석',
  absent: '결시',
  withdrawn: '응시 취소',
  stopped: '중도 중단',
} as const
export type RankExamAttendance = keyof typeof rankExamAttendanceLabels

export const rankExamProgressLabels = {
  waiting: '대기',
  scoring: '채점 중',
  complete: '채점 완료',
  hold: '판정 보류',
} as const
type RankExamProgress = keyof typeof rankExamProgressLabels

const TONES: Record<string, 'success' | 'error' | 'warning'> = {
  pass: 'success',
  completed: 'success',
  fail: 'error',
  cancelled: 'error',
  stopped: 'error',
  active: 'warning',
  hold: 'warning',
}
/** The colour of a badge for the state of an exam or a result. */
export const rankExamTone = (code: string) => (Object.hasOwn(TONES, code) ? TONES[code]! : 'neutral')

/** One grade: the member tag that marks it. */
export interface GradeLevel {
  tag_id: number | null
  /** What a promotion to it is scored by; null when each exam chooses. */
  rubric_id: number | null
}
/** A ladder of grades, the lowest first. */
export interface GradeTrack {
  id: string
  name: string
  levels: GradeLevel[]
}

export interface RubricItem {
  id: string
  name: string
  /** Full marks and the least that passes; kept while the rubric is judged by passing. */
  max: number | string
  min: number | string | null
  /** Has to be passed for the whole exam. */
  required: boolean
}
export interface RankExamRubric {
  id: number
  name: string
  description: string
  /** Points up to full marks, or each item passed or not. */
  mode: 'score' | 'pass'
  /** Of the points on a scale of a hundred. */
  threshold: number | string
  items: RubricItem[]
}
/** One that is being written; without an `id` it will be a new one. */
export type RubricForm = Omit<RankExamRubric, 'id'> & { id?: number }

export interface RankExamSettings {
  enabled: boolean
  is_admin: boolean
  revision: number
  tracks: GradeTrack[]
  /** Phrases for the comments. */
  snippets: string[]
  tags: { id: number; name: string }[]
  lessons: { id: number; title?: string; name?: string }[]
  /** Who may be an examiner. */
  staff: { id: number; name: string }[]
  /** The signed-in user among them. */
  membership_id: number
  /** Ready-made rubrics for a centre that has none. */
  examples: RubricForm[]
}
export type RankExamSettingsBody = Pick<RankExamSettings, 'revision' | 'tracks' | 'snippets'>

/** Item id to points, or to "pass" or "improve"; what is missing hasn't been scored. */
export type RankExamScores = Record<string, number | string>
export interface RankExamCalculation {
  total?: number | null
  maximum?: number | null
  normalized?: number | null
  result?: RankExamResult | null
}
export interface RankExamEntry extends RevisionRef<number> {
  member_id: number
  /** As the member was when the exam was prepared; here `member_id` is the number that people read. */
  member_snapshot: { name: string; member_id: CardNumber; photo_url: string }
  grade: { track_id: string | null; from_name: string; to_name: string; to_tag_id: number | null }
  /** The member's grade has changed since the preparation. */
  grade_conflict: boolean
  /** As it was when it was applied. */
  rubric: RankExamRubric
  evaluator_id: number | null
  evaluator_name: string
  group: string
  position: number | string
  attendance: RankExamAttendance
  progress: RankExamProgress
  result: RankExamResult
  reason: string
  scores: RankExamScores
  /** Worked out by the server alone. */
  calculation: RankExamCalculation
  praise: string
  improvement: string
  /** The administrators'; others don't get it. */
  internal_note?: string
  has_photo: boolean
  photo_name: string
  submitted_at: string | null
  finalized_at: string | null
  published_at: string | null
  needs_publish: boolean
}

/** What people write of an exam. */
export interface RankExamValues {
  title: string
  date: string
  time: string
  location: string
  notes: string
}
export interface RankExam extends RankExamValues {
  id: number
  revision: number
  /** Assessments are records of an earlier time. */
  kind: 'promotion' | 'assessment'
  state: RankExamState
  /** The exam that this one was copied from. */
  parent_id: number | null
  entries: RankExamEntry[]
}
/** What the list shows of it. */
export type RankExamRow = Pick<RankExam, 'id' | 'title' | 'date' | 'location' | 'kind' | 'state'> & {
  counts: { finalized: number; total: number }
}

/** A member who may become a candidate. */
export interface RankExamMember extends PersonSearchResult {
  id: number
  name: string
  member_id: CardNumber
  status: string
  tags: { id: number }[]
  /** Days in the attendance period. */
  attendance_count: number
  start_day: string | null
  previous_exam: string
}

export interface RankExamEvent {
  id: number
  action: string
  actor: string
  created_at: string
  entry_id: number | null
  data: {
    reason?: string
    adjustment_reason?: string
    before?: { scores?: RankExamScores; result?: RankExamResult }
    after?: { scores?: RankExamScores; result?: RankExamResult }
  }
}

export const rankExamDeliveryLabels = {
  pending: '대기',
  processing: '처리 중',
  sent: '접수·저장 완료',
  failed: '실패',
  unknown: '확인 필요',
} as const
export interface RankExamDelivery {
  id: number
  channel: 'inbox' | 'sms'
  state: keyof typeof rankExamDeliveryLabels
  recipient: string
  detail: string
}

/** What was published of a candidate's result: nothing of the rest. */
export interface PublishedRankExam {
  name: string
  exam_title: string
  date: string
  grade: { from_name: string; to_name: string }
  result: RankExamResult | null
  rubric: Pick<RankExamRubric, 'mode' | 'items'> | null
  scores: RankExamScores
  calculation: RankExamCalculation
  praise: string
  improvement: string
}
export interface PublishedRankExamRow {
  id: number
  name: string
  exam_title: string
  date: string
}
