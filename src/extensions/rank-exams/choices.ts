/** Stands for "none": a select can't hold an empty value. */
export const NONE = 0

/** Returns the options of a select, starting with one for "none". */
export const choicesWithNone = (none: string, records: readonly { id: number; name: string }[]) => [
  { value: NONE, label: none },
  ...records.map(({ id, name }) => ({ value: id, label: name })),
]
