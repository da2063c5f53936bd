import type { NotificationHistoryEntry, ScheduledSms } from '../../src/api/messages'
import { seoulTime } from '../../src/utils/dates'
import type { Sample } from '../core/sample'
import type { Call } from '../core/server'
import { table } from '../core/store'
import type { World } from '../core/world'
import { centerName } from './centers'
import { inbox } from './inbox'
import { members } from './members'

export const PRICES = { sms: 14, lms: 34, kakao: 9 }
/** Prepaid points of a centre, in won. */
export const messagePoints = table(
  'message points',
  () => [{ id: 1, balance: 48_210 }],
  () => [{ id: 1, balance: 0 }],
)

type HistoryRow = NotificationHistoryEntry & { id: number }
const hour = (make: Sample, days: number, time: string) => `${make.day(days)}T${time}:00+09:00`
const NOTICE =
  '[발표회 안내]\n이번 주 토요일 발표회는 오전 10시에 시작합니다.\n준비물을 꼭 챙겨 주시고, 10분 전까지 도착해 주세요.\n보호자께서는 2층 관람석을 이용하실 수 있습니다.'
const KINDS: Partial<HistoryRow>[] = [
  { send_type: 'kakao', alert_type: 'attendance', message: '17:02에 출석했습니다.', is_success: true },
  { send_type: 'sms', alert_type: 'manual', message: NOTICE, is_success: true },
  {
    send_type: 'sms',
    alert_type: 'payment',
    message: '이번 달 교육비 납부일은 25일입니다.',
    is_success: false,
    result_message: '결번이거나 사용하지 않는 번호입니다.',
  },
  { send_type: 'kakao', alert_type: 'boarding', message: '1호차에 탑승했습니다.', is_success: true },
  {
    send_type: 'sms',
    alert_type: 'manual',
    message: '내일 수업은 휴강입니다.',
    reservation_status: 'cancelled',
    reservation_status_display: '예약 취소',
  },
  {
    send_type: 'lms',
    send_type_display: '장문 문자',
    alert_type: 'grade',
    alert_type_display: '성적',
    message: '성적 결과가 등록되었습니다.',
    reservation_status: 'unknown',
    reservation_status_display: '결과 미확인',
  },
]
/** Sent messages, oldest first. */
export const messageHistory = table<HistoryRow>('message history', (make) => {
  const people = make.rows(members).rows
  return make.list(46, (id) => {
    const { name, tel } = people[id % people.length]!
    const sent = hour(make, Math.floor((id - 47) / 3), `1${id % 3}:${10 + id}`)
    const isCancelled = KINDS[id % KINDS.length]!.reservation_status === 'cancelled'
    return {
      id,
      ...(id % 7 ? { member_name: name } : { member_name: '' }),
      phone_number: tel || '01029548813',
      ...KINDS[id % KINDS.length],
      sent_at: isCancelled ? null : sent,
      created_at: sent,
    }
  })
})

const STATES: Record<string, string> = {
  pending: '예약됨',
  failed: '발송 실패',
  unknown: '결과 미확인',
  sending: '발송 중',
}
export const stateLabel = (status: string) => STATES[status] ?? status
type State = [status: string, days: number, time: string, message: string, result?: string]
const SCHEDULED: State[] = [
  ['pending', 1, '09:30', '내일 수업은 오후 5시에 시작합니다.'],
  ['pending', 3, '18:00', NOTICE],
  // Its time has passed, but the message hasn't been sent.
  ['pending', -1, '21:00', '오늘도 수고하셨습니다.'],
  ['failed', -1, '10:00', '교육비 납부일 안내드립니다.', '포인트가 부족합니다. 충전한 뒤 다시 보내 주세요.'],
  ['unknown', -1, '14:20', '차량이 10분 늦게 도착합니다.', '통신사의 응답을 받지 못했습니다.'],
  ['sending', 0, '00:05', '이번 주 수업 안내입니다.'],
]
export const scheduledSms = table<ScheduledSms>('scheduled messages', (make) => {
  const people = make.rows(members).rows
  return SCHEDULED.map(([status, days, time, message, result_message], index) => ({
    id: index + 1,
    receiver_name: index === 1 ? '' : (people[index + 3]?.name ?? ''),
    phone_number: people[index + 3]?.tel || '01029548813',
    message,
    reserved_at: hour(make, days, time),
    reservation_status: status,
    reservation_status_display: stateLabel(status),
    reservation_version: 1,
    ...(result_message && { result_message }),
  }))
})

/** Tells whether messages reach a number. The numbers of the sample accounts don't exist. */
export const isReachable = (phone: string) => !phone.startsWith('0100000')

export function priceOf(message: string, channel = 'sms') {
  if (channel === 'kakao') return PRICES.kakao
  return new TextEncoder().encode(message).length > 90 ? PRICES.lms : PRICES.sms
}
export const NO_POINTS = '포인트가 부족합니다. 충전한 뒤 다시 보내 주세요.'

/** Sends or refuses a message, charges for it, and adds it to the history. */
export function deliver(world: World, center: string, entry: Partial<HistoryRow>) {
  const points = world.rows(messagePoints, center).get(1)
  const price = priceOf(entry.message!, entry.send_type)
  const problem = refusalOf(entry.phone_number!, points.balance >= price)
  const success = !problem
  if (success) points.balance -= price
  const now = world.now.toISOString()
  world.rows(messageHistory, center).add({
    send_type: 'sms',
    alert_type: 'manual',
    ...entry,
    is_success: success,
    ...(problem && { result_message: problem }),
    sent_at: now,
    created_at: now,
  })
  return { success, problem }
}

function refusalOf(phone: string, canPay: boolean) {
  if (!isReachable(phone)) return '결번이거나 사용하지 않는 번호입니다.'
  return canPay ? '' : NO_POINTS
}

/** Sends a scheduled message. One that was refused stays in the list and says why. */
export function deliverScheduled(world: World, center: string, row: ScheduledSms) {
  const { receiver_name, phone_number, message } = row
  const { success, problem } = deliver(world, center, { receiver_name, phone_number, message })
  if (success) world.rows(scheduledSms, center).remove(row.id)
  else
    Object.assign(row, {
      reservation_status: 'failed',
      reservation_status_display: stateLabel('failed'),
      reservation_version: row.reservation_version + 1,
      result_message: problem,
    })
  return success
}

const HOUR = 3_600_000
/** Sends scheduled messages whose time has come. Yesterday's sample message stays in the list. */
export function sendDue(world: World, center: string) {
  const isDue = ({ reservation_status, reserved_at }: ScheduledSms) => {
    const late = world.now.getTime() - Date.parse(reserved_at)
    return reservation_status === 'pending' && late >= 0 && late < HOUR
  }
  for (const row of world.rows(scheduledSms, center).rows.filter(isDue)) deliverScheduled(world, center, row)
}

const HAPPENED = {
  attendance: '에 출석했습니다',
  leave: '에 하원했습니다',
  boarding: '에 차량에 탑승했습니다',
  off: '에 차량에서 하차했습니다',
}
/** Notifies a member's guardians of an event that has just been recorded, such as an arrival. */
export function tellGuardians(call: Call, member: number, alert_type: keyof typeof HAPPENED, refusal = '') {
  const { name } = call.rows(members).get(member)
  const time = seoulTime(call.world.now.toISOString()).slice(11, 16)
  pushTo(call, member, alert_type, `${name} 님이 ${time}${HAPPENED[alert_type]}.`, refusal)
}

/** Sends a push notification: it appears in the centre's history and in the inbox of linked accounts. */
export function pushTo(call: Call, member: number, alert_type: string, body: string, refusal = '') {
  const { name, tel, linked_users } = call.rows(members).get(member)
  const now = call.world.now.toISOString()
  const news = { alert_type, send_type: 'push', created_at: now }
  call.rows(messageHistory).add({
    ...news,
    send_type_display: '앱푸시',
    member_name: name,
    phone_number: tel ?? '',
    message: body,
    is_success: !refusal,
    ...(refusal && { result_message: refusal }),
    sent_at: now,
  })
  if (refusal) return
  for (const { id } of linked_users ?? [])
    call.world.rows(inbox).add({
      ...news,
      user: id,
      title: '',
      body,
      sender: centerName(call.world.rows, call.center),
      read_at: null,
      data: { center_code: call.center },
    })
}
