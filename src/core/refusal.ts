import { ClientError } from '@/utils/clientError'
import { bodySentence, errorMessage } from '@/utils/errorMessage'

/** What a failed request is told with. */
interface Refusal {
  text: string
  /** What the server objects to, by its names of the fields. */
  fields: Record<string, string>
}

/** What servers say of any record that isn't there: it names neither what nor why. */
const BARE_GONE = /^(찾을 수 없습니다|not found)\.?$/i
export const NOT_FOUND = '찾을 수 없습니다. 그사이 삭제되었을 수 있으니 목록에서 확인해 주세요.'

/** Keys that speak of the request as a whole. */
const WHOLE = ['detail', 'message', 'error', 'non_field_errors', 'google_error']

/**
 * The client's own sentence, else the server's words where they are fit to be shown, else the caller's sentence. Never fails.
 * With `labels` a text about single fields names them, for screens that show no message at the fields themselves.
 */
export async function readRefusal(
  error: unknown,
  fallback?: string,
  labels?: Record<string, string>,
): Promise<Refusal> {
  if (error instanceof ClientError && error.message) return { text: error.message, fields: {} }
  const words = await errorMessage(error, '')
  const own = await errorMessage(undefined, fallback)
  if (!words) return { text: withoutCodes(await bodySentence(error)) || own, fields: {} }
  const answered = answerFields(error)
  const whole = WHOLE.map((name) => sentencesOf(answered[name]).join(' ')).find(Boolean)
  const about = Object.entries(answered)
    .map(([field, value]) => [field, messagesOf(value)] as const)
    .filter(([field, messages]) => messages.length && !WHOLE.includes(field))
  const labelled = labels && about.map(([field, texts]) => `${labels[field] ?? field}: ${texts.join(', ')}`)
  if (BARE_GONE.test(whole || words)) return { text: NOT_FOUND, fields: {} }
  return {
    text: whole || labelled?.join(' / ') || sentencesOf(answered).join(' ') || withoutCodes(words) || own,
    fields: Object.fromEntries(about.map(([field, texts]) => [field, texts.join(' ')])),
  }
}

/** What a refused request's answer holds, also besides words: codes, keys of records. */
export function answerFields(error: unknown): Record<string, unknown> {
  const data = (error as { response?: { data?: unknown } } | undefined)?.response?.data
  return typeof data === 'object' && data && !Array.isArray(data) ? (data as Record<string, unknown>) : {}
}

const messagesOf = (value: unknown) =>
  [value].flat().filter((text): text is string => typeof text === 'string' && !!withoutCodes(text.trim()))

/** "plan_limit_reached" is for programs, and "Bad Request" is what a status is called: neither explains anything to people. */
const CODE = /^([\w.:/-]+|[A-Z][a-z]+( [A-Z][a-z]+)+)$/
const withoutCodes = (text: string) => (CODE.test(text) ? '' : text)

/** All that an answer says to people, whatever its form, in its order. */
export const sentencesOf = (value: unknown): string[] =>
  typeof value === 'object' && value
    ? Object.values(value).flatMap(sentencesOf)
    : messagesOf(value).map((text) => text.trim())
