import { logFailure } from '@/core/errors'
import { ClientError } from '@/utils/clientError'
import { listOf } from '@/utils/listOf'
import type { NotificationRecipient } from '@/utils/notificationRecipients'
import { readCenterSetting } from './centerSettings'
import { request } from './request'

type Answer = Record<string, unknown>
interface MessageReadiness {
  canSend: boolean
  hasSender: boolean
}

const isTrue = (value: unknown) => value === true || value === 'true'

/** The number that messages come from, wherever the record keeps it; empty when there is no usable one. */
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
    // Without the settings there is simply no number.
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
/** For `useAsk`. A message has no key: only who has looked into the history can say that it may go once more. */
export const SENDING_AGAIN = {
  title: '발송되지 않은 것을 확인하셨나요?',
  message: '이미 발송되었다면 받는 사람에게 같은 문자가 두 번 갑니다. 발송 내역을 먼저 확인해 주세요.',
  confirmText: '다시 발송',
  type: 'warning',
} as const

/** One text message to one number, sent once. Throws unless the service has taken it. */
export async function sendTextMessage(center: string, phone: string, message: string) {
  const outcome = await request.post<{ sent_success?: unknown; sent_failed?: unknown }>(
    center,
    '/notification/send/',
    { send_type: 'sms', alert_type: 'manual', phone_number: [phone], message },
  )
  if (Number(outcome.sent_failed) > 0)
    throw new ClientError('문자 발송을 완료하지 못했습니다. 발송 내역과 연락처를 확인해 주세요.')
  if (Number(outcome.sent_success) !== 1) throw new ClientError(UNCERTAIN_MESSAGE)
}

/** Whether the centre can send messages, and what its prepaid points still pay for. */
export interface NotificationBalance {
  is_popbill_linked?: boolean
  has_sender_number?: boolean
  /** Linked, with a number to send from. */
  can_send?: boolean
  /** In won. */
  balance?: number
  /** How many messages of a kind they pay for. */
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
  /** "YYYYMMDDHHmmss" on the clock in Korea; empty: now. */
  reserveDT?: string
  /** Of a scheduled message: the same one is registered once. */
  request_key?: string
}
/** A message for later is only "reserved"; one for now is counted. */
export interface SmsSendOutcome {
  mode?: string
  sent_success?: number
  sent_failed?: number
  details?: { phone?: string; success?: boolean }[]
}
export const sendMessages = (center: string, body: SmsSendRequest) =>
  request.post<SmsSendOutcome>(center, '/notification/send/', body)

/** What became of one message, whether people or the centre's rules sent it. Any field may be missing. */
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
  /** The provider has taken it. */
  is_success?: boolean
  /** Of a message that was scheduled. */
  reservation_status?: string
  reservation_status_display?: string
  sent_at?: string | null
  created_at?: string | null
}
/** The latest ones, at most `HISTORY_LIMIT`. */
export const listNotificationHistory = async (center: string, signal?: AbortSignal) =>
  listOf<NotificationHistoryEntry>(await request.get(center, '/notification/history/', { signal }))
export const HISTORY_LIMIT = 1000

/** A message to one person that waits for its time, or whose sending isn't settled. */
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

/** `skipProgress` for those that come again and again by themselves. */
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
  )

/** The server asks the provider what became of it. */
export const checkScheduledSms = (center: string, id: number) =>
  request.post<{ result_message?: string; reservation_status_display?: string }>(
    center,
    `${RESERVATIONS}${id}/check/`,
    {},
  )
