/**
 * Replaces a record in a list by the one that the server has returned after a save. Otherwise, somebody who
 * edits the record again before the list has been reloaded would get a conflict with their own save.
 */
export const withSaved = <Row extends { id: unknown }>(rows: Row[], saved: Row | undefined) =>
  saved ? rows.map((row) => (row.id === saved.id ? saved : row)) : rows
