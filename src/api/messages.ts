import { logFailure } from '@/core/errors'
import { ClientError } from '@/utils/clientError'
import { readCenterSetting } from './centerSettings'
import { request } from './request'

type Answer = Record<string, unknown>
export interface MessageReadiness {
  canSend: boolean
  hasSender: boolean
}

const isTrue = (value: unknown) => value === true || value === 'true'

/** The number that messages come from, wherever the record keeps it; empty when there is no usable one. */
export function readSenderNumber(record: Answer) {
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
