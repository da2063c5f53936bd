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
/** Returns the badge colour for the state of an exam or a result. */
export const rankExamTone = (code: string) => (Object.hasOwn(TONES, code) ? TONES[code]! : 'neutral')

/** A grade, represented by a member tag. */
export interface GradeLevel {
  tag_id: number | null
  /** The rubric for promotion to this grade; `null` if each exam chooses one. */
  rubric_id: number | null
}
/** A series of grades, lowest first. */
export interface GradeTrack {
  id: string
  name: string
  levels: GradeLevel[]
}

export interface RubricItem {
  id: string
  name: string
  /** Full and passing score. Kept, but not used, while the rubric's mode is `pass`. */
  max: number | string
  min: number | string | null
  /** The candidate must pass this item to pass the exam. */
  required: boolean
}
export interface RankExamRubric {
  id: number
  name: string
  description: string
  /** `score`: points for each item. `pass`: each item is passed or not. */
  mode: 'score' | 'pass'
  /** The total needed to pass, on a scale of 100. */
  threshold: number | string
  items: RubricItem[]
}
/** A rubric in a form. It has no `id` if it is new. */
export type RubricForm = Omit<RankExamRubric, 'id'> & { id?: number }

export interface RankExamSettings {
  enabled: boolean
  is_admin: boolean
  revision: number
  tracks: GradeTrack[]
  /** Frequent phrases for comments. */
  snippets: string[]
  tags: { id: number; name: string }[]
  lessons: { id: number; title?: string; name?: string }[]
  /** Employees who can be examiners. */
  staff: { id: number; name: string }[]
  /** Id of the signed-in user in `staff`. */
  membership_id: number
  /** Sample rubrics for a centre without its own. */
  examples: RubricForm[]
}
export type RankExamSettingsBody = Pick<RankExamSettings, 'revision' | 'tracks' | 'snippets'>

/** Points, `pass` or `improve` by item id. Unscored items are missing. */
export type RankExamScores = Record<string, number | string>
export interface RankExamCalculation {
  total?: number | null
  maximum?: number | null
  normalized?: number | null
  result?: RankExamResult | null
}
export interface RankExamEntry extends RevisionRef<number> {
  member_id: number
  /** The member's data when the exam was prepared. Here `member_id` is the displayed member number. */
  member_snapshot: { name: string; member_id: CardNumber; photo_url: string }
  grade: { track_id: string | null; from_name: string; to_name: string; to_tag_id: number | null }
  /** The member's grade has changed since the exam was prepared. */
  grade_conflict: boolean
  /** A copy made when the rubric was assigned; later edits don't change it. */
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
  /** Calculated by the server only. */
  calculation: RankExamCalculation
  praise: string
  improvement: string
  /** Undefined for users who aren't administrators. */
  internal_note?: string
  has_photo: boolean
  photo_name: string
  submitted_at: string | null
  finalized_at: string | null
  published_at: string | null
  needs_publish: boolean
}

/** The editable details of an exam. */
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
  /** Assessments exist in older records only. */
  kind: 'promotion' | 'assessment'
  state: RankExamState
  /** Id of the exam from which this one was copied. */
  parent_id: number | null
  entries: RankExamEntry[]
}
/** An exam as a row of the list. */
export type RankExamRow = Pick<RankExam, 'id' | 'title' | 'date' | 'location' | 'kind' | 'state'> & {
  counts: { finalized: number; total: number }
}

/** A member who can be chosen as a candidate. */
export interface RankExamMember extends PersonSearchResult {
  id: number
  name: string
  member_id: CardNumber
  status: string
  tags: { id: number }[]
  /** Days attended in the chosen period. */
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

/** The published parts of a candidate's result. */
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
