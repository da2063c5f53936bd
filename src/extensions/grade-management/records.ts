import type { RevisionRef } from '../shared/revisions'

export const GRADE_EXAM_KIND_LABELS = {
  academy: '학원 시험',
  school: '학교 시험',
  mock: '모의고사',
  other: '기타 시험',
} as const
export type GradeExamKind = keyof typeof GRADE_EXAM_KIND_LABELS

export const GRADE_EXAM_STATE_LABELS = { open: '입력 중', closed: '입력 마감', cancelled: '취소' } as const
type GradeExamState = keyof typeof GRADE_EXAM_STATE_LABELS

export const GRADE_ENTRY_STATE_LABELS = { empty: '미입력', draft: '입력 중', confirmed: '확정' } as const
type GradeEntryState = keyof typeof GRADE_ENTRY_STATE_LABELS

export const GRADE_SCORE_STATUS_LABELS = {
  missing: '미입력',
  scored: '입력 완료',
  absent: '결시',
  exempt: '응시 대상 아님',
} as const
export type GradeScoreStatus = keyof typeof GRADE_SCORE_STATUS_LABELS

/** Additional values of an external report card. */
export const GRADE_OFFICIAL_FIELD_LABELS = {
  standard_score: '표준점수',
  percentile: '백분위',
  official_rank: '공식 석차',
  population: '응시 인원',
  official_average: '학교 평균',
} as const
export type GradeOfficialField = keyof typeof GRADE_OFFICIAL_FIELD_LABELS

/** Text as the user typed it; `null` if empty. */
type Typed = string | null

/** The lowest score (`min`) that earns a grade. */
export interface GradeBand {
  grade: string
  min: string
}
export interface GradeSubject {
  /** Id in the centre's catalogue; empty for a subject that isn't in it. */
  id: string
  name: string
  mode: 'score' | 'grade' | 'both'
  /** Full score. */
  max: string
  scope: string
  /** Best first. */
  grades: string[]
  /** The score limit of each grade, in the order of `grades`; empty if grades are entered by hand. */
  bands: GradeBand[]
  extra_fields: GradeOfficialField[]
}

interface GradeExamDetails {
  school: string
  grade: string
  term: string
  provider: string
  scope: string
}
/** The editable fields of an exam. */
export interface GradeExamPayload {
  title: string
  date: string
  kind: GradeExamKind
  owner_id: number | null | ''
  subjects: GradeSubject[]
  details: GradeExamDetails
  options: { total: boolean; ranking: boolean }
  /** Id of the earlier exam to compare with. */
  family_exam_id: string
}
export interface GradeExamStatistics {
  scope: string
  provisional: boolean
  subjects: {
    id: string
    name: string
    mean: number | null
    max: number | null
    min: number | null
    count: number
    /** By entry id. */
    ranks: Record<string, number>
  }[]
}
export interface GradeExam extends GradeExamPayload {
  id: string
  state: GradeExamState
  revision: number
  owner_name: string
  lesson_ids: number[]
  /** Id of the exam in another extension that supplies the scores, which are read-only here. Empty if they are entered here. */
  source_id: string | null
  can_manage: boolean
  counts: { total: number; confirmed: number; missing: number; absent: number; published: number }
  statistics?: GradeExamStatistics
}

export type GradeScore = {
  status: GradeScoreStatus
  score: Typed
  grade: string
  reason: string
} & Record<GradeOfficialField, Typed>

export interface GradeEntry extends RevisionRef<string> {
  member_id: number
  member_name: string
  member_number: string
  member_status: string
  state: GradeEntryState
  /** By subject id. May include subjects that were removed from the exam. */
  answers: Record<string, GradeScore>
  /** Shown on the report card. */
  comment: string
  /** Never shown to families. */
  internal_note: string
  evaluator_id: number | null
  can_edit: boolean
  can_publish: boolean
  published_at?: string | null
  /** Changed since it was published. */
  needs_publish: boolean
  result: GradeResult
  published?: GradeResult | null
}
/** Identifies a member for `useDistinctNames`. */
export const toPerson = ({ member_id: id, member_name: name, member_number: number }: GradeEntry) => ({
  id,
  name,
  number,
})
/** The changed fields of an entry, as sent to the server. */
export type GradeEntryChanges = RevisionRef<string> &
  Partial<Pick<GradeEntry, 'comment' | 'internal_note' | 'evaluator_id' | 'state'>> & {
    answers?: Record<string, Partial<GradeScore>>
  }

/** A member's report card. */
export interface GradeResult {
  /** Id with which a published result is loaded. */
  id?: string
  member_id?: number
  title: string
  date: string
  kind: GradeExamKind
  name: string
  member_number: string
  details: Partial<GradeExamDetails>
  subjects: GradeSubject[]
  answers: Record<string, GradeScore>
  total?: { total: number; maximum: number; average: number } | null
  comment: string
  state: GradeEntryState
  exam_id?: string
  /** Exams with the same key are compared. */
  family?: string
}
/** One exam in a member's history. */
export interface GradeHistoryRow extends RevisionRef<string> {
  result: GradeResult
  comparison: { subject_id: string; delta: number | null; previous_title: string }[]
}
/** One event in an exam's history. */
export interface GradeHistoryEvent {
  id: number
  action: string
  member_name?: string
  actor: string
  at: string
  data: {
    reason?: string
    before?: GradeHistoryValues
    after?: GradeHistoryValues
  }
}
type GradeHistoryValues = Partial<Pick<GradeExam, 'title' | 'date'>> &
  Partial<Pick<GradeEntry, 'comment' | 'internal_note' | 'answers'>> & { state?: string }

export interface GradeCatalogueSubject {
  id: string
  name: string
  archived: boolean
  revision: number
}
export interface GradeSettings {
  permissions: { write?: boolean; publish?: boolean }
  is_admin: boolean
  /** Id of the signed-in employee. */
  membership_id: number
  today: string
  staff: { id: number; name: string }[]
  subjects: GradeCatalogueSubject[]
  lessons: { id: number; title: string }[]
  tags: { id: number; name: string }[]
  revision: number
}

/** One imported row: its cell texts by column. */
export type GradeImportRow = Partial<Record<string, string>>
export interface GradeImportPreview {
  token: string
  valid_count: number
  rows: {
    row: number
    valid: boolean
    member_name?: string
    /** The member's name in the file, if it differs from the stored one. */
    otherName?: string
    subject_name?: string
    source: { member_number?: string; subject_name?: string }
    before?: GradeScore | null
    after?: GradeScore | null
    /** Description of the planned change. */
    action?: string
    /** Reason why the row can't be imported. */
    error?: string
  }[]
}
