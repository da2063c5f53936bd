/**
 * A selected record with the revision shown on screen. The server refuses the write if the record has changed
 * since.
 */
export interface RevisionRef<Id = number | string> {
  id: Id
  revision: number
}

export const toRevisionRefs = <Id>(rows: readonly RevisionRef<Id>[]): RevisionRef<Id>[] =>
  rows.map(({ id, revision }) => ({ id, revision }))
