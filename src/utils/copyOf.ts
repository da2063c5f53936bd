/** Returns a deep copy of a record that contains only JSON values. */
export const copyOf = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value))
