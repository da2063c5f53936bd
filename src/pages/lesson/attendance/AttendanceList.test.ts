import { beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, h, nextTick, ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import AttendanceCalendar from '@/components/attendance/AttendanceCalendar.vue'
import { useListScrollRestoration } from '@/composables/useListViewState'
import { readAttendanceRoster } from '@/api/attendance'
import { attendance } from '../../../../local-server/tables/attendance'
import { makeups } from '../../../../local-server/tables/makeups'
import { members } from '../../../../local-server/tables/members'
import { bookings, slots } from '../../../../local-server/tables/reservations'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, buttons, fill, press, says } from '../../../../tests/page'
import { monthChoices } from '@/components/attendance/monthRows'
import { todayInSeoul } from '@/utils/dates'
import { departureProblem, recordEdit, recordForm } from '@/components/attendance/recordEdit'
import AttendanceList from './AttendanceList.vue'

const server = useLocalServer()
const month = todayInSeoul().slice(0, 7)
const first = `${month}-01`
const SAVE = 'POST /lesson/{id}/attendance/'
const entries = () => server.world.rows(attendance, 'A1').rows
const names = () => buttons(/^아이\d+$/).map((one) => one.textContent.trim())
const cell = (name: string, text: string) => button(`${name} ${first} ${text}`)
const dialog = () => document.querySelector('[role=dialog]')!
const tick = (name: string) =>
  document.querySelector<HTMLInputElement>(`input[aria-label="${name} 선택"]`)!.click()

/** 25 children and one lesson day; the first came late, the second was missing. */
beforeEach(async () => {
  localStorage.clear()
  await server.signIn()
  const schedule = { lesson_id: 2, lesson_title: '초등부', lesson_days: [], lesson_times: [] }
  for (const [index, member] of server.world.rows(members, 'A1').rows.entries()) {
    member.name = `아이${String(index + 1).padStart(2, '0')}`
    member.lesson_schedules = index < 25 ? [{ ...schedule, attendance_days: [], time_slot_map: {} }] : []
  }
  const entry = { date: first, lesson_id: 2, reason: '' }
  entries().splice(
    0,
    Infinity,
    {
      ...entry,
      id: 1,
      member_id: 1,
      status: '지각',
      time: `${first}T08:12:00Z`,
      leave_time: `${first}T18:00:00`,
    },
    { ...entry, id: 2, member_id: 2, status: '결석', time: null, leave_time: null },
  )
})
const open = async (address = '/center/A1/lesson/2/attendance') => {
  const app = await mountApp(AttendanceList, {}, address)
  await says('총 25명')
  return app
}

async function choosePresent() {
  await says('출결 기록 수정')
  const status = dialog().querySelector<HTMLElement>('[role=combobox]')!
  status.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  await vi.waitFor(() => {
    const present = [...document.querySelectorAll('[role=option]')].find(
      (one) => one.textContent.trim() === '출석',
    )!
    present.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  })
}

it('corrects one cell, and then shows what the server has stored', async () => {
  await open()
  cell('아이01', '지각 17:12 하원 18:00').click()
  await says('출결 기록 수정')
  await press('시간 초기화', dialog())
  await fill('사유', '병원')
  await press('저장')
  await says('수정 완료')
  expect(entries()[0]).toMatchObject({
    status: '지각',
    reason: '병원',
    time: `${first}T17:12:00`,
    leave_time: null,
  })
  await vi.waitFor(() => cell('아이01', '지각 17:12'))
})

it('saves only edited fields, and keeps what was recorded since the month was loaded', async () => {
  await open()
  cell('아이02', '결석').click()
  await says('출결 기록 수정')
  const checkIn = { status: '지각' as const, time: `${first}T17:20:00` }
  Object.assign(entries()[1]!, checkIn)
  await fill('사유', '버스를 놓침')
  await press('저장')
  await says('수정 완료')
  expect(entries()[1]).toMatchObject({ ...checkIn, leave_time: null, reason: '버스를 놓침' })
})

it.each([undefined, '***'])('keeps a note that the server shows to this user as %s', async (shown) => {
  const roster = await readAttendanceRoster('A1', 2, first)
  await open()
  entries()[1]!.reason = '가정 사정'
  const records = roster.records.map((record) => ({ ...record, reason: shown }))
  server.world.faults = [
    { route: 'GET /lesson/{id}/attendance/', status: 200, body: { ...roster, records }, times: Infinity },
  ]
  server.world.rows(makeups, 'A1').rows.splice(0)
  cell('아이02', '결석').click()
  await choosePresent()
  await press('저장')
  await says('수정 완료')
  expect(entries()[1]).toMatchObject({ status: '출석', reason: '가정 사정' })
})

it('says once that a status has changed since the month was loaded, before it is overwritten', async () => {
  entries()[1]!.status = '미선택'
  server.world.rows(makeups, 'A1').rows.splice(0)
  await open()
  entries()[1]!.status = '결석'
  cell('아이02', '-').click()
  await choosePresent()
  await press('저장')
  await says('그사이 다른 곳에서 변경된 항목이 있습니다: 출결 상태.')
  expect(entries()[1]!.status).toBe('결석')
  await press('저장')
  await says('수정 완료')
  expect(entries()[1]!.status).toBe('출석')
})

it('lists members with records who have left the lesson, and hides nobody because of one reservation', async () => {
  const { rows } = server.world.rows(members, 'A1')
  rows[0]!.lesson_schedules = []
  const times = server.world.rows(slots, 'A1')
  const slot = times.add({ ...times.rows[0]!, lesson_id: 2, date: first })
  const booked = server.world.rows(bookings, 'A1')
  booked.add({ ...booked.rows[0]!, slot_id: slot.id, member_id: 3, status: 'booked' })
  await open()
  expect(cell('아이01', '지각 17:12 하원 18:00')).toBeTruthy()
  expect(names()).toContain('아이04')
})

it('asks before somebody is recorded as present on a future day', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${first}T08:00+09:00`).getTime() - 86_400_000 })
  server.world.rows(makeups, 'A1').rows.splice(0)
  await open(`/center/A1/lesson/2/attendance?date=${first}`)
  cell('아이02', '결석').click()
  await choosePresent()
  await press('저장')
  await says('기록을 미리 저장할까요?')
  await press('취소')
  await settled()
  expect(entries()[1]!.status).toBe('결석')
  await press('저장')
  await press('미리 저장')
  await says('수정 완료')
})

it('asks to inform the guardian again when a departure of today is undone', async () => {
  const today = todayInSeoul()
  for (const entry of entries()) entry.date = today
  await open()
  button(`아이01 ${today} 지각 17:12 하원 18:00`).click()
  await says('출결 기록 수정')
  await fill(dialog().querySelectorAll<HTMLInputElement>('[data-date-picker-mode] [role=group]')[1]!, '')
  await press('시간 초기화', dialog())
  await press('저장')
  await says('하원 알림을 이미 보냈다면 보호자에게 다시 알려 주세요: 아이01')
})

it('says once that a make-up class stays when its absence is corrected', async () => {
  const { rows } = server.world.rows(makeups, 'A1')
  rows.splice(0, Infinity, { ...rows[0]!, source_id: 2, status: 'scheduled' })
  await open()
  cell('아이02', '결석').click()
  await choosePresent()
  await press('저장')
  await says('보강이 잡혀 있는 결석입니다: 아이02.')
  await press('저장')
  await says('수정 완료')
  expect(entries()[1]!.status).toBe('출석')
})

it('rejects a departure before the arrival', async () => {
  await open()
  cell('아이01', '지각 17:12 하원 18:00').click()
  await says('출결 기록 수정')
  await fill(dialog().querySelectorAll<HTMLInputElement>('[data-date-picker-mode] [role=group]')[1]!, '16:00')
  await says('하원 시간은 출석 시간보다 빠를 수 없습니다.')
  await press('저장')
  await settled()
  expect(entries()[0]!.leave_time).toBe(`${first}T18:00:00`)
})

it('accepts a departure after midnight, and no times for an absent child', () => {
  const record = { date: '2026-12-31', status: '출석', time: '22:30', leave_time: '00:20' }
  expect(departureProblem(recordForm(record))).toBe('')
  expect(recordEdit(recordForm(record)).leave_time).toBe('2027-01-01T00:20:00')
  expect(recordEdit(recordForm({ ...record, status: '결석' }))).toMatchObject({
    time: null,
    leave_time: null,
  })
})

it('keeps the correction when its result is unknown', async () => {
  await open()
  cell('아이02', '결석').click()
  await says('출결 기록 수정')
  await fill('사유', '감기')
  server.world.faults.push({ route: SAVE, lost: true })
  await press('저장')
  await says('저장 결과를 확인하지 못했습니다. 출결 기록을 확인한 뒤 다시 시도해 주세요.')
  await press('취소')
  await press('계속 작성')
  await press('저장')
  await says('수정 완료')
})

it('shows the result of a correction without a response', async () => {
  await open()
  cell('아이01', '지각 17:12 하원 18:00').click()
  await says('출결 기록 수정')
  await press('시간 초기화', dialog())
  server.world.faults.push({ route: SAVE, lost: true })
  await press('저장')
  await says('저장 결과를 확인하지 못했습니다.')
  await press('취소')
  await press('나가기')
  await vi.waitFor(() => cell('아이01', '지각 17:12'))
})

it('opens the make-up classes for an absence once its dialog has closed', async () => {
  await open()
  cell('아이01', '지각 17:12 하원 18:00').click()
  await says('출결 기록 수정')
  expect(buttons('이 결석의 보강 등록')).toEqual([])
  await press('취소')
  cell('아이02', '결석').click()
  await press('이 결석의 보강 등록')
  await vi.waitFor(() => expect(button('보강').getAttribute('aria-selected')).toBe('true'))
})

it('keeps selected members across pages, until the search changes', async () => {
  await open()
  tick('아이03')
  await press('2')
  await vi.waitFor(() => expect(names()).toEqual(['아이21', '아이22', '아이23', '아이24', '아이25']))
  tick('아이22')
  await says('2명')
  const search = document.querySelector<HTMLInputElement>('input[placeholder="검색"]')!
  await fill(search, '아이0')
  await vi.waitFor(() => expect(names()).toHaveLength(9))
  expect(document.querySelectorAll('input:checked')).toHaveLength(0)
})

it('makes cards for all members of the month, or says that they could not be loaded', async () => {
  await open()
  server.world.faults.push({ route: 'GET /lesson/{id}/attendance/calendar/', status: 500 })
  await press('출석카드')
  await says('출석카드 대상을 불러오지 못했습니다.')
  await press('출석카드')
  await says('현재 출결 목록 25명')
})

it('opens the current month in January, if December was the current one at the last visit', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-30T18:00+09:00') })
  const isOpen = ref(true)
  const MonthAndCalendar = defineComponent(() => {
    useListScrollRestoration(useRouter(), useRoute(), null, () => 'A1')
    return () => isOpen.value && [h(AttendanceList), h(AttendanceCalendar, { viewStateKey: '1:2' })]
  })
  const shown = () => [
    document.querySelector('[aria-label="조회 월"]')!.textContent,
    document.querySelector('h3[aria-live]')!.textContent!.trim(),
  ]
  await mountApp(MonthAndCalendar, {}, '/center/A1/lesson/2/attendance')
  await settled()
  expect(shown()).toEqual(['2026.12', '2026년 12월'])
  isOpen.value = false
  await nextTick()
  vi.setSystemTime('2027-01-02T09:00+09:00')
  isOpen.value = true
  await settled()
  expect(shown()).toEqual(['2027.01', '2027년 1월'])
  await press('이전 달')
  isOpen.value = false
  await nextTick()
  isOpen.value = true
  await settled()
  expect(shown()).toEqual(['2027.01', '2026년 12월'])
})

it('opens the month in the address, and the current one for a day that does not exist', async () => {
  const picked = () => document.querySelector('[aria-label="조회 월"]')!.textContent
  const { wrapper } = await open('/center/A1/lesson/2/attendance?date=2024-02-29')
  expect(picked()).toContain('2024.02')
  wrapper.unmount()
  await open('/center/A1/lesson/2/attendance?date=2026-02-30')
  expect(picked()).toContain(month.replace('-', '.'))
})

it.each([
  ['2026-03', '2026.02', 12],
  ['2026-02', '2025.02', 24],
  ['2023-12', '2023.02', 48],
])('offers the year before the oldest month once that is chosen: %s', (chosen, oldest, count) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-01-02T09:00+09:00') })
  const labels = monthChoices(chosen).map(({ label }) => label)
  expect([labels[0], labels.at(-1), labels.length]).toEqual([oldest, '2027.01', count])
})
