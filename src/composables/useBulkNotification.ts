import { computed, toValue, type MaybeRefOrGetter } from 'vue'
import { useRouter } from 'vue-router'
import { listNotificationRecipients } from '@/api/notificationRecipients'
import { failureKind } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'
import { useStaffAccess } from '@/core/center/staffAccess'
import type { MessageTarget } from '@/core/tableTypes'
import { useUserStore } from '@/core/session/userStore'
import { ClientError } from '@/utils/clientError'
import {
  NOTIFICATION_RECIPIENT_LIMIT,
  isMessageText,
  normalizeNotificationRecipients,
  type NotificationSelection,
} from '@/utils/notificationRecipients'
import { useCenter } from './useCenter'
import { useWrite } from './useWrite'

interface BulkNotificationOptions {
  recipients: MaybeRefOrGetter<MessageTarget[] | undefined>
  /** A prepared text. It belongs to the account for which it was written. */
  message?: MaybeRefOrGetter<string>
}

const NOT_ALLOWED = '문자 발송 권한이 없습니다.'
const NO_NUMBERS = '수신번호를 확인하지 못했습니다. 다시 시도해 주세요.'

/** Hands chosen people, and perhaps a prepared text, over to the message composer. */
export function useBulkNotification(options: BulkNotificationOptions) {
  const router = useRouter()
  const user = useUserStore()
  const notify = useNotifications()
  const center = useCenter()
  const userId = () => String(user.userInfo?.id ?? '')
  const access = useStaffAccess(center)
  const canSend = computed(() => access.can('notifications', 'manage'))
  const hasMessage = 'message' in options
  const preparedFor = userId()
  const targets = () => toValue(options.recipients) ?? []

  const { busy, run } = useWrite(NO_NUMBERS, {
    owner: () => JSON.stringify([userId(), canSend.value, targets(), toValue(options.message)]),
    uncertain: NO_NUMBERS,
    tell: (text) => notify.error(text),
  })
  return { busy, canSend, compose }

  /** Answers whether the composer has opened. */
  async function compose() {
    if (busy.value) return false
    if (!canSend.value) return refuse(notify.error, NOT_ALLOWED)
    const sender = userId()
    if (!sender || (hasMessage && sender !== preparedFor))
      return refuse(notify.info, '기관이나 계정이 변경되었습니다. 안내 창을 다시 열어 주세요.')
    const message = toValue(options.message)
    if (hasMessage && !isMessageText(message))
      return refuse(notify.info, '안내 내용을 확인하지 못했습니다. 안내 창을 다시 열어 주세요.')
    const chosen = targets()
    if (!chosen.length) return refuse(notify.info, '대상을 선택해 주세요.')
    if (chosen.length > NOTIFICATION_RECIPIENT_LIMIT)
      return refuse(notify.info, '한 번에 최대 1,000명까지 선택해 주세요.')

    let hasOpened = false
    await run(
      () => withNumbers(chosen),
      async (people) => {
        const normalized = normalizeNotificationRecipients(people)
        if (!normalized.recipients.length)
          return refuse(notify.info, '선택한 대상에 유효한 휴대폰 번호가 없습니다.')
        hasOpened = await openComposer({
          ...normalized,
          ...(hasMessage && { message }),
          centerCode: center,
          userId: sender,
          createdAt: Date.now(),
        })
      },
    )
    return hasOpened
  }

  function refuse(tell: (text: string) => unknown, reason: string) {
    tell(reason)
    return false
  }

  /** Members' numbers come from the server; one that it no longer knows has none. */
  async function withNumbers(chosen: MessageTarget[]) {
    const memberIds = new Set(chosen.flatMap((t) => ('memberId' in t ? String(t.memberId) : [])))
    const records = memberIds.size
      ? await listNotificationRecipients(center, [...memberIds]).catch((cause) => {
          throw new ClientError(failureKind(cause) === 'forbidden' ? NOT_ALLOWED : NO_NUMBERS)
        })
      : []
    const known = new Map(records.map((record) => [String(record.id), record]))
    return chosen.map((t) => ('memberId' in t ? known.get(String(t.memberId)) : t))
  }

  async function openComposer(selection: NotificationSelection) {
    const state = { notificationSelection: selection as never }
    // On a slow connection its page takes a while, too.
    busy.value = true
    const failure = await router
      .push({ name: 'NotificationSend', params: { code: center }, state })
      .finally(() => (busy.value = false))
    const { name, params } = router.currentRoute.value
    return !failure && name === 'NotificationSend' && params.code === center
  }
}
