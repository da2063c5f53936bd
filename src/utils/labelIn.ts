/** The label of a value that the server sent; undefined for one that is not in the table, "constructor" included. */
export const labelIn = (labels: Record<string, string>, value: unknown) =>
  Object.hasOwn(labels, String(value)) ? labels[String(value)] : undefined

/** The choices of a table of labels, in its order. */
export const toLabelOptions = <Value extends string>(labels: Record<Value, string>) =>
  (Object.entries(labels) as [Value, string][]).map(([value, label]) => ({ value, label }))
