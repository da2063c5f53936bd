import { computed, reactive, ref, shallowReactive, shallowRef, watch } from 'vue'
import type { SmsSendRequest } from '@/api/messages'
import type { RecipientRecord } from '@/api/notificationRecipients'
import { formatCount } from '@/utils/count'
import { timestampOf } from '@/utils/dates'
import { digitsOnly } from '@/utils/digits'
import {
  isMobileNumber,
  NOTIFICATION_RECIPIENT_LIMIT,
  type NotificationRecipient,
  withoutMoved,
  withPerson,
} from '@/utils/notificationRecipients'
import { numberProblem, textProblem } from '../messageRules'

const FULL = `받는 사람은 최대 ${NOTIFICATION_RECIPIENT_LIMIT}개까지 추가할 수 있습니다.`

interface Start {
  recipients: NotificationRecipient[]
  message: string
}
export type MessageDraft = ReturnType<typeof useMessageDraft>

/** A message that is being written: its text, recipients and time. */
export function useMessageDraft(start: Start) {
  /**
   * Replace the arrays in here instead of changing them: only the fields themselves are reactive, which is faster with a thousand
   * recipients.
   */
  const form = shallowReactive({
    recipients: start.recipients,
    /** A typed phone number that hasn't been added to the recipients yet. */
    typed: '',
    message: start.message,
    mode: 'now' as 'now' | 'reserved',
    /** "YYYY-MM-DDTHH:mm" on the clock in Korea. */
    reservedAt: '',
  })
  const errors = reactive({ recipients: '', message: '', reservedAt: '' })
  const isScheduled = computed(() => form.mode === 'reserved')
  const numbers = computed(() => new Set(form.recipients.map(({ tel }) => tel)))
  /** Recipients of the next request. All others wait for a later one. */
  const batch = computed(() => form.recipients.slice(0, NOTIFICATION_RECIPIENT_LIMIT))
  const waiting = computed(() => form.recipients.length - batch.value.length)
  /** Phone numbers of the last request. The list of recipients may have changed since. */
  const asked = shallowRef(new Set<string>())
  const unasked = computed(() => form.recipients.filter(({ tel }) => !asked.value.has(tel)))
  /** Number of recipients in earlier requests for this message. One request has room for a limited number. */
  const served = ref(0)
  const turn = computed(() => {
    const others = formatCount(served.value ? form.recipients.length : waiting.value)
    if (served.value && form.recipients.length)
      return `앞의 ${formatCount(served.value)}명은 접수했습니다. 남은 ${others}명에게도 이어서 보내 주세요.`
    const most = formatCount(NOTIFICATION_RECIPIENT_LIMIT)
    return waiting.value
      ? `한 번에 ${most}명까지 보냅니다. 나머지 ${others}명은 선택된 채로 남으며, 이어서 보낼 수 있습니다.`
      : ''
  })

  watch(
    () => form.message,
    () => (errors.message = ''),
  )
  watch(isScheduled, () => {
    form.reservedAt = ''
    errors.reservedAt = ''
  })
  return reactive({
    form,
    errors,
    isScheduled,
    waiting,
    asked,
    unasked,
    turn,
    type,
    addTyped,
    addPicked,
    removeAt,
    removeAll,
    removeAccepted,
    followNumbers,
    continueWithRest,
    check,
    toRequest,
  })

  function type(text: string) {
    form.typed = digitsOnly(text)
    errors.recipients = ''
  }

  function addTyped() {
    errors.recipients = refusalOf(form.typed)
    if (errors.recipients) return
    form.recipients = [...form.recipients, { name: '', tel: form.typed, source: 'manual' }]
    form.typed = ''
  }

  function refusalOf(tel: string) {
    if (!tel) return '휴대폰 번호를 입력해 주세요.'
    if (numberProblem(tel)) return numberProblem(tel)
    if (numbers.value.has(tel)) return '이미 추가된 번호입니다.'
    return batch.value.length < NOTIFICATION_RECIPIENT_LIMIT ? '' : FULL
  }

  /** Adds people. Siblings who share a number get one message with all their names. */
  function addPicked(people: NotificationRecipient[]) {
    const all = new Map(form.recipients.map((one) => [one.tel, one]))
    for (const person of people) {
      const tel = digitsOnly(person.tel)
      if (!isMobileNumber(tel)) continue
      all.set(tel, withPerson(all.get(tel) ?? { name: '', tel, source: person.source ?? 'member' }, person))
    }
    form.recipients = [...all.values()]
    if (form.recipients.length) errors.recipients = ''
  }

  function removeAt(at: number) {
    form.recipients = form.recipients.filter((_, index) => index !== at)
    if (form.recipients.length) errors.recipients = ''
  }

  function removeAll() {
    form.recipients = []
    served.value = 0
    errors.recipients = ''
  }

  /** Removes people who have received the message, so that they don't get it again. */
  function removeAccepted(phones: unknown[]) {
    const accepted = new Set(phones.map((phone) => digitsOnly(phone)))
    form.recipients = form.recipients.filter(({ tel }) => !accepted.has(tel))
    if (accepted.has(form.typed)) form.typed = ''
  }

  /** Updates phone numbers that have changed since the list was made. Returns the people whose number is new or missing. */
  function followNumbers(present: readonly RecipientRecord[]) {
    const { staying, moved } = withoutMoved(form.recipients, present)
    if (!moved.length) return moved
    form.recipients = staying
    addPicked(moved)
    return moved
  }

  /** Removes the recipients of the last request; the same message goes to the rest next. */
  function continueWithRest() {
    served.value += asked.value.size
    form.recipients = unasked.value
  }

  function check() {
    const { recipients, typed, message, reservedAt } = form
    errors.recipients = recipients.length ? '' : '받는 사람을 추가해 주세요.'
    // The user may believe that the typed number is already in the list.
    if (recipients.length && typed && !numbers.value.has(typed))
      errors.recipients = '입력한 번호를 추가하거나 지워 주세요.'
    errors.message = textProblem(message)
    errors.reservedAt = ''
    if (isScheduled.value && !reserveTime(reservedAt)) errors.reservedAt = '예약 날짜/시간을 선택해 주세요.'
    else if (isScheduled.value && timestampOf(reservedAt) <= Date.now())
      errors.reservedAt = '예약 시간은 현재보다 이후여야 합니다.'
    return !Object.values(errors).some(Boolean)
  }

  function toRequest(): SmsSendRequest & { reserveDT: string } {
    asked.value = new Set(batch.value.map(({ tel }) => tel))
    return {
      phone_number: batch.value.map(({ tel }) => tel),
      recipients: batch.value.map(({ name, tel, source }) => ({ name, phone_number: tel, source })),
      message: form.message,
      send_type: 'sms',
      alert_type: 'manual',
      reserveDT: isScheduled.value ? reserveTime(form.reservedAt) : '',
    }
  }
}

/** Returns a time as "YYYYMMDDHHmm00", or an empty string if it is incomplete. */
function reserveTime(minute: string | null) {
  const parts = /^(\d{4})-(\d\d)-(\d\d)T(\d\d):(\d\d)$/.exec((minute ?? '').trim())
  return parts ? `${parts.slice(1).join('')}00` : ''
}
