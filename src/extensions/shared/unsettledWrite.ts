import { computed, shallowRef } from 'vue'
import { failureKind, statusOf } from '@/core/errors'

/** Why the input is locked. */
export const UNSETTLED =
  '처리 결과를 확인하지 못했습니다. 내용을 바꾸기 전에 같은 요청으로 다시 시도해 주세요. 이미 처리됐다면 중복 저장하지 않습니다.'

/** They refuse this attempt, and don't tell what became of an earlier one. */
const TELLS_NOTHING = [401, 403, 404, 408, 429]

/**
 * For writes that add something, such as a payment. The server knows a request by its key, and a corrected one would be another:
 * the same would be done twice. Where an answer was lost, exactly that request goes again until it has its answer; lock the
 * input while `isUnsettled`.
 */
export function createUnsettledWrite<Body, Answer>(send: (body: Body) => Promise<Answer>) {
  /** Sent without a clear answer. */
  const unsettled = shallowRef<Body>()
  return {
    isUnsettled: computed(() => unsettled.value !== undefined),
    attempt,
    /** The same done once more on purpose is another request. */
    forget: () => void (unsettled.value = undefined),
  }

  /** `write` gives the body of a new request. */
  async function attempt(write: () => Body) {
    const sent = unsettled.value ?? write()
    try {
      const answer = await send(sent)
      unsettled.value = undefined
      return answer
    } catch (cause) {
      if (failureKind(cause) === 'uncertain') unsettled.value = sent
      else if (statusOf(cause) && !TELLS_NOTHING.includes(statusOf(cause))) unsettled.value = undefined
      throw cause
    }
  }
}
