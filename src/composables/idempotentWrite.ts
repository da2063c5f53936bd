import { computed, ref } from 'vue'
import { failureKind, isCancelled, statusOf } from '@/core/errors'
import { fileMark } from '@/utils/fileMark'
import { createRequestId } from '@/utils/requestIdentity'
import { withNote } from './useWrite'

export const UNKNOWN = '처리 결과를 확인하지 못했습니다.'
/** Shown while the input is locked after a request without a response. */
export const UNSETTLED = `${UNKNOWN} 내용을 바꾸기 전에 같은 요청으로 다시 시도해 주세요. 이미 처리됐다면 중복 저장하지 않습니다.`
/** Shown after a second request without a response, when the input is unlocked. */
export const SILENT_AGAIN = `이번에도 ${UNKNOWN} 이미 처리됐는지 먼저 확인해 주세요. 같은 내용은 다시 눌러도 한 번만 처리되지만, 바꾼 내용은 새로 처리될 수 있습니다.`

/** Shown when a repeated request is refused: the first one may have succeeded, and may be the reason for the refusal. */
export const REFUSED_AGAIN = '앞서 보낸 요청이 이미 처리됐을 수 있습니다. 내용을 바꾸기 전에 확인해 주세요.'

/** Statuses with which a repeated request can fail although the first one has succeeded. */
const TELLS_NOTHING = [0, 401, 403, 404, 408, 429]
/** Whether the request may have succeeded. `isRepetition`: it was sent before without a clear response. */
export const isStillOpen = (cause: unknown, isRepetition: boolean) =>
  (failureKind(cause) === 'uncertain' && !isCancelled(cause)) ||
  (isRepetition && TELLS_NOTHING.includes(statusOf(cause)))

/**
 * Sends requests that are hard to undo (a payment, a booking, a message) so that they are carried out only once. The server
 * recognises a repeated request by its key, but a corrected one would be carried out in addition. So after a request without a
 * response the same request is sent again; lock the input while `isUnsettled`. If that gets no response either, the user has to
 * check the result, and the input is unlocked. Unchanged content keeps its key, even after the server has refused a repetition.
 */
export function createIdempotentWrite<Body, Answer>(
  send: (body: Body, key: string) => Promise<Answer>,
  options: {
    /**
     * Returns the part of the body that identifies a request, for example without the revision that the request itself changes.
     */
    contentOf?: (body: Body) => unknown
    makeKey?: () => string
  } = {},
) {
  const { contentOf = (body) => body, makeKey = createRequestId } = options
  /** Requests without a clear response, by content. `body` is missing once the server has refused a repetition. */
  const silent = new Map<string, { body?: Body; key: string }>()
  const waiting = ref<string>()
  const isUnsettled = computed(() => waiting.value !== undefined)
  const note = ref('')
  return {
    isUnsettled,
    /** Message while the result is unknown. `useWrite` and composables based on it show it automatically. */
    note,
    attempt,
    /** Whether this body was sent before without a clear response. Sending it again doesn't carry it out twice. */
    isRepetition: (body: Body) => !!note.value && silent.has(textOf(contentOf(body))),
    /** Forgets all earlier requests: the same content counts as a new request. */
    forget,
  }

  /** `write` returns the body of a new request. The body must not be modified afterwards. */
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
        // Keep the key, but not the body: the server has refused it, for example because of an outdated revision. If the user
        // sends the same content again, `write` creates a new body.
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

/**
 * Returns the content as text for comparison. Files need a mark of their own: `JSON.stringify` would turn
 * each into `{}`.
 */
const textOf = (content: unknown) =>
  JSON.stringify(content, (_name, value) => (value instanceof File ? fileMark(value) : value))
