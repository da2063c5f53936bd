type Values = Record<string, unknown>

/**
 * Whether a record holds exactly what was sent, empty values included. Undefined stands for what the server fills in itself.
 * Servers may trim texts, drop the hyphens of numbers, keep the fields of an object in another order, and order lists anew;
 * `inOrder` is for lists whose order is itself a part of what was sent.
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
