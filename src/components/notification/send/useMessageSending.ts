import { computed, ref } from 'vue'
import {
  SENDING_AGAIN,
  sendMessages,
  UNCERTAIN_MESSAGE,
  type SmsSendOutcome,
  type SmsSendRequest,
} from '@/api/messages'
import { listNotificationRecipients } from '@/api/notificationRecipients'
import { askWhomToInclude } from '@/composables/askWhomToInclude'
import { createIdempotentWrite } from '@/composables/idempotentWrite'
import { useSavedRecord } from '@/composables/useSavedRecord'
import { useWrite } from '@/composables/useWrite'
import { failureKind, isCancelled, logFailure, cancelUnless } from '@/core/errors'
import { useAsk } from '@/core/overlay/ask'
import { useNotifications } from '@/core/overlay/notifications'
import { readIfPossible } from '@/core/readIfPossible'
import { readRefusal } from '@/core/refusal'
import { briefNames } from '@/utils/briefNames'
import { ClientError } from '@/utils/clientError'
import { formatCount } from '@/utils/count'
import { timestampOf } from '@/utils/dates'
import { digitsOnly } from '@/utils/digits'
import { groupByReason, reasonText } from '@/utils/rowsByReason'
import { isMobileNumber } from '@/utils/notificationRecipients'
import { createRequestKey } from '@/utils/requestIdentity'
import { usePlaceholderQuestion } from '../messageRules'
import { useSentMessages } from '../sentMessages'
import { readReached } from './readReached'
import type { MessageDraft } from './useMessageDraft'

const NOT_SENT = '전송 요청을 처리하지 못했습니다. 다시 시도해 주세요.'
const INCOMPLETE = '필수 항목을 확인해 주세요.'
const NUMBERS_UNREAD = {
  title: '그래도 보낼까요?',
  message: '그사이 수신번호가 바뀌었는지 확인하지 못했습니다. 그래도 진행할까요?',
  confirmText: '보내기',
  type: 'warning',
} as const

/**
 * Sends a draft once. A scheduled message has a key and must be repeated unchanged until it gets a response: a
 * corrected one would be sent in addition. A message that is sent now has no key.
 */
export function useMessageSending(
  center: string,
  draft: MessageDraft,
  told: { accepted: () => unknown; pointsChanged: () => unknown },
) {
  const notify = useNotifications()
  const ask = useAsk()
  const { busy, error, run } = useWrite(NOT_SENT)
  const { isUnsettled, note, attempt } = createIdempotentWrite(
    (request: SmsSendRequest, request_key) => sendMessages(center, { ...request, request_key }),
    { makeKey: createRequestKey },
  )
  const saved = useSavedRecord<undefined>({
    markSaved: told.accepted,
    page: () => ({ name: 'NotificationReservationList', params: { code: center }, replace: false }),
  })
  /** The last message may have been sent. `send` does nothing until `askAgain` or `continueWithRest` has settled it. */
  const isUnclear = ref(false)
  /** Time of the last attempt to send. The history since then shows whether it succeeded. */
  const triedAt = ref(0)
  /** Time at which the last message is to be sent. */
  let dueAt = 0
  let isLooking = false
  const isMeantAsWritten = usePlaceholderQuestion()
  const sent = useSentMessages()
  return {
    busy,
    error,
    hasTried: computed(() => triedAt.value > 0),
    isUnclear,
    isUnsettled,
    /** Whether the last message is scheduled for later. It would then be among the scheduled messages, not in the history. */
    isWaiting: () => dueAt > Date.now(),
    /** Disables the fields. */
    isLocked: computed(() => busy.value || saved.isSaved.value || isUnsettled.value),
    send,
    askAgain,
    continueWithRest,
  }

  async function send() {
    if (saved.isSaved.value) return void (await run(saved.again, saved.show))
    if (isUnclear.value) return
    if (!isUnsettled.value && !isComplete()) return
    const isMeant = async () => (await isMeantAsWritten(draft.form.message)) && (await isMeantAgain())
    if (!isUnsettled.value && !(await isMeant())) return
    await run(async () => {
      if (!isUnsettled.value) await followNumbers()
      return post(draft.toRequest())
    }, take)
  }

  function isComplete() {
    if (draft.check()) return true
    error.value = INCOMPLETE
    return false
  }

  function message() {
    return { center, text: draft.form.message, reservedAt: draft.form.reservedAt }
  }

  async function isMeantAgain() {
    const { recipients } = draft.form
    const reached = sent.reached(message())
    const again = recipients.filter(({ tel }) => reached.has(tel))
    if (!again.length) return true
    const others = recipients.length - again.length
    const names = briefNames(again.map(({ name, tel }) => name || tel))
    const whom = await askWhomToInclude(ask, others, {
      title: '같은 문자를 한 번 더 보낼까요?',
      message: `방금 같은 내용을 보낸 ${formatCount(again.length)}명: ${names}`,
      only: `나머지 ${formatCount(others)}명에게만`,
      all: '모두에게',
      anyway: '한 번 더 보내기',
    })
    if (whom === 'fitting') draft.removeAccepted([...reached])
    return whom
  }

  /** Updates phone numbers that a colleague has corrected: the old ones may belong to strangers. */
  async function followNumbers() {
    const ids = draft.form.recipients.flatMap(({ members = [] }) => members.map(({ id }) => id))
    if (!ids.length) return
    const present = await readIfPossible((signal) => listNotificationRecipients(center, ids, signal))
    if (!present) return cancelUnless(await ask(NUMBERS_UNREAD))
    const moved = draft.followNumbers(present)
    const what = groupByReason(moved, ({ tel }) =>
      isMobileNumber(tel) ? '새 번호로 변경' : '연락처 없음·형식 오류로 제외',
    )
    const news = what.map((group) => reasonText(group, ({ name }) => name)).join(' · ')
    // Shown until it is closed: people who are left out must be informed in another way.
    if (news) notify.info(news, { timeout: false })
    if (!draft.check()) throw new ClientError(INCOMPLETE)
  }

  /**
   * Asks before a message that may have been sent is sent again. Leaves out people who have received it according to the history.
   */
  async function askAgain() {
    if (isLooking || !isComplete()) return false
    isLooking = true
    const { recipients, message } = draft.form
    const reached = await readReached(center, recipients, message, triedAt.value).finally(
      () => (isLooking = false),
    )
    const others = recipients.length - reached.length
    if (!others) {
      isUnclear.value = false
      await run(
        async () => undefined,
        () => finish('발송을 접수했습니다.'),
      )
      return false
    }
    const question = reached.length && {
      title: `나머지 ${formatCount(others)}명에게 보낼까요?`,
      message: `발송 내역에 접수된 ${formatCount(reached.length)}명은 제외합니다.\n${SENDING_AGAIN.message}`,
    }
    if (!(await ask({ ...SENDING_AGAIN, ...question }))) return false
    draft.removeAccepted(reached)
    isUnclear.value = false
    return true
  }

  /** Treats the last message as sent, and continues with the remaining recipients. */
  function continueWithRest() {
    isUnclear.value = false
    error.value = ''
    sent.add({ ...message(), tels: [...draft.asked] })
    draft.continueWithRest()
  }

  async function post(request: SmsSendRequest) {
    if (!isUnsettled.value) dueAt = draft.isScheduled ? timestampOf(draft.form.reservedAt) : 0
    triedAt.value = Date.now()
    try {
      return await (request.reserveDT ? attempt(() => request) : sendMessages(center, request))
    } catch (cause) {
      if (isCancelled(cause)) throw cause
      logFailure('문자 발송 실패', cause)
      // Load the balance again: a colleague may have used up the points, or the message was sent after all.
      told.pointsChanged()
      const { text: words } = await readRefusal(cause, '')
      if (request.reserveDT && note.value)
        throw new ClientError([words, note.value].filter(Boolean).join(' '))
      isUnclear.value = !request.reserveDT && failureKind(cause) === 'uncertain'
      if (!words && isUnclear.value) throw new ClientError(UNCERTAIN_MESSAGE)
      const look = request.reserveDT ? '예약 목록을 확인해 주세요.' : '발송 내역을 확인해 주세요.'
      throw new ClientError(`전송을 완료하지 못했습니다. ${words || NOT_SENT} ${look}`)
    }
  }

  function take(outcome: SmsSendOutcome | null): unknown {
    const { mode, sent_success, sent_failed, details } = outcome ?? {}
    if (mode === 'reserved') return finish('예약 발송 등록 완료')
    if (Number(sent_failed)) {
      const tels = (details ?? []).flatMap(({ success, phone }) => (success === true && phone) || [])
      sent.add({ ...message(), tels: tels.map((tel) => digitsOnly(tel)) })
      draft.removeAccepted(tels)
      error.value = `발송 접수 ${sent_success ?? 0}건, 실패 ${sent_failed}건입니다. 실패한 대상과 발송 내역을 확인해 주세요.`
      return void told.pointsChanged()
    }
    // The response reports neither a success nor a refusal.
    if (!draft.isScheduled && sent_success != null && !Number(sent_success)) {
      isUnclear.value = true
      return void (error.value = UNCERTAIN_MESSAGE)
    }
    return finish('발송을 접수했습니다.')
  }

  async function finish(text: string) {
    notify.success(text)
    sent.add({ ...message(), tels: [...draft.asked] })
    if (draft.waiting) {
      draft.continueWithRest()
      return void told.pointsChanged()
    }
    await saved.show(undefined)
  }
}
