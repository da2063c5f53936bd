import { answerFields, fieldMessage } from '@/utils/answerFields'
import { ClientError } from '@/utils/clientError'
import { bodySentence, errorMessage } from '@/utils/errorMessage'

/** What a failed request is told with. */
export interface Refusal {
  text: string
  /** What the server objects to, by its names of the fields: the first message of each. */
  fields: Record<string, string>
}

/** Keys that speak of the request as a whole. */
const WHOLE = ['detail', 'message', 'error', 'non_field_errors']

/** The client's own sentence, else the server's words where they are fit to be shown, else the caller's sentence. Never fails. */
export async function readRefusal(error: unknown, fallback: string): Promise<Refusal> {
  if (error instanceof ClientError) return { text: error.message || fallback, fields: {} }
  const text = await errorMessage(error, '')
  if (!text) return { text: (await bodySentence(error)) || fallback, fields: {} }
  const answered = answerFields(error)
  const about = Object.entries(answered).map(([field, value]) => [field, fieldMessage(value)] as const)
  const whole = WHOLE.map((name) => fieldMessage(answered[name])).find(Boolean)
  return {
    text: whole ?? text,
    fields: Object.fromEntries(about.filter(([field, words]) => words && !WHOLE.includes(field))),
  }
}
