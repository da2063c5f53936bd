import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { listMemberConsultations, createConsultation } from '@/api/consultations'
import { listMembers, readMember, type MemberLessonSchedule } from '@/api/members'
import { getProspect, listProspects } from '@/api/prospects'
import { apiClient } from '@/core/apiClient'
import { saveMemberDraft } from '@/utils/memberDraft'
import { staffAccess } from '../../../local-server/tables/centers'
import { lessons, type LessonRow } from '../../../local-server/tables/lessons'
import { members } from '../../../local-server/tables/members'
import { formRequests } from '../../../local-server/tables/documentForms'
import { prospects } from '../../../local-server/tables/prospects'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, choose, field, fill, press, says } from '../../../tests/page'
import MemberForm from './MemberForm.vue'

const server = useLocalServer()

async function open(address: string) {
  const { router } = await mountApp(MemberForm, {}, `/center/A1/member/${address}`)
  await vi.waitFor(() => expect(button('저장').disabled).toBe(false))
  return router
}
function limitTeacher(membersScope: 'all' | 'assigned', lessonsScope: 'all' | 'assigned') {
  const { resources } = server.world.rows(staffAccess, 'A1').get(3)
  resources.find(({ key }) => key === 'members')!.scope = membersScope
  resources.find(({ key }) => key === 'lessons')!.scope = lessonsScope
}
const changeInList = (change: object) => apiClient.patch('/member/5/', { ...change, expected_values: {} })
const registered = async (name: string) => (await listMembers('A1', { search: name })).results

test('registers a member once, however often the button is pressed', async () => {
  await server.signIn()
  const router = await open('create')
  await fill('이름', '윤새별')
  button('저장').click()
  button('저장').click()
  await says('회원 등록 완료')
  const [member, ...others] = await registered('윤새별')
  expect([member!.status, others]).toEqual(['이용중', []])
  button('납부 등록').click()
  await vi.waitFor(() =>
    expect(router.currentRoute.value.fullPath).toBe(`/center/A1/payment/create?member_id=${member!.id}`),
  )
})

test.each([
  ['전화번호', 'all'],
  ['생년월일', 'all'],
  ['전화번호', 'assigned'],
] as const)(
  'asks about each existing person with the same name and %s, if the employee sees %s members',
  async (same, membersScope) => {
    await server.signIn('teacher')
    limitTeacher(membersScope, 'all')
    const known = server.world
      .rows(members, 'A1')
      .rows.find(({ status, tel }) => status === '이용종료' && tel)!
    await open('create')
    await fill('이름', known.name)
    if (same === '전화번호') await fill('전화번호', known.tel!)
    else
      for (const [at, part] of known.birth!.split('-').entries())
        await choose(document.querySelectorAll('select')[at]!, `${Number(part)}${'년월일'[at]}`)
    // After "취소", the next save must ask again.
    for (const answer of ['취소', '새로 등록']) {
      await vi.waitFor(() => expect(button('저장').disabled).toBe(false))
      button('저장').click()
      await says(`${known.name} · ${known.member_id} · 이용종료`)
      expect(await registered(known.name)).toHaveLength(1)
      button(answer).click()
    }
    await says('회원 등록 완료')
  },
)

test('says after a registration that nobody could look for an earlier one', async () => {
  await server.signIn()
  await open('create')
  await fill('이름', '윤새별')
  await fill('전화번호', '01000000000')
  server.world.faults.push({ route: 'GET /member/', status: 500, times: 1 })
  await press('저장')
  await says('회원 등록 완료')
  await says('이미 있는 회원인지는 확인하지 못했습니다.')
})

test('gives nobody a number that attendance cards do not support', async () => {
  await server.signIn()
  await open('create')
  await fill('이름', '윤새별')
  await fill('회원번호', '78')
  button('저장').click()
  await says('회원번호는 숫자 4~5자리로 입력해 주세요.')
  expect(await registered('윤새별')).toEqual([])
})

const UNCERTAIN = '저장 결과를 확인하지 못했습니다. 회원 목록에서 등록 여부를 확인해 주세요.'
const LOST = { route: 'POST /member/', lost: true }
const FAILED = { route: 'POST /member/', status: 500 }
async function saveUnanswered(fault: typeof LOST | typeof FAILED) {
  server.world.faults = [{ ...fault }]
  button('저장').click()
  await says(UNCERTAIN)
}

test('does not repeat a registration that succeeded without a response, and opens the member', async () => {
  await server.signIn()
  const router = await open('create')
  await fill('이름', '윤새별')
  await saveUnanswered(LOST)
  button('저장').click()
  await says('앞서 저장한 내용이 등록되어 있어 다시 등록하지 않았습니다.')
  expect(buttons('지금 입력한 내용을 새로 등록')).toEqual([])
  const [member, ...others] = await registered('윤새별')
  expect(others).toEqual([])
  button('등록된 내용 보기').click()
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe(`/center/A1/member/${member!.id}`))
})

test('sends a registration again that failed without a response', async () => {
  await server.signIn()
  await open('create')
  await fill('이름', '윤새별')
  await saveUnanswered(FAILED)
  button('저장').click()
  await says('회원 등록 완료')
  expect(await registered('윤새별')).toHaveLength(1)
})

test.each([
  [
    'has tags and lessons',
    { tags: [1, 2], lesson_schedules: [{ lesson_id: 1, attendance_days: ['월'] }] },
    false,
  ],
  ['is the same, but was known before', {}, true],
])('does not change another person of the same name who %s', async (_case, more, isShownBefore) => {
  await server.signIn()
  const start_day = server.world.today
  const values = { name: '윤새별', status: '이용중', start_day, tags: [], lesson_schedules: [], ...more }
  const { data: namesake } = await apiClient.post('/member/', values)
  if (isShownBefore) await registered('윤새별')
  const before = await readMember('A1', namesake.id)
  await open('create')
  await fill('이름', '윤새별')
  await saveUnanswered(FAILED)
  button('저장').click()
  await says('회원 등록 완료')
  expect(await registered('윤새별')).toHaveLength(2)
  expect(await readMember('A1', namesake.id)).toEqual(before)
})

test('changes nobody by text typed after a registration without a response, and can register it separately', async () => {
  await server.signIn()
  await open('create')
  await fill('이름', '윤새별')
  await saveUnanswered(LOST)
  await fill('이름', '윤새별이')
  button('저장').click()
  await says('그 뒤에 바꾼 내용은 저장되지 않았습니다.')
  expect((await registered('윤새별')).map(({ name }) => name)).toEqual(['윤새별'])
  button('지금 입력한 내용을 새로 등록').click()
  await says('회원 등록 완료')
  expect((await registered('윤새별')).map(({ name }) => name).sort()).toEqual(['윤새별', '윤새별이'])
})

test('asks whether to repeat a registration that cannot be looked up', async () => {
  await server.signIn('teacher')
  await open('create')
  server.world.faults = [{ route: 'POST /member/', status: 500 }]
  await fill('이름', '윤새별')
  button('저장').click()
  await says('저장 결과를 확인하지 못했습니다.')
  button('저장').click()
  await says('다시 등록할까요?')
  expect(await registered('윤새별')).toEqual([])
  button('다시 등록').click()
  await says('회원 등록 완료')
  expect(await registered('윤새별')).toHaveLength(1)
})

test('does not register anybody on Enter after a name', async () => {
  await server.signIn()
  await open('create')
  const enter = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true })
  field('이름').dispatchEvent(enter)
  expect(enter.defaultPrevented).toBe(true)
})

test('a refused field is marked, gets the focus and keeps the input', async () => {
  await server.signIn()
  await open('create')
  button('저장').click()
  await says('이름을 입력해 주세요.')
  await vi.waitFor(() => expect(document.activeElement).toBe(field('이름')))

  await fill('이름', '윤새별')
  await fill('회원번호', '10가01')
  button('저장').click()
  await says('회원번호: 이미 사용 중인 회원번호입니다.')
  await vi.waitFor(() => expect(document.activeElement).toBe(field('회원번호')))
  expect([field('이름').value, field('회원번호').value]).toEqual(['윤새별', '1001'])
})

test('an edit empties fields, keeps the rest and returns to the list', async () => {
  await server.signIn()
  const before = await readMember('A1', 5)
  const router = await open('5/edit')
  await fill('이메일', '')
  button('저장').click()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('MemberList'))
  const { email, ...after } = await readMember('A1', 5)
  expect(email).toBe('')
  expect(after).toMatchObject({
    name: before.name,
    tags: before.tags,
    lesson_schedules: before.lesson_schedules,
    photo_url: before.photo_url,
  })
})

test('an edit keeps what somebody else has changed in the same record meanwhile', async () => {
  await server.signIn()
  const router = await open('5/edit')
  await changeInList({ email: 'new@example.com', school: '새솔중' })
  await fill('학교/직장', '가온중')
  button('저장').click()
  await says('그사이 다른 곳에서 변경된 항목이 있습니다: 학교/직장.')
  server.world.faults = [{ route: 'POST /member/{id}/update-with-photo/', status: 500 }]
  button('저장').click()
  await says('저장 결과를 확인하지 못했습니다. 목록에서 반영 여부를 확인해 주세요.')
  await changeInList({ address: '한빛로 3' })
  button('저장').click()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('MemberList'))
  expect(await readMember('A1', 5)).toMatchObject({
    email: 'new@example.com',
    school: '가온중',
    address: '한빛로 3',
  })
})

test('names the lessons without a weekday when the server refuses them', async () => {
  await server.signIn()
  const free = { lesson_id: 12, lesson_title: '자유 연습', lesson_days: [], lesson_times: [] }
  const lesson_schedules = [{ ...free, attendance_days: [], time_slot_map: {} }]
  server.world.rows(members, 'A1').change(5, { lesson_schedules })
  await open('5/edit')
  const body = { lesson_schedules: ['수강 요일을 선택해 주세요.'] }
  server.world.faults = [{ route: 'POST /member/{id}/update-with-photo/', status: 400, body }]
  button('저장').click()
  await says('수강 수업(요일 없음: 자유 연습): 수강 요일을 선택해 주세요.')
})

test('keeps both lessons that two people have added at the same time', async () => {
  await server.signIn()
  const record = server.world.rows(members, 'A1').get(5)
  record.lesson_schedules.length = 1
  const router = await open('5/edit')
  const added = server.world
    .rows(lessons, 'A1')
    .rows.filter(
      ({ id, state }) =>
        state === 'published' && !record.lesson_schedules.some((entry) => entry.lesson_id === id),
    )
  const [mine, other] = added as [LessonRow, LessonRow]
  button('수업 설정').click()
  await vi.waitFor(() => buttons(new RegExp(`^${mine.title}`))[0]!.click())
  await flushPromises()
  button('적용').click()
  await flushPromises()
  record.lesson_schedules.push({
    ...record.lesson_schedules[0]!,
    lesson_id: other.id,
    lesson_title: other.title,
  })
  button('저장').click()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('MemberList'))
  const { lesson_schedules } = server.world.rows(members, 'A1').get(5)
  expect(lesson_schedules.map(({ lesson_id }) => lesson_id)).toEqual(
    expect.arrayContaining([mine.id, other.id]),
  )
})

test('adds a lesson without changing reservations, or days on which another lesson is not held at present', async () => {
  await server.signIn()
  const record = server.world.rows(members, 'A1').get(5)
  const [usual] = record.lesson_schedules
  const moved = { ...usual!, lesson_id: 2, lesson_days: ['화', '목'], lesson_times: ['10:00'] }
  const reservable = { ...usual!, lesson_id: 13, lesson_days: ['일'], lesson_times: ['09:00'] }
  const stored: MemberLessonSchedule[] = [
    { ...moved, attendance_days: ['월', '수'], time_slot_map: { 월: '17:00', 수: '18:00' } },
    { ...reservable, attendance_days: [], time_slot_map: {} },
  ]
  record.lesson_schedules = structuredClone(stored)
  Object.assign(server.world.rows(lessons, 'A1').get(2), {
    lesson_days: '화,목',
    lesson_times: ['10:00'],
    end_day: '2026-02-28',
  })
  const router = await open('5/edit')
  await press('수업 설정')
  await says('지금은 수업이 없는 월·수요일도 그대로 남겨 둡니다.')
  await says('2026.02.28에 끝난 수업입니다.')
  // This lesson has no weekdays.
  await press(/^성인 특강/)
  await press('적용')
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('MemberList'))
  const [weekly, reserved, added] = server.world.rows(members, 'A1').get(5).lesson_schedules
  expect([weekly, reserved]).toEqual(stored)
  expect(added).toMatchObject({ lesson_id: 5, attendance_days: [] })
})

test('says in which of the removed lessons the member still holds a place', async () => {
  await server.signIn()
  const { name } = server.world.rows(members, 'A1').get(22)
  await open('22/edit')
  await press('수업 설정')
  for (const title of ['주니어 선수반', '개인 레슨']) await press(`${title} 제외`)
  await press('적용')
  await press('저장')
  await says(`${name}의 주니어 선수반 신청은 아직 수강 확정입니다. 신청 관리에서 취소해야 자리가 비워집니다.`)
  expect(document.body.textContent).not.toContain('개인 레슨')
})

test('a day that is deselected by mistake keeps its time', async () => {
  await server.signIn()
  const record = server.world.rows(members, 'A1').get(15)
  const before = structuredClone(record.lesson_schedules)
  expect(before[0]).toMatchObject({ lesson_times: ['17:00', '18:00'], time_slot_map: { 월: '18:00' } })
  const router = await open('15/edit')
  await press('수업 설정')
  await press('초등부 월요일 수강')
  await says('수 18:00 · 금 18:00')
  await press('초등부 월요일 수강')
  await says('월 18:00 · 수 18:00 · 금 18:00')
  await press('초등부 월요일 수강')
  await press('적용')
  await press('수업 설정')
  await press('초등부 월요일 수강')
  await press('적용')
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('MemberList'))
  expect(record.lesson_schedules).toEqual(before)
})

test('an employee who may not see all lessons of a member is asked before a save replaces them', async () => {
  await server.signIn('teacher')
  const record = server.world.rows(members, 'A1').get(5)
  const before = structuredClone(record.lesson_schedules)
  const told = { ...(await readMember('A1', 5)), lesson_schedules: before.slice(0, 1) }
  server.world.faults = [{ route: 'GET /member/{id}/', status: 200, body: told, times: Infinity }]
  await open('5/edit')
  await press('수업 설정')
  await press(new RegExp(`^${before[0]!.lesson_title} ${before[0]!.attendance_days[0]}요일`))
  await press('적용')
  await press('저장')
  await says('다른 수업도 듣는지 확인해 주세요')
  await press('취소', document.querySelector('[role=alertdialog]') ?? document)
  await settled()
  expect(record.lesson_schedules).toEqual(before)
})

test.each([
  ['once, also if the first attempt fails', 'assigned', 'assigned'],
  ['once if she sees all members, but only her lessons', 'all', 'assigned'],
  ['never if she sees all lessons', 'assigned', 'all'],
] as const)(
  'an employee who changes the weekdays of a member is asked %s',
  async (_times, membersScope, lessonsScope) => {
    await server.signIn('teacher')
    limitTeacher(membersScope, lessonsScope)
    const record = server.world.rows(members, 'A1').get(5)
    const [{ lesson_title, attendance_days }] = record.lesson_schedules
    const router = await open('5/edit')
    await press('수업 설정')
    await press(new RegExp(`^${lesson_title} ${attendance_days[0]}요일`))
    await press('적용')
    server.world.faults = [{ route: 'POST /member/{id}/update-with-photo/', status: 503 }]
    await press('저장')
    if (lessonsScope === 'assigned') await press('확인하고 저장')
    await settled()
    expect(router.currentRoute.value.name).toBe('MemberEdit')
    await press('저장')
    await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('MemberList'))
    expect(record.lesson_schedules[0].attendance_days).not.toContain(attendance_days[0])
  },
)

test('an employee who sees only her lessons changes a tag without removing hidden lessons and tags', async () => {
  await server.signIn('teacher')
  const record = server.world.rows(members, 'A1').get(5)
  record.tags = [1, 2]
  const lessonsBefore = structuredClone(record.lesson_schedules)
  const told = { ...(await readMember('A1', 5)), tags: [1], lesson_schedules: lessonsBefore.slice(0, 1) }
  server.world.faults = [{ route: 'GET /member/{id}/', status: 200, body: told, times: Infinity }]
  const router = await open('5/edit')
  field('태그').click()
  for (const tag of ['형제 할인', '초급']) await press(tag)
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('MemberList'))
  expect(record).toMatchObject({ tags: [2, 3], lesson_schedules: lessonsBefore })
})

test('lets people who may see all members fill lists that a record lacks', async () => {
  await server.signIn()
  const record = server.world.rows(members, 'A1').get(5)
  record.lesson_schedules = []
  const tags = [...record.tags]
  const bare = { ...(await readMember('A1', 5)), tags: null, tags_detail: null, lesson_schedules: null }
  server.world.faults = [{ route: 'GET /member/{id}/', status: 200, body: bare, times: Infinity }]
  const router = await open('5/edit')
  expect(field('태그')).toBeTruthy()
  await press('수업 설정')
  await press(/^성인 특강/)
  await press('적용')
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('MemberList'))
  expect(record).toMatchObject({ tags, lesson_schedules: [{ lesson_id: 5 }] })
})

test('clears the last day and the reason of a member who returns, and ends a membership today by default', async () => {
  await server.signIn()
  const record = server.world.rows(members, 'A1').get(5)
  Object.assign(record, { status: '이용종료', end_day: '2026-03-31', end_reason: '이사' })
  const router = await open('5/edit')
  const choose = (status: string) =>
    document.querySelector<HTMLElement>(`[role=radio][value="${status}"]`)!.click()
  choose('이용중')
  await flushPromises()
  button('저장').click()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('MemberList'))
  const stored = () => server.world.rows(members, 'A1').get(5)
  expect([stored().status, stored().end_day || '', stored().end_reason || '']).toEqual(['이용중', '', ''])

  const next = await open('5/edit')
  choose('이용종료')
  await flushPromises()
  button('저장').click()
  await vi.waitFor(() => expect(next.currentRoute.value.name).toBe('MemberList'))
  expect(stored()).toMatchObject({ status: '이용종료', end_day: server.world.today })
})

test('fills the form with what the work assistant has understood, and asks before that is lost', async () => {
  const user = await server.signIn()
  const draft = saveMemberDraft('A1', user.userInfo!.id!, { name: '문하린', tel: '01055507788' })
  const router = await open(`create?ai_draft=${draft}`)
  await vi.waitFor(() => expect(field('이름').value).toBe('문하린'))
  expect(field('전화번호').value).toBe('010-5550-7788')
  void router.push('/center/A1/member')
  await says('저장하지 않고 나갈까요?')
  button('계속 작성').click()
  await flushPromises()
  expect(router.currentRoute.value.name).toBe('MemberCreate')
})

test.each([
  ['and the days on the bus', undefined, true],
  ['alone while these can’t be read', { route: 'GET /transport/plan/', status: 500 }, false],
])('says when a member is paused that booked hours stay, %s', async (_what, fault, hasPlaces) => {
  await server.signIn()
  server.world.faults = fault ? [fault] : []
  const router = await open('1/edit')
  expect(document.body.textContent).not.toContain('예약 관리')
  await press('일시중지')
  await says('예약한 시간은 예약 관리에서 취소할 때까지 남습니다.')
  if (hasPlaces) await says('차량 자리도 남습니다:')
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('MemberList'))
})

test.each([
  ['with a place', 1, true],
  ['without one', 2, false],
])('says whether the bus times stay when the lessons of a member %s change', async (_who, id, rides) => {
  await server.signIn()
  const asked = vi.spyOn(apiClient, 'request')
  const planReads = () => asked.mock.calls.filter(([{ url }]) => url?.includes('/transport/plan/')).length
  await open(`${id}/edit`)
  expect(planReads()).toBe(0)
  await press('수업 설정')
  await press(/^성인 특강/)
  await press('적용')
  await settled()
  expect(planReads()).toBe(1)
  expect(document.body.textContent.includes('차량 시간은 바뀌지 않습니다:')).toBe(rides)
  expect(document.body.textContent).not.toContain('예약 관리')
})

test('a prospect becomes a member, who keeps the consultations', async () => {
  await server.signIn()
  const { name } = await getProspect('A1', 3)
  const talk = await createConsultation('A1', {
    member: null,
    prospect: 3,
    status: 'done',
    scheduled_at: null,
    content: '<p>체험 수업</p>',
    tag_ids: [],
  })
  await open('create?prospect=3')
  await vi.waitFor(() => expect(field('이름').value).toBe(name))
  button('저장').click()
  await says('회원 등록 완료')
  const member = (await registered(name)).at(-1)!
  expect((await listMemberConsultations('A1', member.id)).map(({ id }) => id)).toContain(talk)
  expect((await listProspects('A1')).map(({ id }) => id)).not.toContain(3)
})

test('gives a new member what a colleague has corrected in the prospect while the form was open', async () => {
  await server.signIn()
  const { name } = server.world.rows(prospects, 'A1').get(3)
  await open('create?prospect=3')
  await fill('이메일', 'mother@example.com')
  server.world.rows(prospects, 'A1').change(3, { tel: '01099990000', memo: '땅콩 알레르기' })
  await press('저장')
  await says('회원 등록 완료')
  const [member] = await registered(name)
  expect(await readMember('A1', member!.id)).toMatchObject({
    tel: '010-9999-0000',
    email: 'mother@example.com',
    additional_info: expect.stringContaining('땅콩 알레르기'),
  })
})

test('keeps the notes about a prospect when the family fills in the form', async () => {
  await server.signIn()
  Object.assign(server.world.rows(prospects, 'A1').get(3), {
    memo: '천식 흡입기 지참',
    note: '땅콩 알레르기',
  })
  Object.assign(server.world.rows(formRequests, 'A1').get(7), { prospect_id: 3 })
  await open('create?form_request=7')
  await fill('추가 정보', '왼손잡이입니다.')
  button('저장').click()
  await says('회원 등록 완료')
  const member = server.world.rows(members, 'A1').rows.at(-1)!
  expect(member.additional_info).toBe('왼손잡이입니다.\n천식 흡입기 지참\n땅콩 알레르기')
})

test('does not convert a prospect that could not be loaded', async () => {
  await server.signIn()
  const { name } = await getProspect('A1', 3)
  server.world.faults = [{ route: 'GET /member/prospect/{id}/', status: 500 }]
  await mountApp(MemberForm, {}, '/center/A1/member/create?prospect=3')
  await says('예비 회원 정보를 불러오지 못했습니다.')
  await fill('이름', name)
  expect([button('저장').disabled, button('취소').disabled]).toEqual([true, false])
  button('다시 불러오기').click()
  await vi.waitFor(() => expect(button('저장').disabled).toBe(false))
})

test('loads a changed application form again before it creates a member', async () => {
  await server.signIn()
  await open('create?form_request=7&prospect=3')
  expect(field('이름').value).toBe('문하린')
  await fill('회원번호', '4321')
  server.world.faults = [{ route: 'POST /member/', status: 409, body: {} }]
  button('저장').click()
  await says('신청서 상태가 변경되었습니다. 원본을 다시 확인해 주세요.')
  expect(button('저장').disabled).toBe(true)
  button('다시 불러오기').click()
  await vi.waitFor(() => expect(button('저장').disabled).toBe(false))
  expect([field('이름').value, field('회원번호').value]).toEqual(['문하린', '4321'])
})
