import { beforeAll, expect, it, vi } from 'vitest'
import { lessons } from '../../../local-server/tables/lessons'
import { members } from '../../../local-server/tables/members'
import { registrations } from '../../../local-server/tables/registrations'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, fill, press, says } from '../../../tests/page'
import { enrollmentRow, setDays, toggleDay } from '@/components/lesson/enrollment/enrollmentRows'
import { readTable } from '@/utils/workbook/readTable'
import LessonMemberForm from './LessonMemberForm.vue'

const server = useLocalServer()
const LESSON = 2
const names = Array.from({ length: 45 }, (_, i) => `학생${i + 1}`)
const members45 = () => server.world.rows(members, 'A1').rows
/** Returns the stored days and hours of a member, such as "월17:00 수". */
function stored(name: string) {
  const entries = members45().find((row) => row.name === name)!.lesson_schedules
  const entry = entries.find(({ lesson_id }) => Number(lesson_id) === LESSON)
  return entry?.attendance_days.map((day) => day + entry.time_slot_map[day]).join(' ') ?? ''
}

const enrolled = (attendance_days: string[], time_slot_map: Record<string, string>) => ({
  lesson_id: LESSON,
  lesson_title: '',
  lesson_days: [],
  lesson_times: [],
  attendance_days,
  time_slot_map,
})
async function open(query = '', prepare = () => {}) {
  await server.signIn()
  members45().splice(names.length)
  members45().forEach((row, i) =>
    Object.assign(row, { name: names[i], status: '이용중', lesson_schedules: [] }),
  )
  prepare()
  const { router } = await mountApp(LessonMemberForm, {}, `/center/A1/lesson/${LESSON}/schedule${query}`)
  await settled()
  return router
}
const tick = (name: string) =>
  document.querySelector<HTMLElement>(`input[aria-label="${name} 선택"]`)!.click()
function chooseTime(label: string, time: string) {
  const select = document.querySelector<HTMLSelectElement>(`select[aria-label="${label}요일 수업 시간"]`)!
  select.value = time
  select.dispatchEvent(new Event('change'))
}
async function choose(select: string, option: string) {
  button(select).dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  await says(option)
  button(option).dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  await vi.waitFor(() => expect(document.querySelector('[role=listbox]')).toBeNull())
}

beforeAll(() => import('@/components/common/table/BaseTable.vue'))

it('sets many members at once and others by hand, stays on its page, and keeps what colleagues have changed', async () => {
  const router = await open()
  tick('학생1')
  await says('| 1명 선택')
  tick('학생2')
  await says('총 45명 | 2명 선택')
  await choose('시간 선택', '18:00')
  document.querySelectorAll<HTMLElement>('[role=checkbox]')[2]!.click()
  await press('적용')

  await press('3 페이지')
  await press('학생41 월요일 수강')
  await press('학생41 금요일 수강')
  chooseTime('학생41 월', '17:00')
  await says('학생45')

  const colleague = { lesson_id: LESSON, lesson_title: '', lesson_days: [], lesson_times: [] }
  members45()[6]!.lesson_schedules = [
    { ...colleague, attendance_days: ['목'], time_slot_map: { 목: '17:00' } },
  ]
  server.world.faults.push({ route: 'GET /lesson/{id}/members/', status: 503 })
  await press('저장')
  await says('최신 수강 명단을 불러오지 못해 저장하지 않았습니다.')
  expect(stored('학생1')).toBe('')

  await press('저장')
  await says('초등부의 수강 회원 4명을 저장했습니다.')
  expect(['학생1', '학생2', '학생41', '학생7', '학생3'].map(stored)).toEqual([
    '수18:00',
    '수18:00',
    '월17:00 금',
    '목17:00',
    '',
  ])
  expect(button('저장').disabled).toBe(true)
  await press('출석 화면 열기')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('LessonAdminAttendance'))
})

it('moves members who stayed on the old days of a lesson, and keeps all their other days and hours', async () => {
  await server.signIn()
  const lesson = server.world.rows(lessons, 'A1').get(LESSON)
  Object.assign(lesson, { lesson_days: '화,수,금', lesson_times: ['17:30', '18:00'] })
  members45().splice(names.length)
  const attended = [
    enrolled(['월', '수', '금'], { 월: '18:00', 수: '17:00', 금: '18:00' }),
    enrolled(['월', '화'], { 월: '18:00', 화: '17:30' }),
    enrolled(['금'], { 금: '18:00' }),
  ]
  members45().forEach((row, i) =>
    Object.assign(row, { name: names[i], status: '이용중', lesson_schedules: attended.slice(i, i + 1) }),
  )
  await mountApp(LessonMemberForm, {}, `/center/A1/lesson/${LESSON}/schedule`)
  await says('지금은 없는 요일이나 시간에 등록된 회원이 2명 있습니다.')
  await choose('월요일 대신', '화요일')
  await choose('17:00 대신', '17:30')
  await press('옮기기')
  expect(document.body.textContent).not.toContain('지금은 없는 요일이나 시간')
  // A colleague adds a day for one of the members meanwhile.
  members45()[1]!.lesson_schedules[0]!.attendance_days.push('금')
  await press('저장')
  await says('초등부의 수강 회원 3명을 저장했습니다.')
  expect(names.slice(0, 4).map(stored)).toEqual(['화18:00 수17:30 금18:00', '화17:30 금', '금18:00', ''])
})

/** Opens the roster of a changed lesson, with the given earlier days and hours for its first members. */
async function openMoved(lesson: object, ...attended: ReturnType<typeof enrolled>[]) {
  return open('', () => {
    Object.assign(server.world.rows(lessons, 'A1').get(LESSON), lesson)
    attended.forEach((entry, i) => (members45()[i]!.lesson_schedules = [entry]))
  })
}

it('moves several groups and days at once, so that one can take the place of another', async () => {
  await openMoved(
    { lesson_days: '목,토', lesson_times: ['18:00', '19:00'] },
    enrolled(['화', '목'], { 화: '17:00', 목: '18:00' }),
    enrolled(['목'], { 목: '18:00' }),
  )
  await choose('화요일 대신', '목요일')
  await choose('목요일 대신', '토요일')
  await choose('17:00 대신', '18:00')
  await choose('18:00 대신', '19:00')
  await press('옮기기')
  await press('저장')
  await says('2명을 저장했습니다.')
  expect(['학생1', '학생2'].map(stored)).toEqual(['목18:00 토19:00', '토19:00'])
})

it('keeps hours on days that the lesson no longer has, and members without days who make reservations', async () => {
  await openMoved(
    { lesson_days: '화,목', lesson_times: ['17:00', '18:00'] },
    enrolled(['월', '화'], { 월: '18:00', 화: '18:00' }),
    enrolled([], {}),
  )
  await press('저장')
  await says('1명을 저장했습니다.')
  expect(stored('학생1')).toBe('월18:00 화18:00')
  expect(members45()[1]!.lesson_schedules).toHaveLength(1)
})

it('names members without a weekday whom the server removes from a lesson with reservations', async () => {
  await open('', () => {
    server.world.rows(lessons, 'A1').get(LESSON).operations.reservation.has_history = true
    for (const at of [0, 1]) members45()[at]!.lesson_schedules = [enrolled([], {})]
    members45()[2]!.lesson_schedules = [enrolled(['월'], { 월: '' })]
  })
  await press('학생3 월요일 수강')
  const takeOut = async () => void (members45()[0]!.lesson_schedules = [])
  server.world.faults.push({ route: 'PUT /lesson/{id}/members/schedule/', pass: takeOut })
  await press('저장')
  await says('요일 없이 수강하던 회원이 명단에서 빠졌습니다: 학생1. 회원 수정의')
})

it('shows before saving that a lesson has moved since the roster was opened', async () => {
  await open()
  await press('학생1 월요일 수강')
  server.world.rows(lessons, 'A1').get(LESSON).lesson_days = '화,수'
  await press('저장')
  await says('없어진 요일이나 시간이 있습니다: 월요일, 목요일, 금요일.')
  expect(stored('학생1')).toBe('')
  await choose('월요일 대신', '화요일')
  await press('옮기기')
  await press('저장')
  await says('1명을 저장했습니다.')
  expect(stored('학생1')).toBe('화')
})

it('shows members whom a colleague has moved meanwhile, together with the input made here', async () => {
  await openMoved(
    { lesson_days: '월,수', lesson_times: ['17:00', '18:00'] },
    enrolled(['월', '수'], { 월: '17:00', 수: '17:00' }),
    enrolled(['수'], { 수: '17:00' }),
  )
  chooseTime('학생1 월', '18:00')
  server.world.rows(lessons, 'A1').get(LESSON).lesson_days = '월,화'
  const moved = [enrolled(['월', '화'], { 월: '18:00', 화: '18:00' }), enrolled(['화'], { 화: '18:00' })]
  moved.forEach((entry, i) => (members45()[i]!.lesson_schedules = [entry]))
  await press('저장')
  await says('없어진 요일이나 시간이 있습니다: 수요일.')
  expect(document.body.textContent).not.toContain('지금은 없는 요일이나 시간')
  await press('저장')
  await says('2명을 저장했습니다.')
  expect(['학생1', '학생2'].map(stored)).toEqual(['월18:00 화18:00', '화18:00'])
})

const GROUPS = [
  enrolled(['월', '화', '수', '목', '금'], {
    월: '17:00',
    화: '17:00',
    수: '17:00',
    목: '17:00',
    금: '17:00',
  }),
  enrolled(['월', '수'], { 월: '18:00', 수: '18:00' }),
]
it.each([
  ['이전 요일 남기기', ['월17:00 화17:00 수17:00 목17:00 금17:00', '월18:00 수18:00']],
  ['수업에서 빼기', ['화17:00 목17:00', '']],
])(
  'asks about members who would lose their last day when old days are dropped: %s',
  async (answer, weeks) => {
    await openMoved({ lesson_days: '화,목', lesson_times: ['17:00', '18:00'] }, ...GROUPS)
    for (const day of ['월', '수', '금']) await choose(`${day}요일 대신`, '빼기')
    await press('옮기기')
    await press('저장')
    await says('1명을 이 수업에서 뺄까요?')
    await says('학생2')
    await press(answer)
    await says('1명을 저장했습니다.')
    expect(['학생1', '학생2'].map(stored)).toEqual(weeks)
  },
)

it('removes a member from a lesson that has moved, and changes nobody else', async () => {
  await openMoved({ lesson_days: '화,목', lesson_times: ['17:00'] }, ...GROUPS)
  await press('학생1 화요일 수강')
  await press('학생1 목요일 수강')
  await press('저장')
  await press('수업에서 빼기')
  await says('0명을 저장했습니다.')
  expect(['학생1', '학생2'].map(stored)).toEqual(['', '월18:00 수18:00'])
})

it('names members who were removed from the roster and still have a confirmed sign-up', async () => {
  const router = await openMoved({ registration_enabled: true }, GROUPS[0]!, GROUPS[1]!)
  const [first, second] = members45()
  for (const { id: member_id } of [first!, second!])
    server.world.rows(registrations, 'A1').add({
      lesson_id: LESSON,
      member_id,
      status: 'confirmed',
      source: 'member',
      applicant_name: '',
      created_at: '2026-03-02T00:00:00Z',
    })
  await press('학생2 월요일 수강')
  await press('학생2 수요일 수강')
  await press('저장')
  await says('학생2의 신청은 아직 수강 확정입니다.')
  await press('신청 관리')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('LessonApplications'))
})

it('removes a member although a colleague has moved the lesson and its members meanwhile', async () => {
  await openMoved({ lesson_days: '화,목', lesson_times: ['17:00'] }, enrolled(['화'], { 화: '17:00' }))
  await press('학생1 화요일 수강')
  server.world.rows(lessons, 'A1').get(LESSON).lesson_days = '월,수'
  members45()[0]!.lesson_schedules = [enrolled(['월'], { 월: '17:00' })]
  await press('저장')
  await says('없어진 요일이나 시간이 있습니다: 화요일, 목요일.')
  await press('저장')
  await says('0명을 저장했습니다.')
  expect(stored('학생1')).toBe('')
})

it('says how many members attend, and that a lesson of the previous term has ended', async () => {
  await open('', () => {
    members45()[1]!.lesson_schedules = [enrolled(['월'], { 월: '17:00' })]
    server.world.rows(lessons, 'A1').get(LESSON).end_day = '2026-02-28'
  })
  await press('학생1 월요일 수강')
  await says('2명 수강')
  await says('2026.02.28에 끝난 수업입니다.')
})

it('gives days only to members whom the search still shows', async () => {
  await open()
  tick('학생1')
  await says('| 1명 선택')
  await fill('검색', '학생45')
  await vi.waitFor(() => expect(document.body.textContent).not.toContain('명 선택'))
})

it('does not count members whom a colleague has deleted meanwhile', async () => {
  await open()
  for (const name of ['학생1', '학생2']) await press(`${name} 월요일 수강`)
  members45().shift()
  await press('저장')
  await says('그사이 다른 곳에서 변경된 항목이 있습니다: 학생1 월요일.')
  await press('저장')
  await says('초등부의 수강 회원 1명을 저장했습니다.')
})

it('asks before it enrols selected people who do not attend the lesson yet', async () => {
  await open('', () => (members45()[1]!.lesson_schedules = [enrolled(['월'], { 월: '17:00' })]))
  tick('학생2')
  await says('| 1명 선택')
  tick('학생5')
  await choose('시간 선택', '18:00')
  document.querySelectorAll<HTMLElement>('[role=checkbox]')[2]!.click()
  await press('적용')
  await says('수강 중인 1명도 고른 요일과 시간으로 바뀝니다.')
  await press('수강 중인 1명만 적용')
  await press('저장')
  await says('초등부의 수강 회원 1명을 저장했습니다.')
  expect(['학생2', '학생5'].map(stored)).toEqual(['수18:00', ''])
})

it('tells members of one name apart in the downloaded file', async () => {
  const files: Blob[] = []
  vi.spyOn(URL, 'createObjectURL').mockImplementation((file) => (files.push(file as Blob), 'blob:file'))
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {})
  await open('', () => (members45()[1]!.name = '학생1'))
  await press('더보기')
  await press('엑셀 다운로드')
  await press('다운로드')
  await vi.waitFor(() => expect(files).toHaveLength(1))
  const table = readTable(new Uint8Array(await files[0]!.arrayBuffer()))!
  const expected = [0, 1].map((at) => `학생1(${members45()[at]!.member_id})`)
  expect(table.map(([name]) => name!.text)).toEqual(expect.arrayContaining([...expected, '학생3']))
})

it('leads back to the getting-started guide', async () => {
  const router = await open('?getting_started=1')
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toContain('/dashboard?getting_started=1'))
})

it('says what is missing before members can be set', async () => {
  server.world.rows(lessons, 'A1').get(LESSON).lesson_days = ''
  await open()
  await says('수강 연결에 사용할 수업 요일이 없습니다.')
  expect(button('저장').disabled).toBe(true)
})

it('says what is missing before days are given to many', async () => {
  await open()
  tick('학생1')
  await says('| 1명 선택')
  await press('적용')
  await says('시간을 선택해 주세요.')
})

it('sets the only hour for a new weekday, and keeps weekdays that the lesson no longer has', () => {
  const row = enrollmentRow(
    { member_id: 3, attendance_days: ['월', '토'], time_slot_map: { 월: '17:00', 토: '09:00' } },
    () => ['월', '수'],
  )
  const state = () => [row.days.join(''), Object.values(row.times).join(' ').trim(), row.월]
  expect([row.id, ...state(), row.former]).toEqual([3, '월토', '17:00     09:00', '17:00', '토'])
  toggleDay(row, '월', ['17:00', '18:00'])
  toggleDay(row, '월', ['17:00', '18:00'])
  // "수강" stands for a weekday without a chosen hour.
  expect(state()).toEqual(['월토', '09:00', '수강'])
  setDays(row, ['수'], '18:00', ['월', '수'])
  expect(state()).toEqual(['수토', '18:00   09:00', ''])
  toggleDay(row, '월', ['17:00'])
  expect(state()).toEqual(['월수토', '17:00  18:00   09:00', '17:00'])
})

it('removes a member whom a colleague has moved, although an earlier save has failed', async () => {
  await open('', () => (members45()[0]!.lesson_schedules = [enrolled(['월'], { 월: '17:00' })]))
  members45()[0]!.lesson_schedules = [enrolled(['목'], { 목: '17:00' })]
  server.world.faults.push({ route: 'PUT /lesson/{id}/members/schedule/', status: 503 })
  await press('저장')
  await says('저장 결과를 확인하지 못했습니다.')
  await press('학생1 월요일 수강')
  await press('저장')
  await says('명을 저장했습니다.')
  expect(stored('학생1')).toBe('')
})

it('keeps a day that a colleague has added, if a member is put back after a failed save', async () => {
  await open('', () => (members45()[0]!.lesson_schedules = [enrolled(['월'], { 월: '17:00' })]))
  members45()[0]!.lesson_schedules = [enrolled(['월', '목'], { 월: '17:00', 목: '17:00' })]
  await press('학생1 월요일 수강')
  server.world.faults.push({ route: 'PUT /lesson/{id}/members/schedule/', status: 503 })
  await press('저장')
  await says('저장 결과를 확인하지 못했습니다.')
  await press('학생1 월요일 수강')
  chooseTime('학생1 월', '17:00')
  await press('저장')
  await says('명을 저장했습니다.')
  expect(stored('학생1')).toBe('월17:00 목17:00')
})
