import { AxiosError } from 'axios'
import { expect, it } from 'vitest'
import { apiClient } from '@/core/apiClient'
import { useLocalServer } from '../../tests/localServer'
import { notifyGuardians } from './attendance'
import { refundPurchase } from './billing'
import { readInboxNotice } from './inbox'
import { sendMessages, sendScheduledSmsNow, sendTextMessage, type SmsSendRequest } from './messages'
import { sendPaymentComplete, sendPaymentRequest } from './payments'
import { changePayssamInvoice, createPayssamInvoice, type PayssamInvoiceRequest } from './payssam'
import { endPlatformNotice } from './platformNotices'
import { request } from './request'
import { changeEvent, type ScheduleBody } from './schedule'
import { cancelRide, deleteVehicle } from './transport'

useLocalServer()

it.each([
  [() => request.get('B2', '/a/', { params: { page: 2 } }), ['get', '/a/', 'B2', undefined, { page: 2 }]],
  [() => request.get('', '/a/'), ['get', '/a/', undefined, undefined, undefined]],
  [() => request.post('B2', '/a/', { x: 1 }), ['post', '/a/', 'B2', { x: 1 }, undefined]],
  [() => request.put('B2', '/a/1/', { x: 1 }), ['put', '/a/1/', 'B2', { x: 1 }, undefined]],
  [() => request.patch('B2', '/a/1/', { x: 1 }), ['patch', '/a/1/', 'B2', { x: 1 }, undefined]],
  [() => request.delete('B2', '/a/', { data: { x: 1 } }), ['delete', '/a/', 'B2', { x: 1 }, undefined]],
])('sends the request for the centre and returns the data (%#)', async (ask, sent) => {
  apiClient.defaults.adapter = async (config) => {
    const { method, url, headers, data, params } = config
    const body = data && JSON.parse(data)
    const answer = [method, url, headers.get('X-Center-Code'), body, params]
    return { data: answer, status: 200, statusText: '', headers: {}, config }
  }
  expect(await ask()).toEqual(sent)
})

it.each([
  () => sendMessages('A1', {} as SmsSendRequest),
  () => sendTextMessage('A1', '01012345678', '휴강 안내'),
  () => sendScheduledSmsNow('A1', 1, 1),
  () => notifyGuardians('A1', 1, { date: '2026-05-04', member_ids: [1, 2], alert_type: 'ATTENDANCE' }),
  () => sendPaymentRequest('A1', 1),
  () => sendPaymentComplete('A1', 1),
  () => createPayssamInvoice('A1', {} as PayssamInvoiceRequest),
  () => changePayssamInvoice('A1', 1, { action: 'cancel', request_key: '' }),
  () => refundPurchase('A1', 1, { amount: 10_000, reason: '일부만 이용' }),
])('waits for a service that takes 30 seconds (%#)', async (write) => {
  apiClient.defaults.adapter = async (config) => {
    if (config.timeout! < 30_000) throw new AxiosError('timeout', AxiosError.ECONNABORTED, config)
    return { data: { sent_success: 1, results: [] }, status: 200, statusText: '', headers: {}, config }
  }
  await write()
})

const KEY = '7/extra?all=1'
const asked = () => {
  const addresses: string[] = []
  apiClient.defaults.adapter = async (config) => {
    addresses.push(new URL(apiClient.getUri(config)).pathname)
    return { data: {}, status: 200, statusText: '', headers: {}, config }
  }
  return addresses
}
const KEPT = '7%2Fextra%3Fall%3D1'
it.each([
  [() => deleteVehicle('A1', KEY), `/transport/vehicle/${KEPT}/`],
  [() => cancelRide('A1', 'boarding', KEY), `/transport/boarding/${KEPT}/cancel/`],
  [() => changeEvent('A1', KEY, {} as ScheduleBody), `/schedule/${KEPT}/`],
  [() => endPlatformNotice(KEY), `/notices/manage/${KEPT}/end/`],
  [() => readInboxNotice(KEY), `/notification/inbox/platform-${KEPT}/`],
])('escapes a key from a manipulated link (%#)', async (ask, path) => {
  const addresses = asked()
  await ask()
  expect(addresses).toEqual([`/api${path}`])
})

it.each([
  '/transport/vehicle/../../member/2/',
  '/transport/vehicle/%2E%2e/.%2e/member/2/',
  String.raw`/transport/vehicle/..\..\member/2/`,
  '/transport/vehicle/.\t./.\n./member/2/',
  '/transport/vehicle/..',
  '/transport/vehicle/..%2F..%2Fmember%2F2/',
  '/transport/vehicle/%E0/',
])('sends no request whose path leads to another endpoint: %j', async (path) => {
  const addresses = asked()
  await expect(request.delete('A1', path)).rejects.toThrow('주소가 올바르지 않습니다.')
  expect(addresses).toEqual([])
})
