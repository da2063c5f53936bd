import { computed, ref } from 'vue'
import { failureKind, isCancelled, statusOf } from '@/core/errors'
import { fileMark } from '@/utils/fileMark'
import { createRequestId } from '@/utils/requestIdentity'
import { withNote } from './useWrite'

export const UNKNOWN = '처리 결과를 확인하지 못했습니다.'
/** Shown while the input is locked, after a lost answer. */
export const UNSETTLED = `${UNKNOWN} 내용을 바꾸기 전에 같은 요청으로 다시 시도해 주세요. 이미 처리됐다면 중복 저장하지 않습니다.`
/** Shown after a second lost answer, when the input is free again. */
export const SILENT_AGAIN = `이번에도 ${UNKNOWN} 이미 처리됐는지 먼저 확인해 주세요. 같은 내용은 다시 눌러도 한 번만 처리되지만, 바꾼 내용은 새로 처리될 수 있습니다.`

/** A repetition was refused, which tells nothing of the attempt before it: the server may have refused it because that one was done. */
export const REFUSED_AGAIN = '앞서 보낸 요청이 이미 처리됐을 수 있습니다. 내용을 바꾸기 전에 확인해 주세요.'

/** Answers that refuse this attempt, but don't tell what became of an earlier one. */
const TELLS_NOTHING = [0, 401, 403, 404, 408, 429]
/** Whether nobody knows yet if the request was carried out; `isRepetition`: it went before, without a clear answer. */
export const isStillOpen = (cause: unknown, isRepetition: boolean) =>
  (failureKind(cause) === 'uncertain' && !isCancelled(cause)) ||
  (isRepetition && TELLS_NOTHING.includes(statusOf(cause)))

/**
 * For what can't be taken back easily: a payment, a booking, a message. The server knows a request by its key, and a corrected one
 * would be another: the same would be done twice. Where an answer was lost, exactly that request goes again; lock the input while
 * `isUnsettled`. When that tells nothing either, people look for themselves, and the input is theirs again: what they leave as it
 * was is still the same request, also after the server has refused a repetition of it.
 */
export function createSettledWrite<Body, Answer>(
  send: (body: Body, key: string) => Promise<Answer>,
  options: {
    /** What makes two requests the same; without the revision of a record that the request itself changes, say. */
    contentOf?: (body: Body) => unknown
    makeKey?: () => string
  } = {},
) {
  const { contentOf = (body) => body, makeKey = createRequestId } = options
  /** Sent without a clear answer, by content; without the body once the server has refused a repetition. */
  const silent = new Map<string, { body?: Body; key: string }>()
  const waiting = ref<string>()
  const isUnsettled = computed(() => waiting.value !== undefined)
  const note = ref('')
  return {
    isUnsettled,
    /** What people read as long as nobody knows; `useWrite` and what is made of it say so by themselves. */
    note,
    attempt,
    /** Whether it went before without a clear answer: sent again, it is done once. */
    isRepetition: (body: Body) => !!note.value && silent.has(textOf(contentOf(body))),
    /** Begins anew: from now on the same content is another request. */
    forget,
  }

  /** `write` gives the body of a new request, which nobody changes any more. */
  async function attempt(write: () => Body) {
    const body = waiting.value === undefined ? write() : silent.get(waiting.value)!.body!
    const content = textOf(contentOf(body))
    const earlier = silent.get(content)
    const request = { body: earlier?.body ?? body, key: earlier?.key ?? makeKey() }
    try {
      const answer = await send(request.body, request.key)
      forget()
      return answer
    } catch (cause) {
      if (isStillOpen(cause, !!earlier)) {
        silent.set(content, request)
        waiting.value = earlier ? undefined : content
        note.value = earlier ? SILENT_AGAIN : UNSETTLED
      } else {
        // The same content keeps its key. Its body is made anew (with a newer revision, say), as the server wouldn't take the old
        // one.
        if (earlier) silent.set(content, { key: earlier.key })
        waiting.value = undefined
        note.value = silent.size ? REFUSED_AGAIN : ''
      }
      throw withNote(cause, note.value)
    }
  }

  function forget() {
    silent.clear()
    waiting.value = undefined
    note.value = ''
  }
}

/** Files have no text of their own. */
const textOf = (content: unknown) =>
  JSON.stringify(content, (_name, value) => (value instanceof File ? fileMark(value) : value))
