import { expect, it, vi } from 'vitest'
import { sendEvent } from '@/core/events'
import { consultations } from '../../../../local-server/tables/consultations'
import { members } from '../../../../local-server/tables/members'
import { toolUsage } from '../../../../local-server/tables/tools'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, press } from '../../../../tests/page'
import MemberRecord from './MemberRecord.vue'

const server = useLocalServer()
const texts = (selector: string) =>
  [...document.querySelectorAll(selector)].map((found) => found.textContent!.replace(/\s+/g, ' ').trim())
const tabs = () => texts('[role=tab]').join(' ')
/** Text of the record's own active tab; its content may contain tabs, too. */
const currentTab = () => texts('[role=tab][data-state=active]')[0] ?? ''
const links = (within: string) =>
  [...document.querySelectorAll<HTMLAnchorElement>(`${within} a`)].map((link) =>
    [
      link.getAttribute('aria-label') ?? link.textContent!.trim(),
      link.getAttribute('href')!.replace('/center/A1/', ''),
    ].join(' '),
  )

async function openMember(username: string, tab?: string, id = '1') {
  await server.signIn(username)
  await mountApp(MemberRecord, { centerCode: 'A1', id }, `/center/A1/member/${id}`)
  if (tab) await press(tab)
}

it.each([
  ['owner', '회원 정보 출결 납부 상담 메모 차량 확장기능'],
  ['teacher', '회원 정보 출결 메모 확장기능'],
  ['driver', '회원 정보 메모 차량'],
  ['member', '회원 정보 확장기능'],
])('shows %s the tabs %s', async (username, expected) => {
  await openMember(username)
  await vi.waitFor(() => expect(tabs()).toBe(expected))
})

it.each([
  ['owner', true],
  ['member', false],
])("shows %s the employees' notes about a child: %s", async (username, isShown) => {
  const record = server.world.rows(members, 'A1').get(12)
  Object.assign(record, {
    additional_info: '부모 이혼 소송 중',
    status: '이용종료',
    end_day: '2026-03-01',
    end_reason: '미납',
  })
  await openMember(username, undefined, '12')
  await vi.waitFor(() => expect(document.body.textContent).toContain('이용종료일'))
  for (const text of ['부모 이혼 소송 중', '미납'])
    expect(document.body.textContent.includes(text)).toBe(isShown)
})

it('links members to their published results', async () => {
  await openMember('member', '확장기능')
  await vi.waitFor(() =>
    expect(links('li')).toEqual([
      '작품·포트폴리오 portfolios?member=1',
      '시험·응시 이력 exam-attempts',
      '성적 이력 grade-results?member=1&tab=members',
      '평가 이력 evaluation-results?member=1',
      '리포트 이력 member-reports?member=1',
      '승급심사 이력 exam-results?member=1',
      '참가·수상 이력 event-results?member=1',
    ]),
  )
})

it('updates the extensions when the centre switches them on or off, and returns to the first tab without any', async () => {
  await openMember('teacher', '확장기능')
  await vi.waitFor(() => expect(links('li')).toContain('평가 등록 extensions/evaluation-sheets/new?member=1'))

  const { rows } = server.world.rows(toolUsage, 'A1')
  for (const row of rows) row.enabled = row.tool === 'lesson-notes'
  sendEvent('tools-usage-changed', { code: 'A1', toolId: 'assignments', enabled: false })
  await vi.waitFor(() => expect(texts('li')).toEqual(['수업 기록']))

  await settled()
  server.world.faults = [{ route: 'GET /tools/member-menu/', status: 403 }]
  window.dispatchEvent(new Event('focus'))
  await vi.waitFor(() => expect([tabs(), currentTab()]).toEqual(['회원 정보 출결 메모', '회원 정보']))
})

it('keeps a tab and its content when the permissions fail to load again', async () => {
  await openMember('staff', '납부')
  const content = await vi.waitFor(() => button('기간제'))
  server.world.faults = [{ route: 'GET /staff/access/', status: 500 }]
  sendEvent('staff-access-updated', { code: 'A1' })
  await settled()
  expect([server.world.faults, currentTab()]).toEqual([[], '납부'])
  sendEvent('staff-access-updated', { code: 'A1' })
  await settled()
  expect(content.isConnected).toBe(true)
})

it('keeps a half-written submission while extensions and permissions are loaded again', async () => {
  await openMember('teacher', '확장기능', '2')
  await press('과제 제출 내역')
  await press('수정')
  const comment = await vi.waitFor(() => document.querySelector('textarea') ?? Promise.reject(new Error()))

  // Extensions and permissions are loaded again when the user returns to the window, for example after choosing a file. Both loads
  // succeed the first time and fail the second time.
  for (const fault of [{}, { status: 500 }]) {
    await settled()
    const routes = ['GET /tools/member-menu/', 'GET /staff/access/']
    const held = routes.map((route) => server.hold(route, fault))
    window.dispatchEvent(new Event('focus'))
    sendEvent('staff-access-updated', { code: 'A1' })
    for (const { asked, release } of held) {
      await asked
      expect(comment.isConnected).toBe(true)
      release()
    }
    await settled()
    expect(comment.isConnected).toBe(true)
  }
})

it('lists the consultations of the member, newest first', async () => {
  const talk = { member: 1, prospect: null, homepage_inquiry: null, status: 'done' as const, tag_ids: [] }
  server.world
    .rows(consultations, 'A1')
    .rows.splice(
      0,
      Infinity,
      { ...talk, id: 1, scheduled_at: '2026-01-05T06:30:00Z', content: '  ' },
      { ...talk, id: 2, scheduled_at: null, content: '<p><br></p>' },
      { ...talk, id: 3, scheduled_at: '2026-02-05T06:30:00Z', content: `<p>${'가'.repeat(31)}</p>` },
    )
  server.world.faults = [{ route: 'GET /consultation/by-member/{id}/', status: 500 }]
  await openMember('staff', '상담')
  await vi.waitFor(() => expect(texts('[role=alert]').join()).toContain('상담 이력을 불러오지 못했습니다.'))

  await press('다시 시도')
  await vi.waitFor(() =>
    expect(texts('tbody tr').map((row) => row.replace(/^[\d. :]+/, ''))).toEqual([
      `${'가'.repeat(30)}...상담 완료-`,
      '미작성상담 완료-',
      '날짜 미정내용 보기상담 완료-',
    ]),
  )
  expect(links('tbody').filter((link) => link.endsWith('=1'))).toHaveLength(1)
  expect(links('div')).toContain('상담 등록 consultation/create?member=1')
})
