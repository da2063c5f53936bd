import type { GradeEntry, GradeEntryChanges, GradeExam } from '../records'

export type GradeAction =
  | 'save'
  | 'confirm'
  | 'remove'
  | 'publish'
  | 'unpublish'
  | 'copy'
  | 'close'
  | 'reopen'
  | 'cancel'
  | 'delete'
  | 'notify'
  | 'history'

export interface GradeActionProps {
  code: string
  exam: GradeExam
  selected: GradeEntry[]
  action: GradeAction
  /** Edits that go along. */
  changes?: GradeEntryChanges[]
  /** By entry: "수학 C → B", because the bands have changed. */
  regraded?: Record<string, string>
  /** Those on the page. */
  shown?: GradeEntry[]
  today: string
}

/** What the dialog tells the page, once it has gone. */
export interface GradeActionEvents {
  /** Done: what the page says of it, and for whom, if not for all chosen. */
  done: [message: string, entries?: GradeEntry[]]
  copied: [exam: GradeExam]
  deleted: []
  /** What the page shows may no longer be what the server has. */
  outdated: []
}

export const WORKING = '처리 중…'
