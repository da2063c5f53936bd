/** What every dialog about an evaluation tells the page. */
export interface EvaluationActionEvents {
  /** Done, and the dialog has gone: what the page says of it. */
  done: [message: string]
  /** What the page shows may no longer be what the server has. */
  outdated: []
}
