/*
 * Sends text messages for a center, at once or at a reserved time, and shows the balance, the
 * history and the open reservations. No timer runs here: the history, the reservation list and
 * `seen` call `sendDue` first, so reserved messages go out when somebody next looks. Editing,
 * cancelling and sending a reservation early all pass through `seen`, which refuses a request
 * based on an old version.
 */
import type { SmsSendRequest } from '../../src/api/messages'
import { fail } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { settingsOf } from '../tables/centerSettings'
import { members } from '../tables/members'
import {
  deliver,
  deliverScheduled,
  messageHistory,
  messagePoints,
  NO_POINTS,
  priceOf,
  PRICES,
  scheduledSms,
  sendDue,
  stateLabel,
} from '../tables/messages'

/** Converts a Korean time such as "20260304093000" to ISO format. */
const momentOf = (digits: string) =>
  digits.replace(/^(\d{4})(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)$/, '$1-$2-$3T$4:$5:$6+09:00')

function seen(call: Call) {
  // Must come before the row is read, so that the version is compared with the reservation as it
  // stands after due messages were handled.
  sendDue(call.world, call.center)
  const row = call.rows(scheduledSms).get(call.id)
  if (call.body.version !== row.reservation_version)
    fail(409, '다른 곳에서 예약이 변경되었습니다. 목록에서 다시 확인해 주세요.')
  return row
}

const routes: Subsystem = (on) => {
  on('POST /notification/recipients/', (call) => {
    const ids = new Set<string>(call.body.member_ids)
    // Ids are compared as text. Unknown ones are left out, and the answer follows the order of the
    // table, not of the request.
    const known = call.rows(members).rows.filter(({ id }) => ids.has(String(id)))
    return { results: known.map(({ id, name, tel }) => ({ id, name, tel })) }
  })
  on('GET /notification/balance/', (call) => {
    const settings = settingsOf(call.world, call.center)
    const { popbill_id, popbill_corp_num, is_popbill_linked, sender_number } = settings
    const { balance } = call.rows(messagePoints).get(1)
    const has_sender_number = Boolean(sender_number)
    // Counts are rounded down to whole messages: at a price of 30, a balance of 100 would give 3.
    return {
      popbill_id,
      popbill_corp_num,
      is_popbill_linked,
      sender_number,
      has_sender_number,
      can_send: is_popbill_linked && has_sender_number,
      balance,
      sms_count: Math.floor(balance / PRICES.sms),
      kakao_count: Math.floor(balance / PRICES.kakao),
    }
  })
  on('GET /notification/charge-url/', ({ center }) => ({
    url: `https://popbill.invalid/point/?center=${encodeURIComponent(center)}`,
  }))

  on('POST /notification/send/', (call) => {
    const { phone_number: phones, recipients = [], message, reserveDT } = call.body as SmsSendRequest
    // Names are matched to phone numbers by position, so both lists must have the same order; a
    // number without a recipient gets an empty name.
    const people = phones.map((phone_number, at) => ({
      phone_number,
      receiver_name: recipients[at]?.name ?? '',
      message,
    }))
    if (reserveDT) {
      // The balance must cover the whole group before the first row is added, so a refusal leaves
      // no part of it reserved. The points are only compared here, not deducted.
      if (call.rows(messagePoints).get(1).balance < priceOf(message) * people.length) fail(400, NO_POINTS)
      for (const person of people)
        call.rows(scheduledSms).add({
          ...person,
          reserved_at: momentOf(reserveDT),
          reservation_status: 'pending',
          reservation_status_display: stateLabel('pending'),
          reservation_version: 1,
        })
      return { mode: 'reserved' }
    }
    // Each number succeeds or fails by itself: three numbers with one failure give 2 sent and 1
    // failed.
    const details = people.map((person) => ({
      phone: person.phone_number,
      success: deliver(call.world, call.center, person).success,
    }))
    const sent_success = details.filter(({ success }) => success).length
    return { sent_success, sent_failed: details.length - sent_success, details }
  })
  on('GET /notification/history/', (call) => {
    sendDue(call.world, call.center)
    // Takes the last 1000 rows, newest first. `slice` copies them, so reversing doesn't disturb
    // the table.
    return call.rows(messageHistory).rows.slice(-1000).reverse()
  })

  on('GET /notification/reservations/', (call) => {
    sendDue(call.world, call.center)
    return call.rows(scheduledSms).rows
  })
  on('PATCH /notification/reservations/{id}/', (call) => {
    const { reservation_version } = seen(call)
    // `version` is only for the check and must not be stored as a field. The values below come
    // after the sent fields and so override them: an edited reservation is pending again, has no
    // old result message and moves from version 2, say, to 3.
    const { version, ...fields } = call.body
    return Object.assign(call.rows(scheduledSms).get(call.id), {
      ...fields,
      result_message: '',
      reservation_status: 'pending',
      reservation_status_display: stateLabel('pending'),
      reservation_version: reservation_version + 1,
    })
  })
  on('DELETE /notification/reservations/{id}/', (call) => {
    const { id, receiver_name, phone_number, message } = seen(call)
    call.rows(scheduledSms).remove(id)
    // The reservation is gone from its own table by now; this entry keeps the cancellation
    // visible.
    call.rows(messageHistory).add({
      send_type: 'sms',
      alert_type: 'manual',
      receiver_name,
      phone_number,
      message,
      reservation_status: 'cancelled',
      reservation_status_display: '예약 취소',
      created_at: call.world.now.toISOString(),
    })
  })
  on('POST /notification/reservations/{id}/send-now/', (call) => {
    const row = seen(call)
    return { success: deliverScheduled(call.world, call.center, row), reservation: row }
  })
  on('POST /notification/reservations/{id}/check/', (call) => {
    const { id, receiver_name, phone_number, message } = call.rows(scheduledSms).get(call.id)
    deliver(call.world, call.center, { receiver_name, phone_number, message })
    call.rows(scheduledSms).remove(id)
    return { result_message: '발송이 확인되었습니다.', reservation_status_display: '발송 완료' }
  })
}
export default routes
