type Values = Record<string, any>

/** Whether a record holds what was sent: servers may drop the hyphens of numbers and the blanks around texts. */
export const isSavedAs = (record: Values, sent: Values, fields: readonly string[]) =>
  fields.every((field) => bare(record[field]) === bare(sent[field]))

const bare = (value: unknown) => String(value ?? '').replace(/[\s-]/g, '')
