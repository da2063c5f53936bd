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
export type ReportActionName = keyof typeof REPORT_ACTIONS

export interface ReportActionProps {
  code: string
  batch: MemberReportBatch
  selected: ReportEntryRow[]
}
export interface ReportActionEvents {
  /** Done: what the page says of it. */
  saved: [message: string]
  /** Gone, and what the page shows may no longer be what the server has. */
  outdated: []
}

export const SAVED = '변경 내용을 저장했습니다.'
export const REPEATABLE = '처리 결과를 확인하지 못했습니다. 다시 눌러도 한 번만 처리됩니다.'
export const CHANGED = '작성 내용이 변경되었습니다. 창을 닫고 목록을 새로 불러온 뒤 선택해 주세요.'
