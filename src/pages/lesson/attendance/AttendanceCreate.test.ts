import { expect, it, vi } from 'vitest'
import { attendance } from '../../../../local-server/tables/attendance'
import { makeups } from '../../../../local-server/tables/makeups'
import { lessons } from '../../../../local-server/tables/lessons'
import { attends, members } from '../../../../local-server/tables/members'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, buttons, field, fill, notices, press, says } from '../../../../tests/page'
import type { AttendanceRoster, AttendanceStatus } from '@/api/attendance'
import { request } from '@/api/request'
import { daysLater, dottedDate, timestampOf, todayInSeoul, WEEKDAYS, weekdayOf } from '@/utils/dates'
import { attendanceStatusCode, attendanceStatusLabel } from '@/components/attendance/attendanceStatus'
import AttendanceActionLayout from '@/components/attendance/AttendanceActionLayout.vue'
import BaseDatePicker from '@/components/common/BaseDatePicker.vue'
import AttendanceCreate from './AttendanceCreate.vue'

const server = useLocalServer()
const text = () => document.body.textContent
const marks = () => [...document.querySelectorAll<HTMLElement>('[aria-label*="현재 상태"]')]
const entries = (date: string) =>
  server.world.rows(attendance, 'A1').rows.filter((row) => row.date === date && row.lesson_id === 1)

/**
 * Opens today's attendance of a lesson with three children. `recorded`: their recorded statuses; `hours`:
 * their hours.
 */
async function open(recorded: AttendanceStatus[] = [], hours: string[] = []) {
  await server.signIn('teacher')
  const today = todayInSeoul()
  const lesson_times = [...new Set(hours)].filter(Boolean)
  Object.assign(server.world.rows(lessons, 'A1').get(1), { lesson_days: [...WEEKDAYS], lesson_times })
  const { rows } = server.world.rows(members, 'A1')
  const attending = rows.filter(attends(1))
  for (const [index, member] of attending.entries()) {
    member.status = '이용중'
    member.lesson_schedules = member.lesson_schedules.map((one) => ({
      ...one,
      attendance_days: index < 3 ? [weekdayOf(today)] : [],
      time_slot_map: { [weekdayOf(today)]: hours[index] ?? '' },
    }))
  }
  const all = server.world.rows(attendance, 'A1').rows
  const absence = all.find(({ status }) => status === '결석')!
  for (const entry of entries(today)) all.splice(all.indexOf(entry), 1)
  for (const [index, status] of recorded.entries())
    server.world
      .rows(attendance, 'A1')
      .add({ ...absence, date: today, lesson_id: 1, member_id: attending[index]!.id, status, reason: '' })
  const { router, wrapper } = await mountApp(AttendanceCreate, {}, '/center/A1/lesson/1/attendance/admin')
  await says('총 3명')
  return { router, wrapper, today }
}

it('records the marks, and informs the guardians of those who have come', async () => {
  const { router, today } = await open()
  marks()[0]!.click()
  marks()[1]!.click()
  await settled()
  expect(marks()[0]!.ariaPressed ?? marks()[0]!.getAttribute('aria-pressed')).toBe('true')
  button('저장').click()
  button('저장').click()
  await says('2명에게 출석 알림을 전송합니다.')
  expect(entries(today).map(({ status }) => status)).toEqual(['출석', '출석'])
  await press('전송')
  await says('알림 요청 성공 1건 · 실패 1건')
  expect(text()).toContain('등록된 연락처가 없습니다.')
  await press('확인')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('LessonList'))
})

it('says that the clock of the device is hours off, until it is put right', async () => {
  server.world.now = new Date(Date.now() - 9 * 3_600_000)
  await open()
  await says('이 기기의 시계나 시간대가 맞지 않습니다.')
  server.world.now = new Date()
  window.dispatchEvent(new Event('focus'))
  await vi.waitFor(() => expect(text()).not.toContain('시계나 시간대'))
})

it('begins each memo with the existing note about that child', async () => {
  await open(['결석', '지각'])
  const begin = async (at: number) => {
    buttons('메모')[at]!.click()
    return vi.waitFor(() => field('출결 메모'))
  }
  await fill(await begin(0), '감기')
  await press('저장')
  await says('메모를 입력했습니다.')
  expect((await begin(1)).value).toBe('')
  await press('취소')
  expect((await begin(0)).value).toBe('감기')
})

it('does not treat marks as saved that were made during a save', async () => {
  const { router, today } = await open()
  marks()[0]!.click()
  await settled()
  const saving = server.hold('POST /lesson/{id}/attendance/')
  button('저장').click()
  await says('저장 중…')
  marks()[1]!.click()
  saving.release()
  await says('1명에게 출석 알림을 전송합니다.')
  await press('전송 안함')
  await press('계속 작성')
  expect(router.currentRoute.value.name).toBe('LessonAdminAttendance')
  await press('저장')
  await vi.waitFor(() => expect(entries(today).map(({ status }) => status)).toEqual(['출석', '출석']))
})

it('still offers messages about children whom a save without a response has recorded', async () => {
  const { today } = await open()
  marks()[0]!.click()
  server.world.faults.push({ route: 'POST /lesson/{id}/attendance/', lost: true })
  await settled()
  button('저장').click()
  await says('저장 결과를 확인하지 못했습니다. 출결 기록을 확인한 뒤 다시 시도해 주세요.')
  expect(entries(today)).toHaveLength(1)
  const child = marks()[0]!.getAttribute('aria-label')!.split(' 현재')[0]
  button('저장').click()
  await says('1명에게 출석 알림을 전송합니다.')
  await says(`${child}에게는 아직 알림을 보내지 않았습니다.`)
})

it('offers these messages also after the records were viewed on another screen', async () => {
  const { wrapper } = await open()
  marks()[0]!.click()
  server.world.faults.push({ route: 'POST /lesson/{id}/attendance/', lost: true })
  await settled()
  button('저장').click()
  await says('출결 기록을 확인한 뒤 다시 시도해 주세요.')
  wrapper.unmount()
  await mountApp(AttendanceCreate, {}, '/center/A1/lesson/1/attendance/admin')
  await says('총 3명')
  await press('저장')
  await says('1명에게 출석 알림을 전송합니다.')
})

it('saves a mark again after a save without a response, also when the mark was undone', async () => {
  const { today } = await open()
  marks()[0]!.click()
  server.world.faults.push({ route: 'POST /lesson/{id}/attendance/', lost: true })
  await settled()
  button('저장').click()
  await says('출결 기록을 확인한 뒤 다시 시도해 주세요.')
  marks()[0]!.click()
  await press('저장')
  await says('저장 완료 (1건)')
  expect(entries(today).map(({ status }) => status)).toEqual(['미선택'])
})

it('does not report the save of one day on another day', async () => {
  const { wrapper } = await open()
  marks()[0]!.click()
  server.world.faults.push({ route: 'POST /lesson/{id}/attendance/', status: 400 })
  await press('저장')
  await says('저장하지 못했습니다.')
  marks()[0]!.click()
  await settled()
  const day = () => wrapper.findComponent(BaseDatePicker)
  day().vm.$emit('update:modelValue', '2026-01-05')
  await vi.waitFor(() => expect(day().props('modelValue')).toBe('2026-01-05'))
  expect(text()).not.toContain('저장하지 못했습니다.')
})

it('stays on the chosen day after a reload, until today is chosen again', async () => {
  let { router, wrapper, today } = await open()
  for (const day of [daysLater(today, -7), today]) {
    wrapper.findComponent(BaseDatePicker).vm.$emit('update:modelValue', day)
    await settled()
    const address = router.currentRoute.value.fullPath
    // Today isn't kept in the address: tomorrow, it would open on the wrong day.
    expect(address.includes('date=')).toBe(day !== today)
    wrapper.unmount()
    ;({ router, wrapper } = await mountApp(AttendanceCreate, {}, address))
    await says('총 3명')
    expect(wrapper.findComponent(BaseDatePicker).props('modelValue')).toBe(day)
  }
})

/** Comes back on the next day to a page that was left open. */
async function comeBackNextDay() {
  await settled()
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 })
  window.dispatchEvent(new Event('focus'))
  await settled()
}

it('shows who has come meanwhile when somebody comes back to the page', async () => {
  const { today } = await open(['미선택'])
  entries(today)[0]!.status = '출석'
  window.dispatchEvent(new Event('focus'))
  await vi.waitFor(() =>
    expect(marks().filter((mark) => mark.getAttribute('aria-pressed') === 'true')).toHaveLength(1),
  )
})

it('shows the new day after a night', async () => {
  const { wrapper } = await open()
  await comeBackNextDay()
  expect(wrapper.findComponent(BaseDatePicker).props('modelValue')).toBe(todayInSeoul())
})

it.each([
  ['over', 'end_day', -1, -7, '에 끝난 수업입니다.'],
  ['yet to begin', 'start_day', 1, 7, '에 시작하는 수업입니다.'],
] as const)(
  'expects nobody in a lesson that is %s, and says so until another day is chosen',
  async (_what, edge, days, held, words) => {
    const { wrapper, today } = await open()
    wrapper.unmount()
    const limit = daysLater(today, days)
    server.world.rows(lessons, 'A1').get(1)[edge] = limit
    const app = await mountApp(AttendanceCreate, {}, '/center/A1/lesson/1/attendance/admin')
    await says(dottedDate(limit) + words)
    await says('총 0명')
    app.wrapper.findComponent(BaseDatePicker).vm.$emit('update:modelValue', daysLater(today, held))
    await says('총 3명')
    expect(text()).not.toContain(words)
  },
)

it('stays on its day once something is marked, says so, and saves there only after a confirmation', async () => {
  const { wrapper, today } = await open()
  marks()[0]!.click()
  await comeBackNextDay()
  expect(wrapper.findComponent(BaseDatePicker).props('modelValue')).toBe(today)
  await says('명단을 보고 있습니다.')
  await press('저장')
  await says('기록으로 저장할까요?')
  await press('취소')
  await settled()
  expect(entries(today)).toEqual([])
  await press('저장')
  await press(`${weekdayOf(today)}요일로 저장`)
  await says('저장 완료 (1건)')
  expect(entries(today)).toHaveLength(1)
})

it.each([
  ['asks before somebody is said to have come on a day that is still to be', '출석', true],
  ['takes an absence that was told in advance', '결석', false],
])('%s', async (_what, status, isAsked) => {
  const { wrapper, today } = await open()
  const day = daysLater(today, 7)
  wrapper.findComponent(BaseDatePicker).vm.$emit('update:modelValue', day)
  await settled()
  await says('총 3명')
  if (status === '출석') marks()[0]!.click()
  else {
    await press(/ 상태 선택$/)
    await press(status)
  }
  await press('저장')
  if (isAsked) {
    expect(entries(day)).toEqual([])
    await press('미리 저장')
  }
  await says('저장 완료 (1건)')
  expect(entries(day).map((entry) => entry.status)).toEqual([status])
})

/** Writes a memo for the last child of the list. */
async function writeMemo(memo: string) {
  button('메모').click()
  await says('출결 메모')
  await fill(document.querySelector<HTMLInputElement>('[role=dialog] input')!, memo)
  await press('저장', document.querySelector('[role=dialog]')!)
  await says('메모를 입력했습니다. 출석 저장을 눌러 반영해 주세요.')
}

it('asks to save only until that has happened', async () => {
  await open()
  await writeMemo('병원 진료')
  await press('전체 출석/해제')
  await press('저장')
  await says('저장 완료 (3건)')
  expect(notices()).toEqual(['저장 완료 (3건)'])
})

it.each([{}, { lost: true }])(
  'a memo does not overwrite a check-in that was recorded meanwhile, also after %j',
  async (fault) => {
    const { today } = await open()
    await writeMemo('병원 진료')
    const child = marks().at(-1)!.getAttribute('aria-label')!.split(' 현재')[0]
    const { id } = server.world.rows(members, 'A1').rows.find(({ name }) => name === child)!
    const SAVE = 'POST /lesson/{id}/attendance/'
    if ('lost' in fault) {
      server.world.faults.push({ route: SAVE, ...fault })
      await press('저장')
      await says('저장 결과를 확인하지 못했습니다.')
      expect(entries(today)).toMatchObject([{ member_id: id, status: '미선택' }])
      entries(today)[0]!.status = '출석'
    } else {
      const checkIn = { status: '출석' as const, time: `${today}T16:02:00`, leave_time: null, reason: '' }
      server.world.rows(attendance, 'A1').add({ ...checkIn, date: today, lesson_id: 1, member_id: id })
    }
    await press('저장')
    await says('저장 완료 (1건)')
    expect(entries(today)).toMatchObject([{ member_id: id, status: '출석', reason: '병원 진료' }])
  },
)

/** Returns the child whose mark is at this position. */
function childAt(position: number) {
  const name = marks()[position]!.getAttribute('aria-label')!.split(' 현재')[0]
  return server.world.rows(members, 'A1').rows.find((child) => child.name === name)!
}
/** Records an absence, as the office does after a call. */
function excuse({ id }: { id: number }) {
  const absence = { status: '결석' as const, time: null, leave_time: null, reason: '독감' }
  server.world.rows(attendance, 'A1').add({ ...absence, date: todayInSeoul(), lesson_id: 1, member_id: id })
}

it('says once that a record has changed meanwhile, before a single mark overwrites it', async () => {
  const { today } = await open()
  excuse(childAt(1))
  marks()[1]!.click()
  await press('저장')
  await says(`그사이 다른 곳에서 출결이 변경되었습니다: ${childAt(1).name}(결석).`)
  expect(entries(today).map(({ status }) => status)).toEqual(['결석'])
  await press('저장')
  await says('저장 완료 (1건)')
  expect(entries(today)).toMatchObject([{ status: '출석', reason: '독감' }])
})

type Child = ReturnType<typeof childAt>
it.each([
  ['was excused', '결석', excuse],
  ['was paused', '일정 변경', (child: Child) => (child.status = '일시중지')],
  [
    'was moved to another time',
    '일정 변경',
    ({ lesson_schedules }: Child) =>
      lesson_schedules.forEach((one) => (one.time_slot_map = { [weekdayOf(todayInSeoul())]: '18:00' })),
  ],
])('"전체 출석" leaves out and names a child who %s meanwhile', async (_what, why, change) => {
  setClock('17:03')
  const { today } = await open([], ['17:00', '17:00', '18:00'])
  const [child, other] = [childAt(0), childAt(1)]
  await press('전체 출석/해제')
  change(child)
  await press('저장')
  await press('나머지만 저장')
  await says('저장 완료 (1건)')
  await says(`그사이 변경되어 저장하지 않았습니다: ${child.name}(${why})`)
  const present = entries(today).filter(({ status }) => status === '출석')
  expect(present.map(({ member_id }) => member_id)).toEqual([other.id])
})

it.each([
  ['excused', '결석', excuse],
  ['paused', '일정 변경', (child: Child) => (child.status = '일시중지')],
])(
  'leaves out a child of a later group who was %s, also if that group is included',
  async (_what, why, change) => {
    setClock('16:50')
    const { today } = await open([], ['18:00', '17:00', '18:00'])
    await press('전체 출석/해제')
    const child = server.world.rows(members, 'A1').rows.find(attends(1))!
    change(child)
    await press('저장')
    await press('모두 출석으로 저장')
    await says('저장 완료 (2건)')
    await says(`그사이 변경되어 저장하지 않았습니다: ${child.name}(${why})`)
    const present = entries(today).filter(({ status }) => status === '출석')
    expect(present.map(({ member_id }) => member_id)).not.toContain(child.id)
  },
)

it.each([
  ['', false],
  [', also after a save without a response', true],
])('saves nothing if everybody left by "전체 출석" was excused meanwhile%s', async (_after, isRepeated) => {
  const { today } = await open(['출석', '출석'])
  const child = childAt(marks().findIndex((mark) => mark.getAttribute('aria-pressed') !== 'true'))
  await press('전체 출석/해제')
  if (isRepeated) {
    server.world.faults.push({ route: 'POST /lesson/{id}/attendance/', status: 500 })
    await press('저장')
    await says('저장 결과를 확인하지 못했습니다.')
  }
  excuse(child)
  await press('저장')
  await says(`그사이 변경되어 저장하지 않았습니다: ${child.name}(결석)`)
  await press('저장')
  await says('변경된 출석 정보가 없습니다.')
  expect(entries(today).map(({ status }) => status)).toEqual(['출석', '출석', '결석'])
})

it('keeps the marks of "전체 출석" when their save got no response and is repeated', async () => {
  const { today } = await open()
  await press('전체 출석/해제')
  server.world.faults.push({ route: 'POST /lesson/{id}/attendance/', lost: true })
  await press('저장')
  await says('저장 결과를 확인하지 못했습니다.')
  await press('저장')
  await says('저장 완료 (3건)')
  expect(entries(today).map(({ status }) => status)).toEqual(['출석', '출석', '출석'])
})

it('says once that a make-up class stays when its absence is corrected', async () => {
  const { today } = await open(['결석', '결석'])
  const { id: source_id, member_id } = entries(today)[0]!
  const { name } = server.world.rows(members, 'A1').get(member_id)
  const { rows } = server.world.rows(makeups, 'A1')
  rows.splice(0, Infinity, { ...rows[0]!, source_id, status: 'scheduled' })
  await press('전체 출석/해제')
  await press('저장')
  await press('모두 출석으로 저장')
  await says(`보강이 잡혀 있는 결석입니다: ${name}.`)
  expect(entries(today).map(({ status }) => status)).toEqual(['결석', '결석'])
  await press('저장')
  await says('저장 완료 (3건)')
})

it('distinguishes two children of the same name, and assigns a make-up class to the right one', async () => {
  const { wrapper, today } = await open(['결석', '결석'])
  wrapper.unmount()
  const [first, second] = entries(today).map(({ member_id }) =>
    server.world.rows(members, 'A1').get(member_id),
  )
  second!.name = first!.name
  const { rows } = server.world.rows(makeups, 'A1')
  rows.splice(0, Infinity, { ...rows[0]!, source_id: entries(today)[1]!.id, status: 'scheduled' })
  await mountApp(AttendanceCreate, {}, '/center/A1/lesson/1/attendance/admin')
  const labelOf = ({ name, member_id }: typeof first & {}) => `${name}(${member_id})`
  const markOf = (child: typeof first & {}) =>
    marks().find((mark) => mark.getAttribute('aria-label')!.startsWith(`${labelOf(child)} `))!
  await vi.waitFor(() => markOf(first!).click())
  await press('저장')
  await says('저장 완료 (1건)')
  await press('전송 안함')
  await mountApp(AttendanceCreate, {}, '/center/A1/lesson/1/attendance/admin')
  await vi.waitFor(() => markOf(second!).click())
  await press('저장')
  await says(`보강이 잡혀 있는 결석입니다: ${labelOf(second!)}.`)
})

it('asks before marking all as present overwrites a recorded absence', async () => {
  const { today } = await open(['결석', '지각', '결석'])
  const recorded = () => entries(today).map(({ status }) => status)
  const nameOf = (index: number) =>
    server.world.rows(members, 'A1').get(entries(today)[index]!.member_id).name
  await press('전체 출석/해제')
  // Choose this child's status by hand: the question about overwriting records must not name the child.
  const chosen = marks().find((mark) => mark.getAttribute('aria-label')!.startsWith(`${nameOf(2)} `))!
  chosen.click()
  await settled()
  chosen.click()
  await press('저장')
  await says('이미 기록된 2명도 출석으로 바꿀까요?')
  for (const text of [`결석 1명: ${nameOf(0)}`, `지각 1명: ${nameOf(1)}`])
    expect(document.body.textContent).toContain(text)
  await press('취소')
  await settled()
  expect(recorded()).toEqual(['결석', '지각', '결석'])
  await press('저장')
  await press('모두 출석으로 저장')
  await says('저장 완료 (3건)')
  expect(recorded()).toEqual(['출석', '출석', '출석'])
})

it('marks only children without a record as present', async () => {
  const { today } = await open(['결석', '지각'])
  await press('전체 출석/해제')
  await press('저장')
  await press('나머지만 저장')
  await says('저장 완료 (1건)')
  expect(entries(today).map(({ status }) => status)).toEqual(['결석', '지각', '출석'])
})

it('lists everybody recorded on a day, whatever their weekdays are now, and nobody whose lessons are paused', async () => {
  const { wrapper, today } = await open(['출석', '결석', '지각'])
  for (const { member_id } of entries(today)) {
    const member = server.world.rows(members, 'A1').get(member_id)
    member.lesson_schedules = member.lesson_schedules.map((one) => ({ ...one, attendance_days: [] }))
  }
  wrapper.unmount()
  const reopened = await mountApp(AttendanceCreate, {}, '/center/A1/lesson/1/attendance/admin')
  await says('총 3명')
  reopened.wrapper.unmount()

  const all = server.world.rows(attendance, 'A1').rows
  for (const entry of entries(today)) all.splice(all.indexOf(entry), 1)
  for (const member of server.world.rows(members, 'A1').rows.filter(attends(1)))
    Object.assign(member, {
      status: '일시중지',
      lesson_schedules: member.lesson_schedules.map((one) => ({
        ...one,
        attendance_days: [weekdayOf(today)],
      })),
    })
  await mountApp(AttendanceCreate, {}, '/center/A1/lesson/1/attendance/admin')
  await says('총 0명')
  expect(buttons('추가 출석자')).toHaveLength(1)
})

/** Sets the clock to a time of today. */
const setClock = (time: string) =>
  vi.useFakeTimers({ toFake: ['Date'], now: timestampOf(`${todayInSeoul()}T${time}`) })

it.each([
  ['17:03', '나머지만 저장', ['출석', '출석']],
  ['17:03', '모두 출석으로 저장', ['출석', '출석', '출석']],
  ['17:45', undefined, ['출석', '출석', '출석']],
])('asks at %s about the group of 18:00 that is marked with all others: %s', async (time, answer, saved) => {
  setClock(time)
  const { today } = await open([], ['17:00', '17:00', '18:00'])
  await says('18:00')
  await press('전체 출석/해제')
  await press('저장')
  if (answer) {
    await says('18:00 1명은 아직 시작 전입니다.')
    await press(answer)
  }
  await says(`저장 완료 (${saved.length}건)`)
  expect(entries(today).map(({ status }) => status)).toEqual(saved)
})

it('asks once about recorded marks and a group that is still to begin', async () => {
  setClock('17:03')
  const { today } = await open(['결석'], ['17:00', '17:00', '18:00'])
  await press('전체 출석/해제')
  await press('저장')
  await says('결석 1명')
  await says('18:00 1명은 아직 시작 전입니다.')
  await press('나머지만 저장')
  await says('저장 완료 (1건)')
  expect(entries(today).map(({ status }) => status)).toEqual(['결석', '출석'])
})

it.each([
  ['all have the same hour', ['18:00', '18:00', '18:00'], () => press('전체 출석/해제'), 3],
  [
    'they are marked one by one',
    ['17:00', '17:00', '18:00'],
    () => marks().forEach((mark) => mark.click()),
    3,
  ],
])('asks nothing about a later hour if %s', async (_when, hours, mark, count) => {
  setClock('17:03')
  await open([], hours)
  await mark()
  await press('저장')
  await says(`저장 완료 (${count}건)`)
})

it('names the make-up classes of the day, and records them', async () => {
  const { wrapper, today } = await open(['결석'])
  wrapper.unmount()
  const { id: source_id, member_id } = entries(today)[0]!
  const { name } = server.world.rows(members, 'A1').get(member_id)
  const { rows } = server.world.rows(makeups, 'A1')
  const makeup = {
    ...rows[0]!,
    source_id,
    target_lesson_id: 1,
    status: 'scheduled' as const,
    start_time: '16:00',
  }
  const other = { ...makeup, id: 2, date: daysLater(today, 1) }
  rows.splice(0, Infinity, { ...makeup, date: today }, other)
  server.world.rows(lessons, 'A1').get(1).operations.makeup.enabled = true
  await mountApp(AttendanceCreate, {}, '/center/A1/lesson/1/attendance/admin')
  await press(`16:00 ${name}`)
  await press('출결 기록')
  await press('저장', document.querySelector('[role=dialog]')!)
  await vi.waitFor(() => expect(buttons(`16:00 ${name}`)).toEqual([]))
  expect(rows.map(({ status }) => status)).toEqual(['completed', 'scheduled'])
})

it('leaves out and names members who are no longer on the list of the day', async () => {
  const { today } = await open()
  const child = marks()[0]!.getAttribute('aria-label')!.split(' 현재')[0]!
  await press('전체 출석/해제')
  const gone = server.world.rows(members, 'A1').rows.find(({ name }) => name === child)!
  gone.lesson_schedules = []
  await press('저장')
  await says('저장 완료 (2건)')
  await says(`그사이 변경되어 저장하지 않았습니다: ${child}(명단에서 빠짐)`)
  expect(entries(today).map(({ member_id }) => member_id)).not.toContain(gone.id)
})

it('expects only members whom the lesson still has on that day and at that hour, and keeps the lists of past days', async () => {
  const { wrapper, today } = await open([], ['17:00', '18:00', '18:00'])
  wrapper.unmount()
  const lesson = server.world.rows(lessons, 'A1').get(1)
  const setDay = (app: Awaited<ReturnType<typeof mountApp>>, day: string) =>
    app.wrapper.findComponent(BaseDatePicker).vm.$emit('update:modelValue', day)
  lesson.lesson_times = ['10:00']
  const moved = await mountApp(AttendanceCreate, {}, '/center/A1/lesson/1/attendance/admin')
  await says('총 3명')
  expect(text()).not.toContain('18:00')
  moved.wrapper.unmount()
  lesson.lesson_days = [weekdayOf(daysLater(today, 1))]
  const app = await mountApp(AttendanceCreate, {}, '/center/A1/lesson/1/attendance/admin')
  await says('총 0명')
  setDay(app, daysLater(today, -7))
  await says('총 3명')
})

/** Makes the server return the current list also after the lesson has moved. */
async function keepRoster(today: string) {
  const body = await request.get<AttendanceRoster>('A1', '/lesson/1/attendance/', {
    params: { attendance_date: today },
  })
  server.world.faults = [{ route: 'GET /lesson/{id}/attendance/', status: 200, body, times: Infinity }]
}

it('shows the list before the lesson, and then takes back marks of "전체 출석" for members of its former days', async () => {
  const { wrapper, today } = await open()
  wrapper.unmount()
  await keepRoster(today)
  server.world.rows(lessons, 'A1').get(1).lesson_days = [weekdayOf(daysLater(today, 1))]
  const lesson = server.hold('GET /lesson/{id}/')
  await mountApp(AttendanceCreate, {}, '/center/A1/lesson/1/attendance/admin')
  await says('총 3명')
  await press('전체 출석/해제')
  lesson.release()
  await says('총 0명')
  await press('저장')
  await says('변경된 출석 정보가 없습니다.')
})

it('shows all members again if the lesson no longer has the time that was selected before it loaded', async () => {
  const { wrapper, today } = await open([], ['17:00', '17:00', '18:00'])
  wrapper.unmount()
  await keepRoster(today)
  server.world.rows(lessons, 'A1').get(1).lesson_times = ['10:00']
  const lesson = server.hold('GET /lesson/{id}/')
  const app = await mountApp(AttendanceCreate, {}, '/center/A1/lesson/1/attendance/admin')
  await says('총 3명')
  app.wrapper.findComponent(AttendanceActionLayout).vm.$emit('update:selectedTime', '17:00')
  await says('총 2명')
  lesson.release()
  await says('총 3명')
})

it('says on other days that a course of single dates is not held', async () => {
  const { wrapper, today } = await open()
  wrapper.unmount()
  const dates = [daysLater(today, 1)]
  Object.assign(server.world.rows(lessons, 'A1').get(1), { schedule_mode: 'dates', dates })
  await mountApp(AttendanceCreate, {}, '/center/A1/lesson/1/attendance/admin')
  await says(`${dottedDate(today)}에는 진행하지 않는 수업입니다.`)
  await says('총 0명')
})

it('asks again about arrival messages if the question was closed, and can inform the guardian of a latecomer only', async () => {
  const { wrapper } = await open()
  const reopen = async () => {
    await mountApp(AttendanceCreate, {}, '/center/A1/lesson/1/attendance/admin')
    await says('총 3명')
  }
  const child = marks()[0]!.getAttribute('aria-label')!.split(' 현재')[0]
  marks()[0]!.click()
  await press('저장')
  await says('1명에게 출석 알림을 전송합니다.')
  wrapper.unmount()
  await reopen()
  marks()[1]!.click()
  await press('저장')
  await says(`${child}에게는 아직 알림을 보내지 않았습니다.`)
  await press('1명만 전송')
  await says('알림 요청 성공 1건 · 실패 0건')
  await press('확인')
  await reopen()
  await press('저장')
  await says('변경된 출석 정보가 없습니다.')
})

it('keeps a note that the server does not return', async () => {
  const { wrapper, today } = await open(['지각'])
  wrapper.unmount()
  entries(today)[0]!.reason = '가정 사정'
  const answer = await request.get<AttendanceRoster>('A1', '/lesson/1/attendance/', {
    params: { attendance_date: today },
  })
  const records = answer.records.map(({ reason: _hidden, ...record }) => record)
  server.world.faults = [
    { route: 'GET /lesson/{id}/attendance/', status: 200, body: { ...answer, records }, times: Infinity },
  ]
  await mountApp(AttendanceCreate, {}, '/center/A1/lesson/1/attendance/admin')
  await says('총 3명')
  await press(/현재 상태 지각/)
  await press('저장')
  await says('저장 완료 (1건)')
  expect(entries(today)).toMatchObject([{ status: '출석', reason: '가정 사정' }])
})

it('saves somebody who came unexpectedly while a search finds nobody', async () => {
  const { wrapper, today } = await open()
  wrapper.findComponent(BaseDatePicker).vm.$emit('update:modelValue', daysLater(today, -1))
  await says('총 0명')
  await press('추가 출석자')
  marks()[0]!.click()
  await fill('출석 대상 검색', '없는 이름')
  await settled()
  await press('저장')
  await says('저장 완료 (1건)')
})

it('restores all previous marks on the second click', async () => {
  await open(['지각', '출석'])
  await press('전체 출석/해제')
  await press('전체 출석/해제')
  await press('저장')
  await says('변경된 출석 정보가 없습니다.')
})

it('asks before recorded marks are removed', async () => {
  const { today } = await open(['출석', '출석', '출석'])
  const recorded = () => entries(today).map(({ status }) => status)
  await press('전체 출석/해제')
  await press('저장')
  await says('기록된 출결 3건을 지울까요?')
  await press('취소')
  await settled()
  expect(recorded()).toEqual(['출석', '출석', '출석'])
  await press('저장')
  await press('지우고 저장')
  await says('저장 완료 (3건)')
  await says('출석 알림을 이미 보냈다면 보호자에게 다시 알려 주세요:')
  expect(recorded()).toEqual(['미선택', '미선택', '미선택'])
})

it('shows a note that a colleague has written meanwhile before it is overwritten', async () => {
  const { today } = await open(['결석', '결석', '결석'])
  const notes = () => entries(today).map(({ reason }) => reason)
  button('메모').click()
  await says('출결 메모')
  await fill(document.querySelector<HTMLInputElement>('[role=dialog] input')!, '결석 연락')
  await press('저장', document.querySelector('[role=dialog]')!)
  for (const entry of entries(today)) entry.reason = '금요일까지 격리'
  await press('저장')
  await says('(메모 ‘금요일까지 격리’)')
  expect(notes()).not.toContain('결석 연락')
  await press('저장')
  await says('저장 완료 (1건)')
  expect(notes().filter((note) => note === '결석 연락')).toHaveLength(1)
})

it('says that nothing was saved if the day could not be loaded before', async () => {
  const { today } = await open()
  marks()[0]!.click()
  server.world.faults.push({ route: 'GET /lesson/{id}/attendance/', status: 500 })
  await press('저장')
  await says('저장하지 못했습니다.')
  expect(entries(today)).toEqual([])
})

it('asks before an unsaved memo is lost', async () => {
  await open()
  button('메모').click()
  await says('출결 메모')
  await fill(document.querySelector<HTMLInputElement>('[role=dialog] input')!, '병원 진료')
  await press('취소')
  await press('계속 작성')
  expect(document.querySelector<HTMLInputElement>('[role=dialog] input')!.value).toBe('병원 진료')
})

it('keeps a memo with a child who is absent, and asks before the input is lost', async () => {
  const { router } = await open()
  await writeMemo(' 병원 진료 ')
  void router.push('/center/A1/lesson')
  await vi.waitFor(() =>
    expect(document.querySelectorAll('[role=dialog], [role=alertdialog]').length).toBe(1),
  )
  expect(router.currentRoute.value.name).toBe('LessonAdminAttendance')
})

it.each([
  ['present', '출석', 'attendance'],
  ['early-leave', '조퇴', 'early_leave'],
  ['Late', 'Late', 'late'],
  ['tardy', 'tardy', 'late'],
  ['absence', 'absence', 'unselected'],
  ['보강', '보강', 'unselected'],
  [undefined, '미선택', 'unselected'],
])('reads the status %s', (value, label, code) =>
  expect([attendanceStatusLabel(value), attendanceStatusCode(value)]).toEqual([label, code]),
)
