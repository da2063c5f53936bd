import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { request } from '@/api/request'
import { apiClient } from '@/core/apiClient'
import { setUserAttendanceLocked } from '@/core/center/attendanceLock'
import { sendEvent } from '@/core/events'
import { inbox } from '../../../local-server/tables/inbox'
import { noticeMarks, platformNotices } from '../../../local-server/tables/platformNotices'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, press, says } from '../../../tests/page'
import NotificationInbox from './NotificationInbox.vue'

const server = useLocalServer()
const LIST = 'GET /notification/inbox/'
const READ = 'POST /notification/inbox/{id}/read/'
const DELETE = 'DELETE /notification/inbox/{id}/'

/** One function for each observed element. It simulates scrolling to that element. */
let ends: (() => void)[] = []
beforeEach(() => {
  ends = []
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(private readonly tell: (seen: object[]) => void) {}
      observe = () => ends.push(() => this.tell([{ isIntersecting: true }]))
      unobserve() {}
      disconnect() {}
    },
  )
})
const scrollToEnd = async () => {
  ends.at(-1)!()
  await settled()
}

async function open(address = '/notification/inbox', account = 'member') {
  await server.signIn(account, account === 'operator' ? 'SAE501' : 'A1')
  const app = await mountApp(NotificationInbox, {}, address)
  await settled()
  return app
}
const rows = () => [...document.querySelectorAll('li')].map((row) => row.textContent)
const search = () => document.querySelector<HTMLInputElement>('[aria-label="알림 검색"]')!
const type = async (text: string) => {
  search().value = text
  search().dispatchEvent(new Event('input', { bubbles: true }))
  await flushPromises()
}
const dialog = () => document.querySelector('[role=dialog]')?.textContent ?? ''
const marks = () => server.world.rows(noticeMarks).rows

test('lists page after page, each row once, and loads a page again that has failed', async () => {
  await open()
  expect(rows()).toHaveLength(20)
  await says('총 202건')
  // Something new has arrived meanwhile: the next page begins with a row that is already listed.
  server.world.rows(inbox).add({ ...server.world.rows(inbox).get(20), created_at: new Date().toISOString() })
  server.world.faults.push({ route: LIST, status: 500 })
  await scrollToEnd()
  await says('다음 알림을 불러오지 못했습니다.')
  expect(rows()).toHaveLength(20)
  await press('다시 시도')
  await settled()
  expect(rows()).toHaveLength(39)
})

test('searches once for the whole text, and keeps the search in the address', async () => {
  const { router } = await open('/notification/inbox?source=platform&unread=1')
  await says('총 2건')
  const asked = vi.spyOn(apiClient, 'get')
  await type('정기')
  expect(rows()).toEqual([])
  await type('정기 점')
  await says('검색 결과 1건')
  // A click on a result ends the Korean syllable, which reports the same text again.
  await type('정기 점')
  expect(rows()).toHaveLength(1)
  expect(asked.mock.calls.map(([, options]) => options?.params)).toEqual([
    { search: '정기 점', source: 'platform', unread: 1 },
  ])
  expect(router.currentRoute.value.query).toEqual({ source: 'platform', unread: '1', search: '정기 점' })

  await router.push({ query: { search: '없는 말' } })
  await says('검색 결과 없음')
  expect(search().value).toBe('없는 말')
  await press('검색 초기화')
  await says('총 202건')
  expect([router.currentRoute.value.query, document.activeElement]).toEqual([{}, search()])
})

test('marks an opened notification as read, once, and updates the bell', async () => {
  const heard = vi.fn()
  window.addEventListener('notification-inbox-changed', heard, { once: true })
  await open()
  const { release } = server.hold(READ)
  await press(/^읽지 않음정하린 출석/)
  await says('읽음 상태 저장 중…')
  await press('닫기')
  await press(/^읽지 않음정하린 출석/)
  expect(heard).not.toHaveBeenCalled()
  release()
  await settled()
  expect(rows()[0]).not.toContain('읽지 않음')
  expect(heard).toHaveBeenCalledOnce()
  expect(dialog()).toMatch(/읽음삭제$/)
})

test('does not show read notifications as unread because of an older response', async () => {
  const results = [{ id: 'platform-4', kind: 'platform', title: '정기 점검 안내', read_at: null }]
  const { release } = server.hold(LIST, { status: 200, body: { results } })
  await open('/notification/inbox?notice=platform-4')
  expect(dialog()).toMatch(/읽음숨기기$/)
  release()
  await settled()
  expect(rows()).toEqual([expect.stringContaining('정기 점검 안내')])
  expect(rows()[0]).not.toContain('읽지 않음')
})

test('marks nothing as read before the server has confirmed it', async () => {
  await open('/notification/inbox?unread=1')
  const first = rows()[0]
  const mark = vi.spyOn(request, 'post').mockResolvedValueOnce({})
  await press(/^읽지 않음정하린 출석/)
  await says('읽음 상태를 확인하지 못했습니다. 다시 저장해 주세요.')
  expect(rows()[0]).toBe(first)
  await press('읽음 다시 저장')
  await settled()
  expect(mark).toHaveBeenCalledTimes(2)
  // The list shows only unread notifications, so this one has left it; its dialog is still open.
  expect(rows()).not.toContain(first)
  expect(dialog()).toContain('15:02에 출석했습니다.')
})

test.each(['platform-2', '2'])('opens the notice %s of an address over the list', async (notice) => {
  server.world.rows(platformNotices).get(2).attachments = [
    { id: 1, file_url: 'https://files.example.com/1', file_name: '안내서' },
    { id: 2, file_url: 'javascript:alert(1)' },
    { id: 3, file_url: '//elsewhere.example.com' },
    { file_url: '/media/2.pdf' },
  ]
  const { router } = await open(`/notification/inbox?source=platform&notice=${notice}`)
  await says('달라지는 점')
  const links = [...document.querySelectorAll<HTMLAnchorElement>('[role=dialog] li a')]
  expect(links.map((link) => [link.textContent, link.getAttribute('href'), link.rel])).toEqual([
    ['안내서', 'https://files.example.com/1', 'noopener noreferrer'],
    ['첨부파일', '/media/2.pdf', 'noopener noreferrer'],
  ])
  expect(marks()).toContainEqual(expect.objectContaining({ notice: 2, read_at: expect.any(String) }))
  await press('닫기')
  await settled()
  expect(router.currentRoute.value.query).toEqual({ source: 'platform' })
})

test.each(['07', '0', 'platform-'])('opens nothing for the notice %j', async (notice) => {
  await open(`/notification/inbox?notice=${notice}`)
  expect([dialog(), rows().length]).toEqual(['', 20])
})

test('says why a notice cannot be loaded', async () => {
  await open('/notification/inbox?notice=1')
  await says('게시가 종료되었거나 볼 수 없는 소식입니다.')
  expect(marks().filter(({ notice }) => notice === 1)).toEqual([])
})

test('deletes after a question, and does no harm without a response', async () => {
  await open()
  const before = server.world.rows(inbox).rows.length
  await press('알림 삭제')
  await says('삭제한 알림은 다시 확인할 수 없습니다.')
  server.world.faults.push({ route: DELETE, lost: true })
  button('삭제').click()
  await press('삭제')
  await says('처리 결과를 확인하지 못했습니다. 다시 시도해 주세요.')
  await press('삭제')
  await says('삭제 완료')
  await says('총 201건')
  expect(server.world.rows(inbox).rows).toHaveLength(before - 1)
})

test('hides a notice from this account only, also from its dialog', async () => {
  await open('/notification/inbox?source=platform')
  await press(/정기 점검 안내/)
  await press('숨기기')
  await says('내 알림함에서만 숨겨집니다.')
  server.world.faults.push({ route: DELETE, status: 403 })
  await press('숨기기')
  await says('알림을 처리하지 못했습니다.')
  await press('숨기기')
  await says('숨김 완료')
  await says('총 1건')
  expect(server.world.rows(platformNotices).get(4).status).toBe('published')
})

test('opens the centre from which a result came', async () => {
  const { router } = await open('/center/A1/notification/inbox')
  await press(/^읽지 않음평가 결과/)
  const stop = router.beforeEach(() => false)
  await press('평가 결과 보기')
  await says('화면으로 이동하지 못했습니다. 다시 시도해 주세요.')
  stop()
  const fail = router.beforeEach(() => {
    throw new Error('Failed to fetch')
  })
  await press('평가 결과 보기')
  await says('화면을 불러오지 못했습니다. 다시 시도해 주세요.')
  fail()
  button('평가 결과 보기').click()
  await press('평가 결과 보기')
  await settled()
  expect(router.currentRoute.value.fullPath).toBe('/center/SAE501/evaluation-results/113')
})

test('lists what a push has announced, and offers the notices to those who manage them', async () => {
  await open('/center/SAE501/notification/inbox', 'operator')
  expect(button('알림 관리').getAttribute('href')).toBe('/center/SAE501/notification/platform')
  const { rows: items } = server.world.rows(inbox)
  items.push({ ...items.find(({ user }) => user === 6)!, id: 999, title: '새 소식' })
  sendEvent('notification-inbox-changed')
  await settled()
  expect(buttons(/새 소식/)).toEqual([])
  sendEvent('notification-inbox-changed', { reason: 'push' })
  await says('새 소식')
})

test('shows new notifications to people who come back, and keeps the ones that they have loaded', async () => {
  await open()
  await scrollToEnd()
  expect(rows()).toHaveLength(40)
  const { rows: items } = server.world.rows(inbox)
  const minutes = (count: number) => new Date(Date.now() + count * 60_000).toISOString()
  const own = items.find(({ user }) => user === 5)!
  items.push({ ...own, id: 999, title: '월요일 결석', created_at: minutes(0) })
  const { release } = server.hold(LIST)
  window.dispatchEvent(new Event('focus'))
  document.dispatchEvent(new Event('visibilitychange'))
  await flushPromises()
  // No row disappears from the screen meanwhile.
  expect(rows()).toHaveLength(40)
  release()
  await settled()
  expect(rows()[0]).toContain('월요일 결석')
  await says('총 203건')

  items.push({ ...own, id: 1000, title: '화요일 지각', created_at: minutes(1) })
  await press('전체')
  await settled()
  expect(rows()[0]).toContain('화요일 지각')
})

test('updates the ages with the clock', async () => {
  const { rows: items } = server.world.rows(inbox)
  items.push({ ...items.find(({ user }) => user === 5)!, id: 999, created_at: new Date().toISOString() })
  await open()
  expect(rows()[0]).toContain('방금')
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 3 * 3_600_000)
  server.world.faults.push({ route: LIST, status: 500 })
  window.dispatchEvent(new Event('focus'))
  await settled()
  expect(rows()[0]).toContain('3시간 전')
})

test('hides messages about members while a check-in kiosk of the centre is running', async () => {
  await open('/notification/inbox', 'owner')
  expect(rows().join()).toContain('한빛 태권도')
  const before = rows().length
  setUserAttendanceLocked('A1', true)
  await settled()
  expect(rows().join()).not.toContain('한빛 태권도')
  expect(rows().length).toBeGreaterThan(0)
  await says(`총 ${rows().length}건`)
  setUserAttendanceLocked('A1', false)
  await settled()
  expect(rows()).toHaveLength(before)
})
