/**
 * A list with a record as its save was answered: whoever opens it again before the list is read anew goes on from there, and isn't
 * refused because of their own save.
 */
export const withSaved = <Row extends { id: unknown }>(rows: Row[], saved: Row | undefined) =>
  saved ? rows.map((row) => (row.id === saved.id ? saved : row)) : rows
