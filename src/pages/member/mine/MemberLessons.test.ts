import { defineComponent, h, ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { expect, it, vi } from 'vitest'
import { assignments, submissions } from '../../../../local-server/tables/assignments'
import { settingsOf } from '../../../../local-server/tables/centerSettings'
import { lessons } from '../../../../local-server/tables/lessons'
import { members } from '../../../../local-server/tables/members'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, fill, press, says } from '../../../../tests/page'
import { useListScrollRestoration } from '@/composables/useListViewState'
import MemberAttendance from './MemberAttendance.vue'
import MemberDashboard from './MemberDashboard.vue'
import MemberLessons from './MemberLessons.vue'

const server = useLocalServer()
const LESSONS = 'GET /lesson/enrolled/with-assignments/{id}/'
const MISSING = '겨루기 규칙 읽고 느낀 점 쓰기 제출'
const text = () => document.body.textContent!.replace(/\s+/g, ' ')
const picker = () => document.querySelector<HTMLInputElement>('[role=combobox]')!
const dialog = () => document.querySelector('[role=dialog]')
const handedIn = (member: number) =>
  server.world.rows(submissions, 'A1').rows.filter((row) => row.assignment === 3 && row.member === member)

/** Opens the page of a family in which only the elder child has homework. */
async function open() {
  const { rows } = server.world.rows(assignments, 'A1')
  rows.splice(0, Infinity, ...rows.filter(({ id }) => id === 3))
  await server.signIn('member')
  await mountApp(MemberLessons, {}, '/center/A1/mine/lessons')
}
async function openElder() {
  await open()
  await says('유아부')
  picker().focus()
  await press('정도윤')
  await says('초등부')
}
async function write(words: string) {
  await press(MISSING)
  await vi.waitFor(() => expect(document.querySelector('textarea')).toBeTruthy())
  await fill(document.querySelector('textarea')!, words)
}

it('begins with the child shown on the first screen', async () => {
  await server.signIn('member')
  await mountApp(MemberLessons, {}, '/center/A1/mine/lessons?member=15')
  await says('초등부')
  expect(picker().value).toContain('정도윤')
})

it('shows the child chosen on the first screen, also if another one was chosen here before', async () => {
  const Frame = defineComponent(() => {
    const route = useRoute()
    useListScrollRestoration(useRouter(), route, ref(), () => '')
    return () => h(route.name === 'MemberDashboard' ? MemberDashboard : MemberLessons)
  })
  await server.signIn('member')
  const { router } = await mountApp(Frame, {}, '/center/A1/mine')
  const chooseElder = async () => {
    await vi.waitFor(() => expect(document.querySelector('h2')?.textContent).toBe('정하린'))
    await settled()
    const select = document.querySelector('[aria-label="회원 선택"]')!
    select.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    await vi.waitFor(() => button('정도윤'))
    button('정도윤').dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    await vi.waitFor(() => expect(document.querySelector('h2')!.textContent).toBe('정도윤'))
    await settled()
    await press('제출할 과제')
    await says('초등부')
    expect(picker().value).toBe('정도윤')
  }
  await chooseElder()
  picker().focus()
  await press('정하린')
  await says('유아부')
  await router.push('/center/A1/mine')
  await chooseElder()

  picker().focus()
  await press('정하린')
  await says('유아부')
  await router.push('/center/A1/mine?member=15')
  await vi.waitFor(() => expect(document.querySelector('h2')?.textContent).toBe('정도윤'))
  await settled()
  await press('제출할 과제')
  await says('초등부')
  expect(picker().value).toBe('정도윤')
})

it.each([
  ['homework', MemberLessons],
  ['attendance', MemberAttendance],
])('%s keeps the requested child when the members had to load again', async (_name, page) => {
  await server.signIn('member')
  server.world.faults = [{ route: 'GET /member/my/', status: 500 }]
  await mountApp(page, {}, '/center/A1/mine/lessons?member=15')
  await press('다시 시도')
  await says('초등부')
  expect(picker().value).toBe('정도윤')
})

it.each([
  ['homework', MemberLessons, LESSONS],
  ['attendance', MemberAttendance, 'GET /lesson/attendance/member/{id}/'],
])('%s loads again in the background when somebody comes back', async (_name, page, route) => {
  await server.signIn('member')
  await mountApp(page, {}, '/center/A1/mine/lessons')
  await says('유아부')
  await settled()
  const comeBack = () => window.dispatchEvent(new Event('focus'))
  server.world.rows(lessons, 'A1').get(1).title = '새싹부'
  server.world.faults = [{ route, status: 500 }]
  comeBack()
  await settled()
  expect([server.world.faults, text()]).toEqual([[], expect.stringContaining('유아부')])

  const late = server.hold(route)
  comeBack()
  await late.asked
  expect(text()).toContain('유아부')
  late.release()
  await says('새싹부')
})

it.each([
  ['the first screen', MemberDashboard],
  ['homework', MemberLessons],
  ['attendance', MemberAttendance],
])('%s follows when the centre links the right child in place of a wrong one', async (_name, page) => {
  const { rows } = server.world.rows(members, 'A1')
  const [wrong, right] = [12, 20].map((id) => rows.find((row) => row.id === id)!)
  right!.name = '정새솔'
  await server.signIn('member')
  await mountApp(page, {}, '/center/A1/mine')
  const shown = () => document.querySelector('h2')?.textContent + (picker().value || picker().textContent!)
  await vi.waitFor(() => expect(shown()).toContain('정하린'))
  await settled()

  right!.linked_users = wrong!.linked_users
  wrong!.linked_users = []
  window.dispatchEvent(new Event('focus'))
  await vi.waitFor(() => expect(shown()).toContain('정도윤'))
  await settled()
  expect(text()).not.toContain('정하린')
  picker().focus()
  picker().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  await vi.waitFor(() => button('정새솔'))
})

it('submits an assignment for the chosen child, and reports it once the list shows it', async () => {
  await openElder()
  expect(text()).toContain('미제출 1')
  await write('규칙을 읽었습니다.')
  expect(dialog()!.textContent).toContain('제출 대상: 정도윤')
  const check = server.hold(LESSONS)
  await press('제출', dialog()!)
  await check.asked
  const list = server.hold(LESSONS)
  check.release()
  await list.asked
  expect(text()).not.toContain('제출이 반영되었습니다.')
  expect(button(MISSING).getAttribute('aria-disabled')).toBe('true')
  await press(MISSING)
  await settled()
  expect(dialog()).toBeNull()

  list.release()
  await says('제출이 반영되었습니다.')
  expect(text()).not.toContain('미제출')
  expect([handedIn(12), handedIn(15)]).toMatchObject([[], [{ comment: '규칙을 읽었습니다.' }]])
})

it('loads the list again after an attempt without a response: it may have arrived', async () => {
  await openElder()
  await write('규칙을 읽었습니다.')
  server.world.faults = [{ route: 'POST /lesson/{lesson}/assignment/{assignment}/submit/', lost: true }]
  await press('제출', dialog()!)
  await says('이미 제출되었을 수 있으니 목록에서 확인해 주세요.')
  await press('취소', dialog()!)
  await press('나가기')
  await vi.waitFor(() => expect(text()).not.toContain('미제출'))
  expect(text()).not.toContain('제출이 반영되었습니다.')
})

it('says when files cannot be uploaded, and what is missing', async () => {
  settingsOf(server.world, 'A1').is_drive_linked = false
  server.world.faults = [{ route: LESSONS, status: 500 }]
  await open()
  await says('과제를 불러오지 못했습니다.')
  expect(text()).not.toContain('Drive')
  await press('다시 시도')
  await says('파일 첨부는 기관의 Drive 연결이 필요합니다. 글만 제출할 수도 있습니다.')
  expect(button(/^유아부 과제 펼치기/).getAttribute('aria-expanded')).toBe('true')
  expect(button(/^개인 레슨 과제 펼치기/).getAttribute('aria-expanded')).toBe('false')
})

it('shows nothing for an account without members', async () => {
  for (const id of [12, 15]) server.world.rows(members, 'A1').get(id).linked_users = []
  await open()
  await settled()
  expect(text()).toContain('연결된 회원 없음')
})
