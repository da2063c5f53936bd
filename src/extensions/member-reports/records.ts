import type { RevisionRef } from '../shared/revisions'

/** The kinds of records in a report, in display order. */
export const REPORT_SECTION_LABELS = {
  attendance: '출결',
  assignments: '과제',
  grades: '성적',
  evaluations: '평가',
} as const
export type ReportKind = keyof typeof REPORT_SECTION_LABELS
export const REPORT_KINDS = Object.keys(REPORT_SECTION_LABELS) as ReportKind[]

export const BATCH_STATE_LABELS = { active: '진행 중', cancelled: '취소' } as const
export const ENTRY_STATE_LABELS = { draft: '작성 중', completed: '작성 완료' } as const
export const REPORT_HISTORY_LABELS = {
  created: '리포트 생성',
  saved: '작성 내용 저장',
  refreshed: '최신 기록 가져오기',
  published: '공개',
  unpublished: '공개 취소',
  notified: '앱 알림함 안내',
  cancelled: '리포트 취소',
} as const

interface Named {
  id: number
  name: string
}
export interface ReportSettings {
  permissions: { write?: boolean; publish?: boolean }
  is_admin: boolean
  /** Employees who can be responsible for a report. */
  staff: Named[]
  today: string
  /** Kinds of records that the user may read. */
  available: Partial<Record<ReportKind, boolean>>
  lessons: { id: number; title: string }[]
  tags: Named[]
}

/** Reports that were created together for one period. */
export interface MemberReportBatch {
  id: number | string
  title: string
  start: string
  end: string
  state: keyof typeof BATCH_STATE_LABELS
  revision: number
  counts: { total: number; completed: number; published: number }
  source_lessons: { title: string }[]
  can_manage: boolean
}
export interface NewReportBatch {
  title: string
  start: string
  end: string
  sections: ReportKind[]
  lesson_ids: number[]
  member_ids: (number | string)[]
}

/** The records of one kind, as collected by the server. */
export interface MemberReportSection {
  title: string
  /** Description of the data's source. */
  basis: string
  summary: string[]
  records: { date: string; title: string; lines: string[] }[]
}
export interface MemberReportSource extends MemberReportSection {
  available: boolean
}
export type ReportSources = Partial<Record<ReportKind, MemberReportSource>>

/** The content of one member's report, as shown on screen and printed. */
export interface MemberReport {
  title: string
  center_name: string
  source_lessons: { title: string }[]
  name: string
  member_number: string
  start: string
  end: string
  /** Name of the teacher in charge. */
  evaluator: string
  /** In display order. */
  sections: MemberReportSection[] | Partial<Record<ReportKind, MemberReportSection>>
  summary: string
}

/** One member's report within a batch, as a row of its list. */
export interface ReportEntryRow extends RevisionRef<string> {
  member_id: number
  member_name: string
  member_number: string
  state: keyof typeof ENTRY_STATE_LABELS
  published_at: string | null
  /** Changed since it was published. */
  needs_publish: boolean
  can_edit: boolean
}
/** Identifies a member for `useDistinctNames`. */
export const toPerson = ({ member_id: id, member_name: name, member_number: number }: ReportEntryRow) => ({
  id,
  name,
  number,
})
export interface MemberReportEntry extends ReportEntryRow {
  summary: string
  included: ReportKind[]
  evaluator_id: number | null
  result: MemberReport
  published: MemberReport | null
  sources: { collected_at: string; sections: ReportSources }
}
/** The editable content of an entry. */
export type ReportEntryContent = Pick<
  MemberReportEntry,
  'revision' | 'summary' | 'included' | 'evaluator_id'
> & {
  /** Reason for correcting a published report. */
  reason: string
} & ({ state: MemberReportEntry['state'] } | { refresh: true })

export interface ReportHistoryEvent {
  id: number
  action: string
  actor: string
  at: string
  reason: string
}
/** A published report in the families' list. */
export interface ReportResultRow {
  id: string
  title: string
  name: string
  start: string
  end: string
}
