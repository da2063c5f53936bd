import { ClientError } from '@/utils/clientError'
import { bodySentence, errorMessage } from '@/utils/errorMessage'

/** Message for a failed request. */
interface Refusal {
  text: string
  /** The server's messages about single fields, by its names of the fields. */
  fields: Record<string, string>
}

/** The server's general message for a missing record: it names neither the record nor the reason. */
const BARE_GONE = /^(찾을 수 없습니다|not found)\.?$/i
export const NOT_FOUND = '찾을 수 없습니다. 그사이 삭제되었을 수 있으니 목록에서 확인해 주세요.'

/** Fields whose messages are about the whole request. */
const WHOLE = ['detail', 'message', 'error', 'non_field_errors', 'google_error']

/**
 * Returns the client's own message, else the server's if people can understand it, else `fallback`. Never
 * rejects. `labels` adds the names of fields to messages about them, for screens that show none at the
 * fields themselves.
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

/** Returns the response body of a refused request. It may hold codes and record keys besides messages. */
export function answerFields(error: unknown): Record<string, unknown> {
  const data = (error as { response?: { data?: unknown } } | undefined)?.response?.data
  return typeof data === 'object' && data && !Array.isArray(data) ? (data as Record<string, unknown>) : {}
}

const messagesOf = (value: unknown) =>
  [value].flat().filter((text): text is string => typeof text === 'string' && !!withoutCodes(text.trim()))

/**
 * Matches codes such as "plan_limit_reached" and names of statuses such as "Bad Request": neither explains
 * anything to people.
 */
const CODE = /^([\w.:/-]+|[A-Z][a-z]+( [A-Z][a-z]+)+)$/
const withoutCodes = (text: string) => (CODE.test(text) ? '' : text)

/** Returns all messages in a response body, whatever its structure, in their order. */
export const sentencesOf = (value: unknown): string[] =>
  typeof value === 'object' && value
    ? Object.values(value).flatMap(sentencesOf)
    : messagesOf(value).map((text) => text.trim())
