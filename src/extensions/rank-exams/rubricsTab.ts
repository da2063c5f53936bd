const NAME = 'rankExamRubrics'

/** Opens the exam list on its rubrics tab. The tab has no address of its own, so it is requested by the history state. */
export const rubricsTab = {
  /** History state for a navigation to the exam list. */
  state: { [NAME]: true },
  /** Whether the tab was requested. Returns `true` only once, so that a later return to the list shows the exams. */
  isWanted() {
    const isWanted = !!history.state?.[NAME]
    if (isWanted) history.replaceState({ ...history.state, [NAME]: undefined }, '')
    return isWanted
  },
}
