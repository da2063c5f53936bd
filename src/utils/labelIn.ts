/**
 * Returns the label of a value from the server, or `undefined` for an unknown one. `Object.hasOwn` leaves
 * out inherited names such as "constructor".
 */
export const labelIn = (labels: Record<string, string>, value: unknown) =>
  Object.hasOwn(labels, String(value)) ? labels[String(value)] : undefined

/** Converts a table of labels to options of a select field. */
export const toLabelOptions = <Value extends string>(labels: Record<Value, string>) =>
  (Object.entries(labels) as [Value, string][]).map(([value, label]) => ({ value, label }))
