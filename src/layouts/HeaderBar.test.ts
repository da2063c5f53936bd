import { expect, it, vi } from 'vitest'
import { useLocalServer } from '../../tests/localServer'
import { mountApp } from '../../tests/mountApp'
import { request } from '@/api/request'
import { sendEvent } from '@/core/events'
import HeaderBar from './HeaderBar.vue'

const server = useLocalServer()

it('counts unread notifications of the centre on screen only', async () => {
  await server.signIn('owner')
  const counts: Record<string, number> = { A1: 120, B2: 0 }
  let center = 'A1'
  vi.spyOn(request, 'get').mockImplementation(async () => ({ count: counts[center] }))
  const { wrapper, router } = await mountApp(HeaderBar, {}, '/center/A1/dashboard')
  const inbox = () => wrapper.get('a[href$="/notification/inbox"]')
  await expect.poll(() => inbox().text()).toBe('알림99+')
  counts.A1 = 2
  sendEvent('notification-inbox-changed')
  await expect.poll(() => inbox().text()).toBe('알림2')

  center = 'B2'
  await router.push('/center/B2/dashboard')
  expect(inbox().text()).toBe('알림')
  expect(inbox().attributes('href')).toBe('/center/B2/notification/inbox')
})

it('leads back from a page of the account to the page above it, else to the centres', async () => {
  await server.signIn('owner')
  const props = { accountOnly: true, breadcrumb: [{ label: '받은 알림' }] }
  const { wrapper } = await mountApp(HeaderBar, props, '/notification/inbox')
  expect(wrapper.get('a[aria-label="교육기관 선택"]').attributes('href')).toBe('/select-center')
  expect(wrapper.find('button[aria-label="사이드바"]').exists()).toBe(false)

  const breadcrumb = [{ label: '받은 알림', link: '/notification/inbox' }, { label: '알림' }]
  const below = await mountApp(HeaderBar, { accountOnly: true, breadcrumb }, '/notification/inbox/3')
  expect(below.wrapper.get('a[aria-label="받은 알림"]').attributes('href')).toBe('/notification/inbox')
})
