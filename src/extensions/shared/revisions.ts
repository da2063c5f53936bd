/** A chosen record as it was on screen: the server refuses it once somebody has changed it. */
export interface RevisionRef<Id = number | string> {
  id: Id
  revision: number
}

export const toRevisionRefs = <Id>(rows: readonly RevisionRef<Id>[]): RevisionRef<Id>[] =>
  rows.map(({ id, revision }) => ({ id, revision }))
