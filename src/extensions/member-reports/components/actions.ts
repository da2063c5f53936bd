import type { MemberReportBatch, ReportEntryRow } from '../records'

/** What can be done with a set of reports, or with those chosen of it. */
export const REPORT_ACTIONS = {
  publish: '리포트 공개',
  unpublish: '공개 취소',
  notify: '결과 안내',
  export: 'PDF·인쇄',
  history: '변경 이력',
  cancel: '리포트 취소',
} as const
/** What the page says of most of them. */
export const CHANGES_SAVED = '변경 내용을 저장했습니다.'
export type ReportActionName = keyof typeof REPORT_ACTIONS

export interface ReportActionProps {
  code: string
  batch: MemberReportBatch
  selected: ReportEntryRow[]
  /** As the server has it. */
  today: string
}
export interface ReportActionEvents {
  /** Done: what the page says of it. */
  done: [message: string]
  /** Gone, and what the page shows may no longer be what the server has. */
  outdated: []
}
