import type { MemberReportBatch, ReportEntryRow } from '../records'

/** Actions on member reports. `cancel` and `history` are for the whole set, the others for the selected reports. */
export const REPORT_ACTIONS = {
  publish: '리포트 공개',
  unpublish: '공개 취소',
  notify: '결과 안내',
  export: 'PDF·인쇄',
  history: '변경 이력',
  cancel: '리포트 취소',
} as const
/** Message after most of the actions. */
export const CHANGES_SAVED = '변경 내용을 저장했습니다.'
export type ReportActionName = keyof typeof REPORT_ACTIONS

export interface ReportActionProps {
  code: string
  batch: MemberReportBatch
  selected: ReportEntryRow[]
  /** The server's date. */
  today: string
}
export interface ReportActionEvents {
  /** The action is complete; the page shows the message. */
  done: [message: string]
  /** The dialog has closed, and the data on the page may be outdated. */
  outdated: []
}
