import { beforeAll, expect, it, vi } from 'vitest'
import { guardDoubleClicks } from '@/core/doubleClick'
import { seoulMinute } from '@/utils/dates'
import { lessons } from '../../../local-server/tables/lessons'
import { makeups } from '../../../local-server/tables/makeups'
import { members } from '../../../local-server/tables/members'
import { registrations } from '../../../local-server/tables/registrations'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, doubleClick, fill, press, says } from '../../../tests/page'
import LessonForm from './LessonForm.vue'

beforeAll(guardDoubleClicks)
const server = useLocalServer()
const table = () => server.world.rows(lessons, 'A1')
const titled = (title: string) => table().rows.filter((row) => row.title === title)

async function open(address: string) {
  await server.signIn()
  const { router } = await mountApp(LessonForm, {}, `/center/A1/lesson/${address}`)
  await says('기본 정보')
  await settled()
  return router
}
const day = (letter: string) =>
  document.querySelector<HTMLElement>(`[role=checkbox][aria-label="${letter}"]`)!

it('creates a lesson and continues the getting-started guide with its members', async () => {
  const router = await open('create?getting_started=1')
  button('저장').click()
  await says('수업명을 입력해 주세요')
  await fill('수업명', '새벽 검도')
  button('저장').click()
  await says('수업 요일 또는 진행 날짜를 선택해 주세요.')
  day('월').click()
  await settled()
  button('저장').click()
  button('저장').click()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('LessonMemberSchedule'))
  const [made, ...others] = titled('새벽 검도')
  expect(others).toEqual([])
  expect(made).toMatchObject({ lesson_days: '월', lesson_times: [], state: 'published' })
  expect(router.currentRoute.value).toMatchObject({
    params: { id: `${made!.id}` },
    query: { getting_started: '1' },
  })
})

it('creates no second lesson while the next page is still loading', async () => {
  const router = await open('create')
  await fill('수업명', '낮 검도')
  day('수').click()
  await settled()
  let load!: () => void
  const loaded = new Promise<void>((resolve) => (load = resolve))
  router.beforeResolve(() => loaded)
  await press('저장')
  await says('수업을 등록했습니다.')
  button('저장').click()
  button('임시 저장').click()
  await settled()
  load()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('LessonMemberSchedule'))
  expect(titled('낮 검도')).toHaveLength(1)
})

it('creates no second lesson after a request without a response', async () => {
  await open('create')
  await fill('수업명', '저녁 검도')
  day('화').click()
  await settled()
  server.world.faults.push({ route: 'POST /lesson/create/', lost: true })
  button('저장').click()
  await says('수업을 저장하지 못했습니다. 수업 목록에서 반영 여부를 확인해 주세요.')
  button('저장').click()
  await vi.waitFor(() => expect(document.querySelector('[role=dialog], [role=alertdialog]')).toBeTruthy())
  expect(titled('저녁 검도')).toHaveLength(1)
})

it('opens the next page on the next click if it could not be loaded, and creates no second lesson', async () => {
  const router = await open('create')
  await fill('수업명', '새벽 검도')
  day('목').click()
  await settled()
  const stop = router.beforeResolve(() => Promise.reject(new Error('Importing a module script failed.')))
  await press('저장')
  await says('수업을 등록했습니다.')
  await settled()
  stop()
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('LessonMemberSchedule'))
  expect(titled('새벽 검도')).toHaveLength(1)
})

it.each(['수업 예약', '수강 신청'])(
  'finds a lesson that was created without a response although %s was switched since, and asks before that is lost',
  async (what) => {
    const router = await open('create')
    await fill('수업명', '저녁 검도')
    day('화').click()
    await press(/^수업 운영 설정/)
    await settled()
    server.world.faults.push({ route: 'POST /lesson/create/', lost: true })
    await press('저장')
    await says('수업을 저장하지 못했습니다. 수업 목록에서 반영 여부를 확인해 주세요.')
    document.querySelector<HTMLElement>(`[role=switch][aria-label="${what}"]`)!.click()
    await settled()
    await press('저장')
    await says('그 뒤에 바꾼 내용은 저장되지 않았습니다.')
    await press('등록된 내용 보기')
    await says('저장하지 않고 나갈까요?')
    await press('나가기')
    await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('LessonEdit'))
    expect(titled('저녁 검도')).toHaveLength(1)
  },
)

it('says that a lesson is still a draft if it was to be opened after a request without a response', async () => {
  await open('create')
  await fill('수업명', '저녁 검도')
  day('화').click()
  document.querySelector<HTMLElement>('[role=switch][aria-label="수강 신청"]')!.click()
  await settled()
  server.world.faults.push({ route: 'POST /lesson/create/', lost: true })
  await press('임시 저장')
  await says('수업을 저장하지 못했습니다. 수업 목록에서 반영 여부를 확인해 주세요.')
  await press('저장')
  await says('그 뒤에 바꾼 내용은 저장되지 않았습니다.')
  expect(titled('저녁 검도')).toHaveLength(1)
})

it('accepts applications from the first minute of a chosen day to the last', async () => {
  await open('create')
  await fill('수업명', '주말 검도')
  day('토').click()
  document.querySelector<HTMLElement>('[role=switch][aria-label="수강 신청"]')!.click()
  for (const name of ['신청 시작일', '신청 마감일', '신청 취소 기한']) {
    await press(`${name} 선택`)
    await press('선택')
  }
  button('저장').click()
  await vi.waitFor(() => expect(titled('주말 검도')).toHaveLength(1))
  const { opens_at, closes_at, cancel_until } = titled('주말 검도')[0]!
  expect([opens_at, closes_at, cancel_until].map(seoulMinute)).toEqual([
    expect.stringMatching(/T00:00$/),
    expect.stringMatching(/T23:59$/),
    expect.stringMatching(/T23:59$/),
  ])
})

it('asks before it moves people who have signed up, and keeps what a colleague changed', async () => {
  const row = table().rows.find((one) => one.has_registrations && one.schedule_mode === 'weekly')!
  const [signUp] = server.world.rows(registrations, 'A1').rows.filter(({ lesson_id }) => lesson_id === row.id)
  const router = await open(`${row.id}/edit`)
  row.memo = '동료가 쓴 메모'
  const letter = String(row.lesson_days).includes('일') ? '토' : '일'
  day(letter).click()
  await settled()
  button('저장').click()
  await says('일정 변경을 적용할까요?')
  expect(String(table().get(row.id).lesson_days)).not.toContain(letter)
  button('일정 변경 적용').click()
  await vi.waitFor(() => expect(router.currentRoute.value.name).not.toBe('LessonEdit'))
  const saved = table().get(row.id)
  expect([String(saved.lesson_days).includes(letter), saved.memo]).toEqual([true, '동료가 쓴 메모'])
  const { lesson_schedules: week } = server.world.rows(members, 'A1').get(signUp!.member_id)
  expect(week.find(({ lesson_id }) => lesson_id === row.id)!.attendance_days).toContain(letter)
})

it.each([
  ['says that coming make-up classes stay at their hour', '2999-01-01', true],
  ['says nothing of past make-up classes', '2020-01-01', false],
])('%s when the schedule of a lesson changes', async (_what, date, isTold) => {
  for (const one of server.world.rows(makeups, 'A1').rows) if (one.status === 'scheduled') one.date = date
  const row = table().get(2)
  row.operations.makeup.enabled = true
  await open('2/edit')
  day(String(row.lesson_days).includes('일') ? '토' : '일').click()
  await settled()
  button('저장').click()
  await settled()
  if (buttons('일정 변경 적용').length) button('일정 변경 적용').click()
  await says('수업을 수정했습니다.')
  await settled()
  expect(document.body.textContent.includes('이 수업에 잡아 둔 보강은 이전 일정 그대로입니다.')).toBe(isTold)
})

it.each([0, 1, 2])('asks nothing about the schedule when a lesson gets another name (%i)', async (index) => {
  const row = table().rows.filter((one) => one.has_registrations)[index]!
  await open(`${row.id}/edit`)
  await fill('수업명', '새 이름')
  button('저장').click()
  await says('수업을 수정했습니다.')
  expect(row.title).toBe('새 이름')
})

it('keeps weekdays, period and places of an hour when dates are viewed and the hour is entered again', async () => {
  const limits = {
    registration_enabled: true,
    capacity_mode: 'time_slot',
    slot_capacities: { '19:00': 3 },
  } as const
  const row = Object.assign(table().get(3), { start_day: '2026-03-02', end_day: '2026-12-24', ...limits })
  await open('3/edit')
  const choose = (mode: string) =>
    document.querySelector<HTMLElement>(`[role=radio][value="${mode}"]`)!.click()
  choose('dates')
  await settled()
  choose('weekly')
  await settled()
  await press('1번째 수업 시간 삭제')
  await press('+ 시간 추가')
  await fill('시작', '19:00')
  await press('저장')
  await says('수업을 수정했습니다.')
  const period = { start_day: '2026-03-02', end_day: '2026-12-24' }
  expect(row).toMatchObject({ lesson_days: '화,목', ...period, ...limits })
})

it('removes only one time or date on a double click', async () => {
  await open('2/edit')
  await press('+ 시간 추가')
  const times = () => buttons(/번째 수업 시간 삭제$/).length
  const before = times()
  await doubleClick('1번째 수업 시간 삭제')
  expect(times()).toBe(before - 1)

  document.querySelector<HTMLElement>('[role=radio][value=dates]')!.click()
  await says('진행 날짜')
  await press('+ 날짜 추가')
  await press('+ 날짜 추가')
  await doubleClick('진행 날짜 1 삭제')
  expect(buttons(/^진행 날짜 \d 삭제$/)).toHaveLength(2)
})

it('says once that a colleague has changed the same list, before it is overwritten', async () => {
  const row = table().rows.find((one) => !one.has_registrations && one.schedule_mode === 'weekly')!
  await open(`${row.id}/edit`)
  row.lesson_times = ['07:00']
  button('+ 시간 추가').click()
  await settled()
  await fill('시작', '21:00')
  button('저장').click()
  await says('그사이 다른 곳에서 변경된 항목이 있습니다: 수업 시간.')
  expect(table().get(row.id).lesson_times).toEqual(['07:00'])
  button('저장').click()
  await says('수업을 수정했습니다.')
  expect(table().get(row.id).lesson_times).toContain('21:00')
})

it.each([
  ['', []],
  [
    ', also when nobody could read them since',
    [{ route: 'GET /lesson/{id}/operation-settings/', status: 503 }],
  ],
])('restores operation settings that a save without a response has changed%s', async (_case, faults) => {
  const { enabled } = table().get(1).operations.reservation
  const router = await open('1/edit')
  button(/^수업 운영 설정/).click()
  await says('결석한')
  const toggle = () => document.querySelector<HTMLElement>('[role=switch][aria-label="수업 예약"]')!.click()
  toggle()
  await settled()
  server.world.faults.push({ route: 'PUT /lesson/{id}/update/', lost: true, times: 1 }, ...faults)
  button('저장').click()
  await says('수업을 저장하지 못했습니다.')
  await settled()
  expect(table().get(1).operations.reservation.enabled).toBe(!enabled)
  toggle()
  await settled()
  button('저장').click()
  await vi.waitFor(() => expect(router.currentRoute.value.name).not.toBe('LessonEdit'))
  expect(table().get(1).operations.reservation.enabled).toBe(enabled)
})

it('saves operation settings on the next click after the connection was lost', async () => {
  const { enabled } = table().get(1).operations.reservation
  await open('1/edit')
  button(/^수업 운영 설정/).click()
  await says('결석한')
  document.querySelector<HTMLElement>('[role=switch][aria-label="수업 예약"]')!.click()
  await settled()
  const failing = { status: 503, times: 1 }
  server.world.faults.push(
    { route: 'PUT /lesson/{id}/update/', ...failing },
    { route: 'GET /lesson/{id}/operation-settings/', ...failing },
  )
  await press('저장')
  await settled()
  expect([server.world.faults, buttons('설정 다시 불러오기')]).toEqual([[], []])
  await press('저장')
  await says('수업을 수정했습니다.')
  expect(table().get(1).operations.reservation.enabled).toBe(!enabled)
})

it('locks the operation settings after somebody else has changed them', async () => {
  const row = table().get(1)
  await open('1/edit')
  button(/^수업 운영 설정/).click()
  await says('결석한')
  row.operations.reservation.revision = 99
  document.querySelector<HTMLElement>('[role=switch][aria-label="수업 예약"]')!.click()
  await settled()
  button('저장').click()
  await says('설정 다시 불러오기')
  expect(row.operations.reservation.enabled).toBe(false)
})
