import { expect, it, vi } from 'vitest'
import { exams, participants } from '../../../local-server/tables/exams'
import { uuidOf } from '../../../local-server/core/uuid'
import { signOut } from '@/core/session/session'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, field, press, says } from '../../../tests/page'
import { examBuilderApi } from './api'
import AttemptList from './AttemptList.vue'
import AttemptPage from './AttemptPage.vue'

const server = useLocalServer()
/** Id of 정하린's attempt at the newest exam. */
const OWN = 12
const rowOf = (id = OWN) => server.world.rows(participants, 'A1').get(id)

async function open(id = OWN) {
  const address = `/center/A1/exam-attempts/${uuidOf(id)}`
  return mountApp(AttemptPage, {}, address)
}

it('submits a Korean syllable that is still being typed', async () => {
  await server.signIn('member')
  await open()
  await press('정하린 이름으로 응시 시작')
  await press('5번 문제')
  const box = field('5번 답안')
  box.dispatchEvent(new CompositionEvent('compositionstart', { bubbles: true }))
  // Some keyboards report the text only when the syllable is complete.
  box.value = '끝'
  await press('제출하기')
  await press('제출')
  await says('제출을 완료했습니다.')
  expect(Object.values(rowOf().answers)).toEqual(['끝'])
})

it('lets no keyboard change what a member writes', async () => {
  await server.signIn('member')
  await open()
  await press('정하린 이름으로 응시 시작')
  await press('5번 문제')
  const attributes = ['autocapitalize', 'autocorrect', 'spellcheck']
  expect(attributes.map((name) => field('5번 답안').getAttribute(name))).toEqual(['off', 'off', 'false'])
})

it('asks before the page is left with unsent answers, and keeps them on the device', async () => {
  await server.signIn('member')
  const { router } = await open()
  await press('정하린 이름으로 응시 시작')
  await says('남은 시간')
  const answer = server.hold('POST /exam-builder/attempts/{id}/')
  document.querySelectorAll<HTMLElement>('[role=radio]')[1]!.click()
  await says('저장 중')
  void router.push('/center/A1/exam-attempts')
  await says('아직 전송하지 않은 답안은 이 기기에 보관되며')
  await press('계속 작성')
  expect(router.currentRoute.value.name).toBe('ExamAttempt')
  expect(Object.keys(localStorage).filter((key) => key.startsWith('exam-answer-v1:A1:5:'))).toHaveLength(1)
  await answer.release()
  await says('저장 완료')
  expect(Object.values(rowOf().answers)).toEqual(['c2'])
})

it('warns once when signing out from any page that unsent answers will be deleted', async () => {
  await server.signIn('member')
  const { router, wrapper } = await open()
  let address = ''
  // Close the exam's page on navigation, as the app does. Otherwise it would store the deleted answers again.
  router.afterEach(({ path }) => {
    address = path
    wrapper.unmount()
  })
  await press('정하린 이름으로 응시 시작')
  await says('남은 시간')
  const answer = server.hold('POST /exam-builder/attempts/{id}/')
  document.querySelectorAll<HTMLElement>('[role=radio]')[1]!.click()
  await says('저장 중')
  const drafts = () => Object.keys(localStorage).filter((key) => key.startsWith('exam-answer-v1:A1:5:'))
  for (const choice of ['취소', '로그아웃']) {
    const leaving = signOut(router)
    await says('아직 전송하지 않은 시험 답안이 이 기기에서 삭제됩니다.')
    expect(drafts()).toHaveLength(1)
    await press(choice)
    await leaving
  }
  expect([address, drafts()]).toEqual(['/login', []])
  answer.release()
})

it('sends the latest answer immediately when the phone is locked', async () => {
  await server.signIn('member')
  await open()
  await press('정하린 이름으로 응시 시작')
  await says('남은 시간')
  document.querySelectorAll<HTMLElement>('[role=radio]')[1]!.click()
  await settled()
  expect(rowOf().answers).toEqual({})
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }))
  await settled()
  expect(Object.values(rowOf().answers)).toEqual(['c2'])
})

it("still shows a question's picture when the user returns to it offline", async () => {
  await server.signIn('member')
  await open()
  await press('정하린 이름으로 응시 시작')
  const picture = () => document.querySelector('img')?.alt
  await press('2번 문제')
  await vi.waitFor(() => expect(picture()).toBe('과일과 물건'))
  await press('3번 문제')
  await vi.waitFor(() => expect(picture()).toBeUndefined())
  server.world.faults.push({ route: 'GET /exam-builder/assets/{id}/', status: 503 })
  await press('2번 문제')
  await settled()
  expect(picture()).toBe('과일과 물건')
})

it.each<[string, () => void, string]>([
  ['it was cancelled for the member', () => (rowOf().state = 'cancelled'), '취소로 처리된 시험입니다.'],
  [
    'another account has begun',
    () => Object.assign(rowOf(), { state: 'active', account: 9, actor_name: '정아빠' }),
    '정아빠 계정에서 시작한 시험입니다.',
  ],
  ['the member is excused', () => (rowOf().state = 'exempt'), '면제로 처리된 시험입니다.'],
  [
    'the exam has not opened yet',
    () => (server.world.rows(exams, 'A1').get(1).starts_at = '2999-01-01T00:00:00Z'),
    '아직 응시 시작 전입니다.',
  ],
  ['it is on paper', () => (server.world.rows(exams, 'A1').get(1).mode = 'paper'), '종이 시험입니다.'],
  [
    'it was on paper and is over',
    () => rowOf() && Object.assign(server.world.rows(exams, 'A1').get(1), { mode: 'paper', state: 'closed' }),
    '응시가 마감된 시험입니다.',
  ],
])('shows a message when %s', async (_when, arrange, text) => {
  await server.signIn('member')
  arrange()
  await open()
  await says(text)
  const start = document.body.textContent.includes('응시 시작 전') && button(/이름으로 응시 시작/)
  if (start) expect(start.disabled).toBe(true)
  expect(document.querySelector('textarea, [role=radio]')).toBeNull()
})

it('starts no exam that has been closed, and overwrites no answers from another device', async () => {
  await server.signIn('member')
  await open()
  const exam = () => server.world.rows(exams, 'A1').get(1)
  await vi.waitFor(() => button('정하린 이름으로 응시 시작'))
  exam().state = 'closed'
  await press('정하린 이름으로 응시 시작')
  await says('응시할 수 없는 시험입니다.')
  exam().state = 'open'
  await press('정하린 이름으로 응시 시작')
  await says('남은 시간')
  const answers = { [exam().paper.questions[0]!.id]: 'c3' }
  Object.assign(rowOf(), { answers, saves: rowOf().saves + 1 })
  document.querySelectorAll<HTMLElement>('[role=radio]')[1]!.click()
  await says('다른 화면에서 답안이나 응시 시간이 변경되었습니다.')
  expect(rowOf().answers).toEqual(answers)
})

it('lets a member with extra time start after the exam has ended for the others', async () => {
  await server.signIn('member')
  Object.assign(server.world.rows(exams, 'A1').get(1), {
    ends_at: '2020-01-01T00:00:00Z',
    limit_minutes: null,
  })
  rowOf().deadline = '2999-01-01T00:00:00.000Z'
  await open()
  await says('~ 2999')
  await press('정하린 이름으로 응시 시작')
  await says('남은 시간')
  expect(rowOf()).toMatchObject({ state: 'active', deadline: '2999-01-01T00:00:00.000Z' })
})

it('shows a submitted exam whose unpublished result is an empty object', async () => {
  await server.signIn('member')
  Object.assign(rowOf(), { state: 'submitted', published: { review: false, kept: {} } })
  await open()
  await says('선생님이 채점을 확인하고 결과를 공개하면 여기에서 볼 수 있습니다.')
})

it('lists the exams of all children, with a link to each', async () => {
  await server.signIn('member')
  const { router } = await mountApp(AttemptList, {}, '/center/A1/exam-attempts')
  await says('나의 시험 46개')
  await says('연결된 회원 모두의 시험을 함께 보여 줍니다.')
  const row = (title: string) =>
    [...document.querySelectorAll('tbody tr')].find(({ textContent }) => textContent.includes(title))!
      .textContent
  expect(row('12월 영어 단원 평가')).toContain('응시 전')
  expect(row('주말 시범단')).toContain('미응시')
  expect(row('취소된 시험')).not.toContain('응시 전')
  expect(row('종이 듣기 평가')).toContain('제출 확인 전')

  server.world.rows(exams, 'A1').get(1).state = 'closed'
  await press('새로고침')
  await vi.waitFor(() => expect(row('12월 영어 단원 평가')).toContain('미응시'))
  await press('12월 영어 단원 평가')
  await settled()
  expect(router.currentRoute.value).toMatchObject({ name: 'ExamAttempt', params: { code: 'A1' } })
})

it('shows a cancelled exam as cancelled, without its results', async () => {
  await server.signIn()
  const { active_token, revision } = await examBuilderApi.previewAction('A1', '3', 'cancel')
  const unused = { participants: [], copy_members: false, deadline: null, evaluator_id: '' as const }
  const body = { action: 'cancel', reason: '문제 유출', active_token, revision, ...unused }
  await examBuilderApi.act('A1', '3', body)
  await server.signIn('member')
  await mountApp(AttemptList, {}, '/center/A1/exam-attempts')
  await says('나의 시험 46개')
  const rows = [...document.querySelectorAll('tbody tr')].map(({ textContent }) => textContent)
  expect(rows.filter((row) => row.includes('온라인 단어시험') && !/취소/.test(row))).toEqual([])
  expect(rows.filter((row) => /취소.*결과 공개/.test(row))).toEqual([])
})
