import { errorMessage } from './errorMessage'

/** What a refused form's answer says, each message behind the label of its field; empty when nothing in it can be shown. */
export async function labelledErrors(error: unknown, labels: Record<string, string>): Promise<string> {
  // The check of the whole: nothing is shown of an answer that is a page, markup or too long.
  if (!(await errorMessage(error, ''))) return ''
  const { data } = (error as { response: { data: Record<string, unknown> } }).response
  const whole = [data.detail, data.error].find((text) => text && typeof text === 'string')
  if (whole) return whole as string
  return Object.entries(data)
    .map(([field, value]) => ({ field, text: Array.isArray(value) ? value.join(', ') : value }))
    .filter(({ text }) => text && typeof text === 'string')
    .map(({ field, text }) => `${labels[field] ?? field}: ${text}`)
    .join(' / ')
}
