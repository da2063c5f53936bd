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
  if (Array.isArray(value)) return value.map(bare).sort().join('\n')
  const text = String(value ?? '')
    .replace(/\s+/g, ' ')
    .trim()
  return /^[\d -]+$/.test(text) ? text.replace(/[ -]/g, '') : text
}
