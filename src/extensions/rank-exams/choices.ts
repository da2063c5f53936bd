/** A select can't hold an empty value: this one stands for none. */
export const NONE = 0

/** Records to choose from, and before them words for none of them. */
export const choicesWithNone = (none: string, records: readonly { id: number; name: string }[]) => [
  { value: NONE, label: none },
  ...records.map(({ id, name }) => ({ value: id, label: name })),
]
