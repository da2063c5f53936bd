import { expect, test, vi } from 'vitest'
import { staffAccess } from '../../../local-server/tables/centers'
import { lessons } from '../../../local-server/tables/lessons'
import { members } from '../../../local-server/tables/members'
import { registrations } from '../../../local-server/tables/registrations'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, fill, press, says } from '../../../tests/page'
import LessonApplications from './LessonApplications.vue'

const server = useLocalServer()
const DETAIL = 'GET /lesson/{id}/applications/'
const REGISTER = 'POST /lesson/{id}/applications/register/'
const ACTION = 'POST /lesson/{id}/applications/registrations/{registration}/action/'
const UNCLEAR = '처리 결과를 확인하지 못했습니다. 현재 신청 상태를 확인해 주세요.'

async function open(username: string, lesson: number, query = '') {
  await server.signIn(username)
  const { router } = await mountApp(
    LessonApplications,
    {},
    `/center/A1/lesson/${lesson}/applications${query}`,
  )
  await settled()
  return router
}
const signUps = (lesson: number) =>
  server.world.rows(registrations, 'A1').rows.filter(({ lesson_id }) => lesson_id === lesson)
const signUpOf = (lesson: number, member: number) =>
  signUps(lesson).findLast(({ member_id }) => member_id === member)
const member = (id: number) => server.world.rows(members, 'A1').get(id)
const week = (id: number) => member(id).lesson_schedules.map(({ lesson_id }) => Number(lesson_id))
const row = (id: number) => {
  const found = [...document.querySelectorAll('tbody tr')].find((one) =>
    one.textContent.includes(member(id).name),
  )
  if (!found) throw new Error(`There is no row of ${member(id).name}`)
  return found
}
/** The dialog on top. */
const dialog = () => {
  const open = [...document.querySelectorAll<HTMLElement>('[role=dialog][data-state=open]')]
  return open.toSorted((a, b) => Number(a.style.zIndex) - Number(b.style.zIndex)).at(-1)!
}
const text = () => document.body.textContent.replace(/\s+/g, ' ')
/** Presses a button of the dialog on top. */
async function answer(name: string) {
  await vi.waitFor(() => expect(button(name, dialog())).toBeTruthy())
  await press(name, dialog())
  await settled()
}
async function chooseTime(name: RegExp) {
  const select = [...document.querySelectorAll('[role=combobox]')].at(-1)!
  select.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  await vi.waitFor(() => button(name))
  button(name).dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  await settled()
}

test('lets a guardian join the waiting list of a full hour, and cancel that', async () => {
  await open('member', 14, '?member_id=15')
  expect(button('신청하기').disabled).toBe(true)
  await chooseTime(/^11:30/)
  expect(button('신청하기').disabled).toBe(false)
  await chooseTime(/^10:00 ~ 11:00 · 잔여 0명 \/ 3명/)
  await press('대기 신청하기')
  await says(
    '정원이 가득 찼습니다. 정도윤 님을 대기자로 신청할까요? 수업 시간은 10:00 ~ 11:00입니다. 직원 승인 후 확정됩니다.',
  )
  await answer('대기 신청하기')
  expect(signUpOf(14, 15)).toMatchObject({ status: 'waitlisted', time: '10:00', source: 'member' })
  await says('정원이 가득 차 대기 중입니다. 기관에서 수강 확정 후 참여할 수 있습니다.')

  button('신청 취소').click()
  await says('정도윤 님의 신청을 취소할까요? 수납 내역은 별도로 관리됩니다.')
  await answer('신청 취소')
  expect(signUpOf(14, 15)!.status).toBe('cancelled')
  await says('이전 신청은 취소되었습니다.')
  expect(button('대기 신청하기').disabled).toBe(false)
})

test('opens sign-up for a guardian who is waiting for it, as soon as the server does', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] })
  const opening = Date.now() + 60_000
  Object.assign(server.world.rows(lessons, 'A1').get(14), { opens_at: new Date(opening).toISOString() })
  await open('member', 14, '?member_id=15')
  const waitUntil = async (moment: number) => {
    vi.advanceTimersByTime(moment - Date.now())
    await settled()
  }
  expect(text()).toContain('접수 예정')
  server.world.now = new Date(opening - 1)
  await waitUntil(opening + 5_000)
  expect(text()).not.toContain('접수 중')

  server.world.now = new Date(opening)
  server.world.faults = [{ route: DETAIL, status: 500 }]
  await waitUntil(opening + 8_000)
  expect([server.world.faults, text()]).toEqual([[], expect.stringContaining('토요 품새 교실')])
  await waitUntil(opening + 11_000)
  expect(text()).toContain('접수 중')
})

test('updates the state of sign-up when a phone is used again, but not below an open question', async () => {
  await open('member', 14, '?member_id=15')
  const comeBack = async () => {
    window.dispatchEvent(new Event('focus'))
    await settled()
  }
  await chooseTime(/^11:30/)
  await press('신청하기')
  server.world.rows(lessons, 'A1').get(14).state = 'closed'
  await comeBack()
  expect(text()).toContain('접수 중')
  await answer('취소')
  await comeBack()
  expect(text()).toContain('접수 마감')
})

test('tells a member why a sign-up is not possible or cannot be changed here', async () => {
  const router = await open('member', 14, '?member_id=12')
  await says('선택한 회원은 이번 수업 신청 대상이 아닙니다.')
  await router.push('/center/A1/lesson/7/applications?member_id=15')
  await says('기존 수강 내역의 변경·취소는 기관에 문의해 주세요.')
  await settled()
  expect(buttons('신청 취소')).toEqual([])
  await router.push('/center/A1/lesson/8/applications?member_id=15')
  await vi.waitFor(() => expect(button('접수 예정').disabled).toBe(true))
})

test('shows the result of a sign-up without a response, so that nobody repeats it', async () => {
  await open('member', 7, '?member_id=12')
  server.world.faults.push({ route: REGISTER, lost: true })
  await press('신청하기')
  await answer('신청하기')
  await says(UNCLEAR)
  await says('수강이 확정되었습니다.')
  expect(buttons('신청하기')).toEqual([])
  expect(signUps(7).filter(({ member_id }) => member_id === 12)).toHaveLength(1)
})

test('ignores a response for the previous lesson', async () => {
  const router = await open('member', 7, '?member_id=12')
  const held = server.hold(REGISTER, { status: 400, body: { detail: '접수가 마감되었습니다.' } })
  await press('신청하기')
  await press('신청하기', dialog())
  await held.asked
  await router.push('/center/A1/lesson/14/applications')
  held.release()
  await says('토요 품새 교실')
  await settled()
  expect(text()).not.toContain('접수가 마감되었습니다.')
})

test('lets staff accept members, and updates their weekly lessons', async () => {
  await open('owner', 9)
  await press('승인', row(12))
  await says('정하린 님의 신청을 확정할까요?')
  await answer('신청 승인')
  expect(week(12)).toContain(9)
  await press('수강 확정', row(26))
  await answer('수강 확정')
  expect(week(26)).toContain(9)
  expect(buttons('승인', row(12))).toEqual([])
})

test('shows staff who stayed on the old days when the lesson moved, with a link to them', async () => {
  expect(week(21)).toContain(7)
  server.world.rows(lessons, 'A1').get(7).lesson_days = '화,수'
  const router = await open('owner', 7)
  await says('지금은 없는 요일이나 시간에 등록된 회원이 2명 있습니다.')
  await press('수강 설정')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('LessonMemberSchedule'))
})

test('does not overwrite another decision, nor give a place that was taken meanwhile', async () => {
  await open('owner', 14)
  signUpOf(14, 41)!.status = 'cancelled'
  await press('수강 확정', row(41))
  await answer('수강 확정')
  await says('님의 신청이 그사이 바뀌었습니다(취소 완료).')
  expect(signUpOf(14, 41)!.status).toBe('cancelled')

  await press('승인', row(42))
  server.world.rows(lessons, 'A1').get(14).slot_capacities = { '10:00': 3, '11:30': 0 }
  await answer('신청 승인')
  await says('정원이 이미 찼습니다. 현재 상태를 확인한 뒤 다시 진행해 주세요.')
  expect(signUpOf(14, 42)!.status).toBe('pending')
  await press('승인', row(42))
  await answer('신청 승인')
  expect(signUpOf(14, 42)!.status).toBe('confirmed')
})

test('does not sign anybody up for another hour than the one agreed to', async () => {
  await open('member', 7, '?member_id=12')
  await press('신청하기')
  Object.assign(server.world.rows(lessons, 'A1').get(7), { lesson_times: ['18:00'], slot_end_times: {} })
  await answer('신청하기')
  await says('그사이 수업 일정이 바뀌었습니다.')
  expect(signUpOf(7, 12)).toBeUndefined()
})

test.each(['member', 'owner'])('signs a child up once if a parent is faster than %s', async (account) => {
  await open(account, 7, '?member_id=12')
  await press('신청하기')
  const created_at = server.world.now.toISOString()
  server.world
    .rows(registrations, 'A1')
    .add({ lesson_id: 7, member_id: 12, status: 'pending', source: 'member', created_at })
  await answer('신청하기')
  await says('정하린 님은 그사이 이미 신청되었습니다(승인 대기).')
  expect(signUps(7).filter(({ member_id }) => member_id === 12)).toHaveLength(1)
  await vi.waitFor(() => expect(buttons('신청하기')).toEqual([]))
})

test('takes a returning member back in one step, and names former members who still have a place', async () => {
  Object.assign(member(39), { name: '노한별', status: '이용종료', end_day: '2026-01-31', end_reason: '이사' })
  Object.assign(member(30), { name: '문가온', status: '이용종료', end_day: '2026-01-31', end_reason: '이사' })
  const { lesson_schedules } = structuredClone(member(39))
  await open('owner', 14, '?member_id=30')
  await says('이용종료된 회원입니다.')
  await press('이용중으로 변경', dialog())
  await answer('이용중으로 변경')
  expect(member(30)).toMatchObject({ status: '이용중', end_day: '', end_reason: '' })
  expect(text()).not.toContain('이용종료된 회원입니다.')
  await answer('취소')
  await says('이용종료된 회원의 신청이 남아 있습니다: 노한별')
  await press('이용중으로 변경', row(39))
  await answer('이용중으로 변경')
  expect(member(39)).toMatchObject({ status: '이용중', end_reason: '', lesson_schedules })
  await vi.waitFor(() => expect(text()).not.toContain('신청이 남아 있습니다'))
})

test.each([0, 25])(
  'marks applicants who left before they got a place, also among %i others',
  async (others) => {
    for (const id of [41, 42])
      Object.assign(member(id), { name: `노한별${id}`, status: '이용종료', end_day: '2026-01-31' })
    const { rows } = server.world.rows(registrations, 'A1')
    const older = { ...signUpOf(14, 42)!, created_at: '2020-01-01T00:00:00Z' }
    for (let id = 1; id <= others; id++) rows.push({ ...older, id: 900 + id, member_id: id })
    await open('owner', 14)
    await says('이용종료된 회원의 신청이 남아 있습니다')
    for (const id of [41, 42]) expect(buttons('이용중으로 변경', row(id))).toHaveLength(1)
    expect(text()).not.toContain('자리를 기다립니다')
  },
)

test('names former members who have a place while the list of all who have left is loading', async () => {
  Object.assign(member(39), { name: '노한별', status: '이용종료', end_day: '2026-01-31' })
  const { rows } = server.world.rows(registrations, 'A1')
  for (let id = 1; id <= 25; id++) rows.push({ ...signUpOf(14, 42)!, id: 900 + id, member_id: id })
  server.hold('GET /member/')
  await open('owner', 14)
  await says('이용종료된 회원의 신청이 남아 있습니다: 노한별')
})

test('keeps the marks of applicants who have left when they cannot be looked up again', async () => {
  Object.assign(member(41), { name: '노한별', status: '이용종료', end_day: '2026-01-31' })
  await open('owner', 14)
  await vi.waitFor(() => expect(row(41).textContent).toContain('이용종료'))
  server.world.faults = [{ route: 'GET /member/{id}/', status: 500, times: Infinity }]
  server.world.rows(registrations, 'A1').rows.push({ ...signUpOf(14, 42)!, id: 900, member_id: 30 })
  await press('승인', row(42))
  await answer('신청 승인')
  await vi.waitFor(() => row(30))
  await settled()
  expect(row(41).textContent).toContain('이용종료')
})

test('takes a member back without removing lessons that this employee cannot see', async () => {
  Object.assign(member(30), { status: '이용종료', end_day: '2026-01-31' })
  const lesson_schedules = structuredClone(member(5).lesson_schedules)
  Object.assign(member(30), { lesson_schedules })
  const { resources } = server.world.rows(staffAccess, 'A1').get(2)
  resources.find(({ key }) => key === 'lessons')!.scope = 'assigned'
  const route = 'GET /member/{id}/'
  server.world.faults = [
    { route, status: 200, body: { ...member(30), lesson_schedules: [] }, times: Infinity },
  ]
  await open('staff', 14, '?member_id=30')
  await press('이용중으로 변경', dialog())
  await answer('이용중으로 변경')
  expect(member(30)).toMatchObject({ status: '이용중', lesson_schedules })
})

test('names a former member who still has a place only while others wait or no place is free', async () => {
  Object.assign(member(37), { name: '노한별', status: '이용종료', end_day: '2026-01-31' })
  const { rows } = server.world.rows(registrations, 'A1')
  rows.splice(0, Infinity, ...rows.filter(({ member_id }) => member_id === 37))
  await open('owner', 14)
  await vi.waitFor(() => expect(row(37).textContent).toContain('이용종료'))
  expect(text()).not.toContain('신청이 남아 있습니다')
})

test('distinguishes members with the same name in the sign-up dialog', async () => {
  member(31).name = member(30).name
  await open('owner', 14, '?member_id=30')
  await vi.waitFor(() =>
    expect(dialog().textContent).toContain(`${member(30).name}(${member(30).member_id})`),
  )
})

test('adds the number to a shared name in a question that was asked before it had been loaded', async () => {
  const { name, member_id } = member(12)
  Object.assign(member(30), { name })
  Object.assign(member(33), { name: '노한별' })
  const numbers = server.hold('GET /member/')
  await open('owner', 7, '?member_id=12')
  await press('신청하기', dialog())
  await says(`${name} 님의 수업을 신청할까요?`)
  numbers.release()
  await says(`${name}(${member_id}) 님의 수업을 신청할까요?`)
})

test('a closed sign-up dialog does not open again with the page', async () => {
  const router = await open('owner', 14, '?member_id=30')
  await answer('취소')
  await vi.waitFor(() => expect(router.currentRoute.value.query).toEqual({}))
})

test('shows somebody who signs up and stays until the end of the month as such, not as a former member', async () => {
  Object.assign(member(30), { status: '이용종료', end_day: '2099-01-31' })
  await open('owner', 14, '?member_id=30')
  await says('2099.01.31까지만 다니는 회원입니다.')
})

test('tells families that sign-up was closed by hand, also before they cancel', async () => {
  await open('member', 9)
  await says('신청 기간접수 마감')
  await press('신청 취소')
  await says('지금은 신청을 받지 않아 다시 신청할 수 없습니다.')
})

test('tells staff that no place is free before they give one', async () => {
  await open('owner', 14)
  await press('수강 확정')
  await says('정원이 이미 찼습니다. 송현우 님의 신청을 확정할까요?')
})

test('keeps the reason for a rejection after a lost connection, and shows it in the history', async () => {
  await open('owner', 9)
  await press('반려', row(12))
  await answer('반려 처리')
  await says('반려 사유를 입력해 주세요.')
  const reason = () => dialog().querySelector('textarea')!
  await fill(reason(), ' 수강 연령이 아닙니다. ')
  await press('반려 처리', dialog())
  const VIEW = 'GET /lesson/{id}/applications/'
  server.world.faults.push({ route: ACTION, status: 500 }, { route: VIEW, status: 500 })
  await answer('반려')
  expect(text()).toContain(UNCLEAR)
  await press('다시 시도')
  await settled()
  expect(text()).toContain(UNCLEAR)

  await press('반려', row(12))
  await vi.waitFor(() => expect(reason().value).toBe(' 수강 연령이 아닙니다. '))
  await press('반려 처리', dialog())
  await answer('반려')
  expect(signUpOf(9, 12)).toMatchObject({ status: 'cancelled', cancel_reason: '수강 연령이 아닙니다.' })
  expect(row(12).textContent).toContain('취소 완료')
})

test('asks before a written reason is lost, also one kept from before a lost connection', async () => {
  await open('owner', 9)
  await press('반려', row(12))
  await vi.waitFor(() => expect(dialog().querySelector('textarea')).toBeTruthy())
  await fill(dialog().querySelector('textarea')!, '수강 연령이 아닙니다.')
  server.world.faults.push(
    { route: ACTION, status: 500 },
    { route: 'GET /lesson/{id}/applications/', status: 500 },
  )
  await press('반려 처리', dialog())
  await answer('반려')
  await press('다시 시도')
  await settled()
  await press('반려', row(12))
  await answer('취소')
  await answer('계속 작성')
  expect(document.querySelector('textarea')!.value).toBe('수강 연령이 아닙니다.')
  await answer('취소')
  await answer('나가기')
  await vi.waitFor(() => expect(document.querySelector('textarea')).toBeNull())
})

test('closes the dialog of a cancellation that succeeded without a response, and updates the list', async () => {
  await open('owner', 9)
  expect(button('수납 확인', row(24)).getAttribute('href')).toMatch(/\/payment\/details?\//)
  await press('취소 처리', row(24))
  await vi.waitFor(() => expect(dialog().querySelector('textarea')).toBeTruthy())
  await fill(dialog().querySelector('textarea')!, '환불 완료')
  await press('취소 처리', dialog())
  await says('님의 수납 확인 내용을 기록하고 신청 취소를 완료할까요?')
  server.world.faults.push({ route: ACTION, lost: true })
  await answer('취소 완료')
  await vi.waitFor(() => expect(document.querySelector('textarea')).toBeNull())
  expect(text()).toContain(UNCLEAR)
  expect(row(24).textContent).toContain('취소 완료')
  expect(week(24)).not.toContain(9)
})

test('opens a member from a notice, and lets staff open and close sign-up', async () => {
  const router = await open('owner', 9, '?member_id=5')
  await says('수강이 확정되었습니다.')
  await answer('취소')
  await press('신청 안내')
  await answer('신청 접수 재개')
  await says('신청 대상에게 수업을 공개합니다.')
  await answer('신청 접수 시작')
  expect(server.world.rows(lessons, 'A1').get(9).state).toBe('published')
  expect(button('신청 접수 마감', dialog())).toBeTruthy()

  dialog().dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await settled()
  await router.push('/center/A1/lesson/9/applications?member_id=30')
  await answer('신청하기')
  await answer('신청하기')
  expect(signUpOf(9, 30)).toMatchObject({ status: 'confirmed', source: 'staff' })
})

test('says that the period of sign-up is over before staff open it again', async () => {
  server.world.rows(lessons, 'A1').get(9).closes_at = '2021-03-05T09:00:00Z'
  await open('owner', 9)
  await press('신청 안내')
  await answer('신청 접수 재개')
  await says('신청 마감일이 지났습니다.')
})

test('lets somebody who only teaches view sign-ups, but not change them', async () => {
  await open('teacher', 9)
  expect(row(12).textContent).toContain('승인 대기')
  expect(['수강 신청', '승인', '신청 취소', '수납 확인'].flatMap((name) => buttons(name))).toEqual([])
  await press('신청 안내')
  await says('신청 취소 기한')
  expect(buttons('신청 접수 재개')).toEqual([])
})
