import { logFailure } from '@/core/errors'
import { ClientError } from '@/utils/clientError'
import { listOf } from '@/utils/listOf'
import type { NotificationRecipient } from '@/utils/notificationRecipients'
import { readCenterSetting } from './centerSettings'
import { request, SERVICE_TIMEOUT } from './request'

type Answer = Record<string, unknown>
interface MessageReadiness {
  canSend: boolean
  hasSender: boolean
}

const isTrue = (value: unknown) => value === true || value === 'true'

/** Returns the number that messages are sent from, whichever field contains it, or '' if there is no usable one. */
function readSenderNumber(record: Answer) {
  const setting = record.setting as Answer | undefined
  const center = record.center as { setting?: Answer } | undefined
  const found =
    record.sender_number ||
    record.senderNumber ||
    record.sender ||
    record.callerId ||
    setting?.sender_number ||
    center?.setting?.sender_number
  const number = String(found ?? '').replace(/[^\d+]/g, '')
  return number.length < 8 ? '' : number
}

/** Whether a centre can send text messages, and has a number to send them from. */
export async function readMessageReadiness(center: string): Promise<MessageReadiness> {
  const balance = await request.get<Answer>(center, '/notification/balance/')
  const canSend =
    isTrue(balance.can_send) ||
    isTrue(balance.is_popbill_linked) ||
    Boolean(balance.popbill_id && balance.popbill_corp_num)
  const hasSender =
    Boolean(readSenderNumber(balance)) ||
    // If the settings can't be loaded, the centre counts as having no number.
    (await readCenterSetting(center).then(
      (setting) => Boolean(readSenderNumber({ ...setting })),
      (cause) => {
        logFailure('발신번호 조회 실패', cause)
        return false
      },
    ))
  return { canSend, hasSender }
}

export const UNCERTAIN_MESSAGE =
  '발송 접수 여부를 확인하지 못했습니다. 발송 내역을 확인한 후 다시 시도해 주세요.'
/**
 * A question for `useAsk`. Messages have no idempotency key: only the user can tell, from the history, whether one may be sent
 * again.
 */
export const SENDING_AGAIN = {
  title: '발송되지 않은 것을 확인하셨나요?',
  message: '이미 발송되었다면 받는 사람에게 같은 문자가 두 번 갑니다. 발송 내역을 먼저 확인해 주세요.',
  confirmText: '다시 발송',
  type: 'warning',
} as const

/** Sends one text message to one number, without repeating it. Throws unless the service has accepted it. */
export async function sendTextMessage(center: string, phone: string, message: string) {
  const outcome = await sendMessages(center, {
    send_type: 'sms',
    alert_type: 'manual',
    phone_number: [phone],
    message,
  })
  if (Number(outcome.sent_failed) > 0)
    throw new ClientError('문자 발송을 완료하지 못했습니다. 발송 내역과 연락처를 확인해 주세요.')
  if (Number(outcome.sent_success) !== 1) throw new ClientError(UNCERTAIN_MESSAGE)
}

/** Whether the centre can send messages, and what its prepaid points still pay for. */
export interface NotificationBalance {
  is_popbill_linked?: boolean
  has_sender_number?: boolean
  /** Whether Popbill is linked and the centre has a sender number. */
  can_send?: boolean
  /** In won. */
  balance?: number
  /** Number of text messages and of KakaoTalk messages that the balance pays for. */
  sms_count?: number
  kakao_count?: number
}
export const readNotificationBalance = (center: string, signal?: AbortSignal) =>
  request.get<NotificationBalance>(center, '/notification/balance/', { signal })

export interface SmsSendRequest {
  phone_number: string[]
  recipients?: { name: string; phone_number: string; source: NotificationRecipient['source'] }[]
  message: string
  send_type: 'sms'
  alert_type: 'manual'
  /** "YYYYMMDDHHmmss", Korean time. Empty: send now. */
  reserveDT?: string
  /** Idempotency key of a scheduled message. */
  request_key?: string
}
/** `mode` is "reserved" for a scheduled message. Otherwise the numbers of sent and failed messages are set. */
export interface SmsSendOutcome {
  mode?: string
  sent_success?: number
  sent_failed?: number
  details?: { phone?: string; success?: boolean }[]
}
export const sendMessages = (center: string, body: SmsSendRequest) =>
  request.post<SmsSendOutcome>(center, '/notification/send/', body, { timeout: SERVICE_TIMEOUT })

/** Result of one message, sent by a person or automatically. Any field may be missing. */
export interface NotificationHistoryEntry {
  id?: number | string
  member_name?: string
  receiver?: string
  receiver_name?: string
  phone_number?: string
  tel?: string
  to?: string
  send_type?: string
  send_type_display?: string
  alert_type?: string
  alert_type_display?: string
  message?: string
  result_message?: string
  /** Whether the provider has accepted the message. */
  is_success?: boolean
  /** Only for scheduled messages. */
  reservation_status?: string
  reservation_status_display?: string
  sent_at?: string | null
  created_at?: string | null
}
/** Returns the latest messages, at most `HISTORY_LIMIT`. */
export const listNotificationHistory = async (center: string, signal?: AbortSignal) =>
  listOf<NotificationHistoryEntry>(await request.get(center, '/notification/history/', { signal }))
export const HISTORY_LIMIT = 1000

/** A message to one person that is scheduled, has failed, or whose result is still unknown. */
export interface ScheduledSms {
  id: number
  receiver_name: string
  phone_number: string
  message: string
  reserved_at: string
  /** "pending", "failed", "unknown", "sending", or another that the server names. */
  reservation_status: string
  reservation_status_display: string
  reservation_version: number
  result_message?: string
}
interface ScheduledSmsChange {
  message: string
  phone_number: string
  receiver_name: string
  reserved_at: string
  version: number
}
const RESERVATIONS = '/notification/reservations/'

/** Set `skipProgress` for automatic refreshes. */
export const listScheduledSms = async (
  center: string,
  options: { signal?: AbortSignal; skipProgress?: boolean } = {},
) => listOf<ScheduledSms>(await request.get(center, RESERVATIONS, options))

export const changeScheduledSms = (center: string, id: number, change: ScheduledSmsChange) =>
  request.patch<ScheduledSms>(center, `${RESERVATIONS}${id}/`, change)

export const deleteScheduledSms = (center: string, id: number, version: number) =>
  request.delete(center, `${RESERVATIONS}${id}/`, { data: { version } })

export const sendScheduledSmsNow = (center: string, id: number, version: number) =>
  request.post<{ success?: boolean; reservation?: Partial<ScheduledSms> }>(
    center,
    `${RESERVATIONS}${id}/send-now/`,
    { version },
    { timeout: SERVICE_TIMEOUT },
  )

/** Has the server ask the provider for the message's state. */
export const checkScheduledSms = (center: string, id: number) =>
  request.post<{ result_message?: string; reservation_status_display?: string }>(
    center,
    `${RESERVATIONS}${id}/check/`,
    {},
  )
