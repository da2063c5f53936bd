const NAME = 'rankExamRubrics'

/** Opens the exam list on its rubrics tab. The tab has no address of its own, so the history state tells to open it. */
export const rubricsTab = {
  /** State for the navigation to the list. */
  state: { [NAME]: true },
  /** Returns `true` once: a later return to the list shows the exams. */
  isWanted() {
    const isWanted = !!history.state?.[NAME]
    if (isWanted) history.replaceState({ ...history.state, [NAME]: undefined }, '')
    return isWanted
  },
}
