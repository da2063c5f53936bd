import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { useUserStore } from '@/core/session/userStore'
import { staffAccess } from '../../../local-server/tables/centers'
import { lessons } from '../../../local-server/tables/lessons'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, press, says } from '../../../tests/page'
import LessonList from './LessonList.vue'

beforeAll(fetchPanels)

const server = useLocalServer()
const asked = vi.fn()
beforeEach(() => {
  const fetch = server.fetch
  asked.mockClear()
  vi.spyOn(server, 'fetch').mockImplementation((...request) => {
    asked(new URL((request[0] as Request).url).pathname)
    return fetch(...request)
  })
})

async function open(username = 'owner') {
  await server.signIn(username)
  const { router } = await mountApp(LessonList, {}, '/center/A1/lesson')
  await says('총')
  await settled()
  return router
}
const card = (title: string) => {
  const found = document.querySelector<HTMLElement>(`article[aria-label="${title}"]`)
  if (!found) throw new Error(`There is no lesson ${title}`)
  return found
}
const titles = () => [...document.querySelectorAll('article')].map((one) => one.getAttribute('aria-label'))
const stateOf = (id: number) => server.world.rows(lessons, 'A1').get(id).state
/** Chooses an entry of a lesson's menu. The action runs after the menu has closed. */
async function choose(title: string, menu: string, entry: string) {
  await press(menu, card(title))
  await press(entry)
  await settled()
}

test.each([
  [
    'owner',
    ['출결', '회원', '수업 기능 설정', '더보기'],
    ['출석 처리', '하원 처리', '번호입력 출결', '출결 내역'],
  ],
  ['teacher', ['출결', '회원'], ['출석 처리', '하원 처리', '번호입력 출결', '출결 내역']],
])('shows %s the tasks that the rights allow', async (username, offered, tasks) => {
  await open(username)
  const names = ['출결', '회원', '수업 기능 설정', '더보기']
  expect(names.filter((name) => buttons(name, card('초등부')).length)).toEqual(offered)
  await press('출결', card('초등부'))
  expect([...document.querySelectorAll('[role=menuitem]')].map((one) => one.textContent.trim())).toEqual(
    tasks,
  )
})

test('does not let people take attendance who may only view it', async () => {
  const { permissions } = server.world
    .rows(staffAccess, 'A1')
    .get(3)
    .resources.find(({ key }) => key === 'attendance')!
  permissions.manage = false
  await open('teacher')
  await press('출결', card('초등부'))
  expect(document.querySelectorAll('[role=menuitem]')).toHaveLength(1)
})

test('shows members what they can apply for, without further requests', async () => {
  await open('member')
  expect(titles()).not.toContain('방학 집중 과정')
  expect(buttons('신청하기', card('저녁 성인반'))).toHaveLength(1)
  expect(buttons(/출결|더보기|수업 등록|수업 기능 설정/)).toEqual([])
  const paths = asked.mock.calls.flat()
  expect(paths).toContain('/api/lesson/')
  expect(paths.filter((path) => /tag|tools/.test(path))).toEqual([])
})

test('finds lessons by tag, weekday and teacher together, and updates the total', async () => {
  await open()
  await press('필터')
  for (const choice of ['특강', '화', '김사범']) {
    const box = [...document.querySelectorAll('label')].find((one) => one.textContent.trim() === choice)!
    box.click()
    await settled()
  }
  expect(titles()).toEqual(['주니어 선수반'])
  await says('총 1개')
  expect(buttons(/강사: 김사범/).length).toBeGreaterThan(0)
})

test('cancels a lesson once, after the question about it', async () => {
  await open()
  await choose('저녁 성인반', '더보기', '수업 취소')
  await says('저녁 성인반 수업 전체를 취소할까요?')
  const confirm = button('수업 취소')
  confirm.click()
  confirm.click()
  await says('수업 취소 처리했습니다.')
  expect(stateOf(7)).toBe('cancelled')
  expect(asked.mock.calls.flat().filter((path) => path.endsWith('/state/'))).toHaveLength(1)
  await settled()
  expect(card('저녁 성인반').textContent).toContain('수업 취소')
})

test.each([
  ['goes on with the question', () => {}, '수업 종료 처리했습니다.', 'completed'],
  [
    'says that a colleague was quicker',
    () => (server.world.rows(lessons, 'A1').get(7).state = 'cancelled'),
    '그사이 수업이 변경되었습니다. 목록에서 현재 상태를 확인해 주세요.',
    'cancelled',
  ],
])('a list that was loaded again meanwhile %s', async (_case, meanwhile, text, state) => {
  await open()
  const deletion = server.hold('DELETE /lesson/{id}/delete/')
  await choose('유아부', '더보기', '삭제')
  await press('삭제')
  await deletion.asked
  await press('더보기', card('저녁 성인반'))
  await press('수업 종료')
  await says('수업 전체를 종료할까요?')
  meanwhile()
  deletion.release()
  await settled()
  await press('수업 종료')
  await says(text)
  expect(stateOf(7)).toBe(state)
})

test.each([
  [
    'a refusal',
    { status: 400, body: { state: ['이미 종료된 수업입니다.'] } },
    '이미 종료된 수업입니다.',
    '접수 중',
  ],
  ['a lost answer', { lost: true }, '수업 상태가 바뀌었는지 확인하지 못했습니다.', '수업 종료'],
])('reports %s to a change of state, and loads the list again', async (_case, fault, text, label) => {
  await open()
  server.world.faults = [{ route: 'POST /lesson/{id}/applications/state/', ...fault }]
  await choose('저녁 성인반', '더보기', '수업 종료')
  await press('수업 종료')
  await says(text)
  await settled()
  expect(card('저녁 성인반').textContent).toContain(label)
})

test('shows the list as the server has it after a deletion without a response', async () => {
  await open()
  server.world.faults = [{ route: 'DELETE /lesson/{id}/delete/', lost: true }]
  await choose('유아부', '더보기', '삭제')
  await press('삭제')
  await says('수업을 삭제하지 못했습니다. 수업 목록에서 현재 상태를 확인해 주세요.')
  await settled()
  expect(titles()).not.toContain('유아부')
})

test('shows when a lesson ended, from the day after its last one', async () => {
  const { rows } = server.world.rows(lessons, 'A1')
  Object.assign(rows[0]!, { end_day: '2026-03-03' })
  Object.assign(rows[1]!, { end_day: server.world.today })
  await open()
  expect(
    [card('유아부'), card('초등부')].map(({ textContent }) => textContent.match(/[\d.]+ 종료/)?.[0]),
  ).toEqual(['2026.03.03 종료', undefined])
})

test('closes the question about a deletion with its list, and deletes nothing', async () => {
  await open()
  await choose('유아부', '더보기', '삭제')
  const question = () => document.querySelector('[role=dialog]')
  expect(question()?.textContent).toContain('정말 삭제할까요?')
  expect(question()?.textContent).toContain('‘수정’에서 수업 종료일을 적으면 기록이 남습니다.')
  useUserStore().setCenterAndRole('A1', 'member')
  await vi.waitFor(() => expect(question()).toBeNull())
  await settled()
  expect(server.world.rows(lessons, 'A1').get(1).title).toBe('유아부')
})

test('starts again for another role, and drops the responses for the previous one', async () => {
  await server.signIn('owner')
  const answer = server.hold('GET /lesson/')
  await mountApp(LessonList, {}, '/center/A1/lesson')
  await answer.asked
  useUserStore().setCenterAndRole('A1', 'member')
  await settled()
  expect(buttons('수업 등록')).toEqual([])
  answer.release()
  await settled()
  expect(buttons('출결')).toEqual([])
  expect(titles().length).toBeGreaterThan(0)
})

test('shows a guardian who comes back to the list what has opened meanwhile', async () => {
  await open('member')
  const row = server.world.rows(lessons, 'A1').get(8)
  expect(card(row.title).textContent).toContain('접수 예정')
  row.opens_at = null
  window.dispatchEvent(new Event('focus'))
  await settled()
  expect(card(row.title).textContent).toContain('접수 중')
})
