/** What a form holds of a lesson's operation settings. */
export interface LessonOperationDraft {
  makeupEnabled: boolean
  reservationEnabled: boolean
  /** As typed. */
  cancelHours: number | string
}
