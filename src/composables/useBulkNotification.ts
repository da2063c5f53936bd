import { computed, onScopeDispose, ref, shallowRef, toValue, type MaybeRefOrGetter } from 'vue'
import { useRouter } from 'vue-router'
import { readFormerAmong } from '@/api/members'
import { listNotificationRecipients, type RecipientRecord } from '@/api/notificationRecipients'
import { isForbidden } from '@/core/errors'
import { useAsk } from '@/core/overlay/ask'
import { useNotifications } from '@/core/overlay/notifications'
import { useStaffAccess } from '@/core/center/staffAccess'
import type { MessageTarget } from '@/core/tableTypes'
import { currentAccount } from '@/core/session/authSession'
import { formatCount } from '@/utils/count'
import {
  NOTIFICATION_RECIPIENT_LIMIT,
  isMessageText,
  isMobileNumber,
  normalizeNotificationRecipients,
  type NotificationSelection,
} from '@/utils/notificationRecipients'
import { groupByReason, reasonText } from '@/utils/rowsByReason'
import { formatPhoneNumber, phoneDigits } from '@/utils/phone'
import { askWhomToInclude } from './askWhomToInclude'
import { useCenter } from './useCenter'
import { useDistinctNames } from './useDistinctNames'

const NOT_CHECKED = '수신번호를 확인하지 못했습니다. 다시 시도해 주세요.'

interface BulkNotificationOptions {
  recipients: MaybeRefOrGetter<MessageTarget[] | undefined>
  /**
   * Loads the recipients again. Needed if their phone numbers or states come from the list's rows; members' phone numbers are
   * always loaded again.
   */
  present?: () => Promise<MessageTarget[] | undefined> | undefined
  /** Number of rows in the list from which the recipients were selected. */
  listed?: () => number
  /** A prepared text. It belongs to the centre and account for which it was written. */
  message?: MaybeRefOrGetter<string>
}

/** Hands chosen people, and perhaps a prepared text, over to the message composer. */
export function useBulkNotification(options: BulkNotificationOptions) {
  const router = useRouter()
  const notify = useNotifications()
  const ask = useAsk()
  const center = useCenter()
  const access = useStaffAccess(center)
  const canSend = computed(() => access.can('notifications', 'manage'))
  const hasMessage = 'message' in options
  const preparedFor = currentAccount()

  /** The recipients that the open question is about, to tell people of the same name apart. */
  const asked = shallowRef<MessageTarget[]>([])
  const distinctName = useDistinctNames(asked, toPerson)

  const busy = ref(false)
  const leaving = new AbortController()
  onScopeDispose(() => leaving.abort())
  return { busy, canSend, compose }

  async function compose(): Promise<boolean | undefined> {
    if (busy.value) return
    if (!canSend.value) return void notify.error('문자 발송 권한이 없습니다.')
    const sender = currentAccount()
    const isOwner = () => currentAccount() === sender
    if (!sender || (hasMessage && sender !== preparedFor)) {
      notify.info('기관이나 계정이 변경되었습니다. 안내 창을 다시 열어 주세요.')
      return false
    }
    const message = toValue(options.message)
    if (hasMessage && !isMessageText(message)) {
      notify.info('안내 내용을 확인하지 못했습니다. 안내 창을 다시 열어 주세요.')
      return false
    }
    const targets = toValue(options.recipients) ?? []
    const refusal = refusalOf(targets)
    if (refusal) return void notify.info(refusal)

    const chosen = JSON.stringify(targets)
    const present = await readCurrent(targets)
    const meant = await confirmTargets(present, targets)
    if (!meant || busy.value || leaving.signal.aborted) return
    const isUnchanged = () =>
      isOwner() &&
      canSend.value &&
      JSON.stringify(toValue(options.recipients) ?? []) === chosen &&
      toValue(options.message) === message
    // Stay busy until the composer's page has opened, which takes a while on a slow connection.
    busy.value = true
    try {
      const people = await withNumbers(meant)
      if (leaving.signal.aborted || !isUnchanged()) return
      const normalized = normalizeNotificationRecipients(people)
      if (!normalized.recipients.length)
        return void notify.info('선택한 대상에 유효한 휴대폰 번호가 없습니다.')
      // Count people, not rows: somebody may be listed for two lessons.
      const unreached = new Map(
        meant
          .filter((_, at) => !isMobileNumber(phoneDigits(people[at]?.tel)))
          .map((one) => ['memberId' in one ? `${one.memberId}` : one, one]),
      )
      const selection: NotificationSelection = {
        ...normalized,
        invalid: unreached.size,
        unreached: [...unreached.values()].map(distinctName),
        ...(hasMessage && { message }),
        chosen: meant.length,
        listed: options.listed?.(),
        centerCode: center,
        userId: sender,
        createdAt: Date.now(),
      }
      return await openComposer(selection)
    } catch (error) {
      if (leaving.signal.aborted || !isOwner()) return
      notify.error(isForbidden(error) ? '문자 발송 권한이 없습니다.' : NOT_CHECKED)
    } finally {
      busy.value = false
    }
  }

  function refusalOf(targets: MessageTarget[]) {
    if (!targets.length) return '대상을 선택해 주세요.'
    return targets.length > NOTIFICATION_RECIPIENT_LIMIT ? '한 번에 최대 1,000명까지 선택해 주세요.' : ''
  }

  /** Loads the recipients' current data where the caller supports it, and looks up former members if the list can't tell them. */
  async function readCurrent(targets: MessageTarget[]) {
    busy.value = true
    const unclear = targets.flatMap((one) =>
      'memberId' in one && typeof one.hasLeft !== 'boolean' ? String(one.memberId) : [],
    )
    const [present = targets, former] = await Promise.all([
      options.present?.(),
      readFormerAmong(center, unclear),
    ])
    busy.value = false
    return present.map((one) =>
      former && 'memberId' in one && unclear.includes(String(one.memberId))
        ? { ...one, hasLeft: former.has(String(one.memberId)) }
        : one,
    )
  }

  /**
   * Asks before a message also goes to former members, cancelled reservations and the like: they are easily included when a whole
   * list is selected.
   */
  async function confirmTargets(targets: MessageTarget[], shown: MessageTarget[]) {
    // Count people, not rows: somebody may be listed for two lessons.
    const fitting = new Set(targets.filter((one) => !whyNot(one)).map(personOf))
    const isFitting = (one: MessageTarget) => fitting.has(personOf(one))
    const others = new Map(targets.filter((one) => !isFitting(one)).map((one) => [personOf(one), one]))
    const wereShown = new Set(shown.filter(whyNot).map(personOf))
    // Don't ask if the message fits none of the selected people, and the list has shown why: the user means it.
    const isMeant = !fitting.size && [...others.keys()].every((person) => wereShown.has(person))
    if (!others.size || isMeant) return targets
    asked.value = targets
    const whom = await askWhomToInclude(ask, fitting.size, {
      title: fitting.size ? '모두에게 보낼까요?' : '그래도 보낼까요?',
      message: () =>
        groupByReason([...others.values()], whyNot)
          .map((group) => reasonText(group, (one) => distinctName(one) || '이름 없음'))
          .join('\n'),
      only: `${formatCount(fitting.size)}명에게만`,
      all: '모두에게',
      anyway: '보내기',
    })
    return whom && (whom === 'all' ? targets : targets.filter(isFitting))
  }

  /** Loads members' current phone numbers. A member whom the server no longer knows becomes `undefined`. */
  async function withNumbers(targets: MessageTarget[]) {
    const memberIds = new Set(targets.flatMap((t) => ('memberId' in t ? String(t.memberId) : [])))
    const known = new Map<string, RecipientRecord>()
    if (memberIds.size)
      for (const record of await listNotificationRecipients(center, [...memberIds], leaving.signal))
        known.set(String(record.id), record)
    return targets.map((t) => {
      if (!('memberId' in t)) return t
      const record = known.get(String(t.memberId))
      return record && { ...record, members: [{ id: String(record.id), name: record.name }] }
    })
  }

  async function openComposer(selection: NotificationSelection) {
    const state = { notificationSelection: selection as never }
    const failure = await router.push({ name: 'NotificationSend', params: { code: center }, state })
    const { name, params } = router.currentRoute.value
    return !failure && name === 'NotificationSend' && params.code === center
  }
}

const toPerson = (one: MessageTarget) =>
  'memberId' in one
    ? { id: one.memberId, name: one.name }
    : { id: one.tel, name: one.name, number: formatPhoneNumber(one.tel) }
const personOf = (one: MessageTarget) => ('memberId' in one ? `${one.memberId}` : `${one.name} ${one.tel}`)
const whyNot = ({ hasLeft, warning }: MessageTarget) => (hasLeft ? '이용종료' : warning)
