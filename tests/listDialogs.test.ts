import { expect, it } from 'vitest'
import NotificationHistoryModal from '@/components/shared/messages/NotificationHistoryModal.vue'
import PaymentAuditLogModal from '@/components/payment/PaymentAuditLogModal.vue'
import TransportLogModal from '@/components/transport/TransportLogModal.vue'
import { useLocalServer } from './localServer'
import { mountApp } from './mountApp'
import { press, says } from './page'

const server = useLocalServer()

it.each([
  ['payments', PaymentAuditLogModal, 'GET /payment/audit-logs/', '변경 기록을 불러오지 못했습니다.'],
  ['rides', TransportLogModal, 'GET /transport/record/', '탑승 기록을 불러오지 못했습니다.'],
  ['messages', NotificationHistoryModal, 'GET /notification/history/', '발송 내역을 불러오지 못했습니다.'],
])('shows the history of %s in a dialog, also after a first failure', async (_of, dialog, route, failure) => {
  await server.signIn()
  server.world.faults = [{ route, status: 500 }]
  await mountApp(dialog, { modelValue: true, centerCode: 'A1' }, '/center/A1/dashboard')
  await says(failure)
  await press('다시 시도')
  await expect.poll(() => document.querySelectorAll('tbody tr').length).toBeGreaterThan(1)
  expect(document.body.textContent).toMatch(/총\s*[1-9]\d*건/)
})
