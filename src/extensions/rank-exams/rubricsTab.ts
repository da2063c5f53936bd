const NAME = 'rankExamRubrics'

/** Opens the list on its rubrics tab. The tab has no address of its own, so the request is kept in the history state. */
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
