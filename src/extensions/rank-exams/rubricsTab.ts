const NAME = 'rankExamRubrics'

/** An exam for which there is nothing to score by leads to the rubrics, which have no address of their own. */
export const rubricsTab = {
  /** Of the navigation there. */
  state: { [NAME]: true },
  /** Once: whoever comes back to the list wants the exams. */
  isWanted() {
    const isWanted = !!history.state?.[NAME]
    if (isWanted) history.replaceState({ ...history.state, [NAME]: undefined }, '')
    return isWanted
  },
}
