/** A deep copy of a record as the server sends it. */
export const copyOf = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value))
