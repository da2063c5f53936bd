import type { EventEntryRow, ParticipationEvent } from '../records'

export const actionTitles = {
  bulk: '선택 항목 일괄 변경',
  copy: '행사 복사',
  complete: '행사 마무리',
  cancel: '행사 취소',
  reopen: '행사 다시 열기',
  delete: '빈 행사 삭제',
  publish: '결과 공개',
  notify: '결과 안내',
  history: '변경 이력',
} as const
export type EventAction = keyof typeof actionTitles

export interface EventActionProps {
  action: EventAction
  code: string
  event: ParticipationEvent
  /** The entries as they were when they were selected. */
  selected: EventEntryRow[]
}

/** Events of the dialogs, emitted after they have closed. */
export interface EventActionEvents {
  /** The success message for the page. */
  done: [message: string]
  copied: [event: ParticipationEvent]
  deleted: []
  /** The page's data may be outdated. */
  outdated: []
}

export const WORKING = '처리하는 중…'
export const CHANGED = '변경 내용을 저장했습니다.'
