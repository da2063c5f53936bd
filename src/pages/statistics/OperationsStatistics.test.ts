import { beforeEach, expect, it, vi } from 'vitest'
import { staffAccess } from '../../../local-server/tables/centers'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { field, fill, press, says } from '../../../tests/page'
import { sendEvent } from '@/core/events'
import OperationsStatistics from './OperationsStatistics.vue'

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-18T12:00+09:00') }))
const server = useLocalServer()
const REFUSED = '올바른 월을 선택해 주세요. 미래 월은 조회할 수 없습니다.'
const FAILED = '통계를 불러오지 못했습니다. 다시 조회해 주세요.'

async function open(query = '', account = 'owner') {
  await server.signIn(account)
  const { router } = await mountApp(OperationsStatistics, {}, `/center/A1/statistics${query}`)
  await settled()
  return router
}
const cards = () => [...document.querySelectorAll('section')].map((one) => one.getAttribute('aria-label'))
const card = (title: string) =>
  document.querySelector(`section[aria-label="${title} 운영 통계"]`)!.textContent!.replace(/\s+/g, ' ')

it('shows the month of the address with the eleven before it, and follows the field', async () => {
  const router = await open('?month=2026-02&keep=1#top')
  expect(cards()).toEqual(['회원 운영 통계', '상담 운영 통계', '수납 운영 통계'])
  expect(card('수납')).toMatch(/2026\.02\.01 ~ 2026\.02\.28 ?2월 · 월 전체/)
  expect(card('수납')).toContain('전월 2026-01-01 ~ 2026-01-31')
  const rows = [...document.querySelectorAll('section tbody')].map(({ children }) => children)
  expect(rows.map(({ length }) => length)).toEqual([12, 12, 12])
  expect(rows[0]![11]!.textContent).toMatch(/^2026-02 \(선택한 월\) ?\d+명 ?\d+명$/)

  await fill('기준 월', '2026-03')
  await settled()
  expect(card('회원')).toMatch(/2026\.03\.01 ~ 2026\.03\.18 ?3월 · 오늘까지/)
  expect(router.currentRoute.value.fullPath).toBe('/center/A1/statistics?month=2026-03&keep=1#top')
  await router.push('/center/A1/statistics?month=2025-12')
  await settled()
  expect(field('기준 월').value).toBe('2025-12')
  expect(card('상담')).toContain('12월 · 월 전체')
})

it.each(['2026-13', '2026-04', ''])(
  'sends no request when the address names the month "%s"',
  async (month) => {
    server.world.faults.push({ route: 'GET /member/stat/', status: 500 })
    const router = await open(`?month=${month}`)
    await says(REFUSED)
    expect(card('회원').trim()).toBe('회원')
    expect(server.world.faults).toHaveLength(1)
    expect(router.currentRoute.value.query).toEqual({ month })
  },
)

it('shows the new month on a page that stays open', async () => {
  await open()
  vi.setSystemTime('2026-04-01T09:00+09:00')
  window.dispatchEvent(new Event('focus'))
  await says('4월 · 오늘까지')
  await fill('기준 월', '2026-05')
  await says(REFUSED)
})

it('keeps the response for the month picked last', async () => {
  await open()
  const first = server.hold('GET /payment/dashboard/')
  await fill('기준 월', '2026-01')
  await first.asked
  await fill('기준 월', '2025-11')
  await says('11월 · 월 전체')
  first.release()
  await settled()
  expect(card('수납')).toContain('2025.11.01 ~ 2025.11.30')
})

it('says in its own card why there are no figures, and loads only these again', async () => {
  const other = { period: { month: '2026-02' }, summary: { joined: 7 }, trend: [] }
  server.world.faults.push(
    { route: 'GET /member/stat/', status: 200, body: other },
    { route: 'GET /payment/dashboard/', status: 403 },
  )
  await open()
  expect(card('회원')).toContain(FAILED)
  expect(card('수납')).toContain('이 통계를 조회할 권한이 없습니다.')
  expect(card('회원') + card('수납')).not.toMatch(/\d/)
  expect(card('상담')).toContain('기간 내 상담 일정')
  // The user still lacks the right for the payments, so only the figures of the members are loaded.
  await press('다시 조회')
  await settled()
  expect(card('회원')).toContain('기간 내')
  expect(card('수납')).toContain('이 통계를 조회할 권한이 없습니다.')
})

it('shows employees what they may see, as soon as that is known', async () => {
  server.world.faults.push({ route: 'GET /staff/access/', status: 500 })
  await open('', 'teacher')
  await says('조회 권한을 확인하지 못했습니다.')
  await press('다시 확인')
  await settled()
  expect(cards()).toEqual(['회원 운영 통계'])
  server.world.rows(staffAccess, 'A1').change(3, { resources: [] })
  sendEvent('staff-access-updated', {})
  await says('조회할 수 있는 통계가 없습니다.')
  expect(cards()).toEqual([])
})
