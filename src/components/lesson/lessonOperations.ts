/** A lesson's operation settings as a form edits them. */
export interface LessonOperationDraft {
  makeupEnabled: boolean
  reservationEnabled: boolean
  /** The text of the input, not yet validated. */
  cancelHours: number | string
}
