/** Events of all dialogs about an evaluation. */
export interface EvaluationActionEvents {
  /** Emitted after the dialog has closed, with the success message for the page. */
  done: [message: string]
  /** The page's data may be outdated. */
  outdated: []
}
