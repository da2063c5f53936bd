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
  /** Unsaved edits that are sent with the action. */
  changes?: GradeEntryChanges[]
  /** Grade changes caused by new grade limits, by entry id: "수학 C → B". */
  regraded?: Record<string, string>
  /** The entries on the current page. */
  shown?: GradeEntry[]
  today: string
}

/** Emitted after the dialog has closed. */
export interface GradeActionEvents {
  /** The message for the page, and the entries concerned if not all chosen ones were. */
  done: [message: string, entries?: GradeEntry[]]
  copied: [exam: GradeExam]
  deleted: []
  /** The page must load its data again. */
  outdated: []
}

export const WORKING = '처리 중…'
