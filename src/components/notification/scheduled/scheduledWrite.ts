import { toRef } from 'vue'
import type { ScheduledSms } from '@/api/messages'
import { useWrite } from '@/composables/useWrite'
import { failureKind, isGone } from '@/core/errors'
import { answerFields, readRefusal } from '@/core/refusal'
import { ClientError } from '@/utils/clientError'

/** State and functions that the list and its dialogs share. */
export interface ScheduledActions {
  /** Whether an action is running. Only one runs at a time. */
  busy: boolean
  /** Reads the list again at once. */
  refresh: () => unknown
  takeSaved: (saved?: Partial<ScheduledSms>) => unknown
}
const NOT_DONE = '처리하지 못했습니다. 다시 시도해 주세요.'
const UNCERTAIN = '처리 결과를 확인하지 못했습니다. 목록에서 현재 상태를 확인해 주세요.'
/** Refers to the history, because a message that has been sent is no longer in the list of scheduled ones. */
export const PERHAPS_SENT = '발송 접수 여부를 확인하지 못했습니다. 발송 내역을 확인해 주세요.'
const GONE = '예약 목록에 없는 문자입니다. 이미 발송되었거나 취소되었습니다. 발송 내역을 확인해 주세요.'

/** Returns whether a text mentions the history. Dialogs then offer to open it. */
export const namesHistory = (text: string) => text.includes('발송 내역')

/** Runs an action on a scheduled message. If it fails, the list shows the current state. */
export function useScheduledWrite(
  actions: ScheduledActions,
  { tell, uncertain = UNCERTAIN }: { tell?: (text: string) => unknown; uncertain?: string } = {},
) {
  const { busy, error, run } = useWrite(NOT_DONE, {
    busy: toRef(actions, 'busy'),
    uncertain,
    tell(text) {
      tell?.(text)
      actions.refresh()
    },
  })
  return {
    busy,
    error,
    run: <Answer>(write: () => Promise<Answer>, done: (answer: Answer) => unknown) =>
      run(() => write().catch(tellAllFields), done),
  }
}

/** Shows the errors of all fields. "message" is a field here: its error must not hide the others. */
async function tellAllFields(cause: unknown): Promise<never> {
  if (isGone(cause)) throw new ClientError(GONE)
  const { detail, ...fields } = answerFields(cause)
  if (detail || !fields.message || failureKind(cause) === 'uncertain') throw cause
  const words = { response: { data: Object.values(fields) } }
  throw new ClientError((await readRefusal(words, NOT_DONE)).text)
}
