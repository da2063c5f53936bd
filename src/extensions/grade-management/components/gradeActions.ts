import type { GradeExam } from '../records'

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

/** What the dialog tells the page, once it has gone. */
export interface GradeActionEvents {
  /** Done: what the page says of it. */
  saved: [message: string]
  copied: [exam: GradeExam]
  deleted: []
  /** What the page shows may no longer be what the server has. */
  outdated: []
}
