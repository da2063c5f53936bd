import { ClientError } from '@/utils/clientError'
import { answerFields, fieldMessage } from '@/utils/answerFields'
import { bodySentence, errorMessage } from '@/utils/errorMessage'
import { applyCurrentMemberTitle } from '@/utils/memberTerminology'

type Labels = Record<string, string>

/** What the server objects to, by field; nothing of an answer that must not be shown. */
export async function personFieldErrors(error: unknown, labels: Labels): Promise<Labels> {
  if (!(await errorMessage(error, ''))) return {}
  const messages = Object.entries(answerFields(error)).map(([field, value]) => [field, fieldMessage(value)])
  return Object.fromEntries(messages.filter(([field, text]) => text && field! in labels))
}

/** One sentence for a refused save: about the whole, else about the first field. */
export async function personErrorText(error: unknown, labels: Labels, fallback: string): Promise<string> {
  // Uploads speak of handing in; the button here saves.
  if (error instanceof ClientError) return error.message.replaceAll('제출', '저장')
  if (!(await errorMessage(error, ''))) return (await bodySentence(error)) || fallback
  const { detail, ...fields } = answerFields(error)
  if (detail) return fieldMessage(detail) || fallback
  const [field = '', value] = Object.entries(fields)[0] ?? []
  const text = fieldMessage(value)
  return text ? `${applyCurrentMemberTitle(labels[field] ?? field)}: ${text}` : fallback
}
