import { expect, it, test, vi } from 'vitest'
import { events } from '../../../local-server/tables/schedule'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, fill, press, says } from '../../../tests/page'
import ScheduleForm from './ScheduleForm.vue'

const server = useLocalServer()
const kept = () => server.world.rows(events, 'A1').rows
async function open(address: string, account = 'owner') {
  await server.signIn(account)
  const { router } = await mountApp(ScheduleForm, {}, `/center/A1/schedule/${address}`)
  await vi.waitFor(() => button('저장'))
  await settled()
  return router
}

it('creates one event, however often the button is pressed, and shows its day', async () => {
  const router = await open('new?date=2026-03-04&view=list')
  kept().splice(0)
  await press('저장')
  await says('제목을 입력해 주세요.')
  await fill('제목', '회의 ')
  button('저장').click()
  button('저장').click()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('ScheduleCalendar'))
  expect(router.currentRoute.value.query).toEqual({ date: '2026-03-04', view: 'list' })
  expect(kept()).toEqual([expect.objectContaining({ title: '회의', visibility: 'internal', group: null })])
})

it('creates no second event when the calendar could not be opened', async () => {
  const router = await open('new?date=2026-03-04')
  kept().splice(0)
  await fill('제목', '회의')
  const stay = router.beforeEach(() => false)
  await press('저장')
  await says('등록 완료')
  await settled()
  stay()
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('ScheduleCalendar'))
  expect(kept()).toHaveLength(1)
})

test.each([
  ['was carried out', { lost: true }, 1],
  ['failed', { status: 503 }, 0],
])('a save without a clear answer that %s is not repeated', async (_case, fault, count) => {
  const router = await open('new?date=2026-03-04')
  kept().splice(0)
  await fill('제목', '회의')
  server.world.faults.push({ route: 'POST /schedule/', ...fault })
  await press('저장')
  await says('저장 결과를 확인하지 못했습니다. 이미 반영되었을 수 있으니')
  expect([button('저장').disabled, kept().length]).toEqual([true, count])
  await press('일정 확인')
  await press(/나가기|이동/)
  await vi.waitFor(() => expect(router.currentRoute.value.query.date).toBe('2026-03-04'))
})

it('shows a refusal at its field, and can be saved again', async () => {
  await open('new?date=2026-03-04')
  await fill('제목', '회의')
  server.world.faults.push({
    route: 'POST /schedule/',
    status: 400,
    body: { title: ['이미 있는 제목입니다.'] },
  })
  await press('저장')
  await vi.waitFor(() => expect(document.querySelector('form')!.textContent).toContain('이미 있는 제목'))
  await press('저장')
  await says('등록 완료')
})

it('changes one event of a repetition, and keeps what somebody else has changed meanwhile', async () => {
  await open('7/edit')
  await says('이 일정만 수정됩니다. 다른 반복 일정은 유지됩니다.')
  expect(buttons('설정')).toEqual([])
  await fill('제목', '훈련 취소')
  const event = kept().find(({ id }) => id === 7)!
  Object.assign(event, { start: '2026-03-04T10:00', end: '2026-03-04T11:00' })
  await press('저장')
  await says('수정 완료')
  expect(event).toMatchObject({ title: '훈련 취소', start: '2026-03-04T10:00', end: '2026-03-04T11:00' })
})

it('says once that a colleague has moved an event, before it is moved elsewhere', async () => {
  await open('7/edit')
  const event = kept().find(({ id }) => id === 7)!
  const end = `${event.start.slice(0, 'YYYY-MM-DD'.length)}T21:00`
  await fill('종료일', end.replace('T', ' '))
  Object.assign(event, { start: '2026-03-04T10:00', end: '2026-03-04T11:00' })
  await press('저장')
  await says('그사이 다른 곳에서 변경된 항목이 있습니다: 시작일·종료일.')
  expect(event.end).toBe('2026-03-04T11:00')
  await press('저장')
  await says('수정 완료')
  expect(event.end).toBe(end)
})

it('offers to limit an event to its creator only to that person', async () => {
  await open('1/edit', 'staff')
  const offered = [...document.querySelectorAll('[role=radio]')].map((one) => one.getAttribute('value'))
  expect(offered).toEqual(['internal', 'public'])
})

it('returns to what the calendar showed', async () => {
  const router = await open('new')
  const query = { view: 'list' }
  await router.push({
    path: '/center/A1/schedule/new',
    query: { date: '2026-03-04' },
    state: { scheduleReturn: { code: 'A1', query } },
  })
  await settled()
  await press('취소')
  expect(router.currentRoute.value).toMatchObject({ name: 'ScheduleCalendar', query })
})
