type Values = Record<string, unknown>

/**
 * Whether a record holds exactly what was sent, including empty values. `undefined` stands for values that the server sets
 * itself. Servers may trim texts, remove the hyphens of numbers, and change the order of lists and of an object's fields. Set
 * `inOrder` if the order of lists matters.
 */
export const isSavedAs = <Sent extends object>(record: object, sent: Sent, { inOrder = false } = {}) =>
  Object.entries(sent).every(
    ([field, value]) =>
      value === undefined || bare((record as Values)[field], inOrder) === bare(value, inOrder),
  )

function bare(value: unknown, inOrder: boolean): string {
  if (Array.isArray(value)) {
    const items = value.map((item) => bare(item, inOrder))
    return (inOrder ? items : items.sort()).join('\n')
  }
  if (typeof value === 'object' && value) return bareFields(value, inOrder)
  return bareText(String(value ?? ''))
}

/** Removes what servers may change in a text: extra whitespace, and hyphens in numbers. */
export function bareText(written: string) {
  const text = written.replace(/\s+/g, ' ').trim()
  return /^\d[\d -]*$/.test(text) ? text.replace(/[ -]/g, '') : text
}

/** Leaves out empty fields, so that they equal missing ones. */
function bareFields(value: object, inOrder: boolean) {
  const fields = Object.entries(value).map(([field, part]) => [field, bare(part, inOrder)])
  return JSON.stringify(fields.filter(([, part]) => part).sort())
}
