type Values = Record<string, unknown>

/**
 * Whether a record holds exactly what was sent, empty values included. Undefined stands for what the server fills in itself.
 * Servers may trim texts, drop the hyphens of numbers and order lists anew.
 */
export const isSavedAs = <Sent extends object>(record: object, sent: Sent) =>
  Object.entries(sent).every(
    ([field, value]) => value === undefined || bare((record as Values)[field]) === bare(value),
  )

function bare(value: unknown): string {
  return Array.isArray(value) ? value.map(bare).sort().join('\n') : bareText(String(value ?? ''))
}

/** What stays of a text whatever a server tidies in it. */
export function bareText(written: string) {
  const text = written.replace(/\s+/g, ' ').trim()
  return /^[\d -]+$/.test(text) ? text.replace(/[ -]/g, '') : text
}
