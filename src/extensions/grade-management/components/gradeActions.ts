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
  /** By entry id, the grades that change because the exam has new score limits, such as "수학 C → B". */
  regraded?: Record<string, string>
  /** The entries on the current page. */
  shown?: GradeEntry[]
  today: string
}

/** Events of the dialogs for an action, emitted after the dialog has closed. */
export interface GradeActionEvents {
  /** Passes the message for the page. `entries`: those that the action applied to. Default: all selected ones. */
  done: [message: string, entries?: GradeEntry[]]
  copied: [exam: GradeExam]
  deleted: []
  /** The page must load its data again. */
  outdated: []
}

export const WORKING = '처리 중…'
