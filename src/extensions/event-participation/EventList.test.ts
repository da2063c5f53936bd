import { beforeAll, expect, it, vi } from 'vitest'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { buttons, press, says } from '../../../tests/page'
import EventList from './EventList.vue'

const server = useLocalServer()
beforeAll(fetchPanels)
async function open(query = '', account = 'owner') {
  await server.signIn(account)
  const opened = await mountApp(EventList, {}, `/center/A1/extensions/event-participation${query}`)
  await settled()
  return opened
}

it('shows the date and progress of each event', async () => {
  await open()
  await says('총 25개')
  await says('봄 캠프일정 미정6명 · 6건')
  await says('34명 · 1팀 · 35건')
})

it('keeps the list filtered by one member, even after opening an event', async () => {
  const { router } = await open('?member=30')
  await says('선택한 회원의 참가 이력입니다.')
  await says('총 2개')
  await press('겨울 태권도 대회')
  expect(router.currentRoute.value).toMatchObject({
    name: 'EventDetail',
    params: { eventId: '1' },
    query: { member: '30' },
  })
})

it('offers new events only to users with the right to create them', async () => {
  await open('', 'teacher')
  await vi.waitFor(() => expect(document.querySelectorAll('tbody tr').length).toBeGreaterThan(5))
  expect(buttons('행사 등록')).toEqual([])
})
