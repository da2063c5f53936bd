import { expect, it } from 'vitest'
import { startGuides } from '../../../local-server/tables/gettingStarted'
import { lessons } from '../../../local-server/tables/lessons'
import { members } from '../../../local-server/tables/members'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, press, says } from '../../../tests/page'
import { sendEvent } from '@/core/events'
import { buildGettingStartedSteps, readGettingStartedLessonId } from '@/utils/gettingStarted'
import DashboardGettingStarted from './DashboardGettingStarted.vue'

const server = useLocalServer()
const ROUTE = '/center/getting-started/'
const text = () => document.body.textContent!.replace(/\s+/g, ' ')
const card = () => document.querySelector('section[aria-label="처음 시작하기"]')

async function open(query = '', account = 'owner') {
  await server.signIn(account)
  const { router } = await mountApp(
    DashboardGettingStarted,
    { centerCode: 'A1' },
    `/center/A1/dashboard${query}`,
  )
  return router
}
/** Resets the centre to a state with some lessons and members, but no attendance. */
function beginAnew({ hasLesson = true, hasMember = true } = {}) {
  const people = server.world.rows(members, 'A1').rows
  people.splice(hasMember ? 1 : 0)
  for (const person of people) person.lesson_schedules = []
  if (!hasLesson) server.world.rows(lessons, 'A1').rows.splice(0)
  server.world.rows(startGuides, 'A1').get(1).shown = undefined
}

it.each([
  ['12', '12'],
  [String(Number.MAX_SAFE_INTEGER), String(Number.MAX_SAFE_INTEGER)],
  ['9007199254740992', ''],
  ['012', ''],
  ['0', ''],
  ['-3', ''],
  ['1.5', ''],
  [['12'], ''],
  [undefined, ''],
])('the lesson %j of an address reads "%s"', (id, read) => {
  expect(readGettingStartedLessonId({ lesson_id: id })).toBe(read)
})

it('links the member and enrolment steps to the lesson once there is one', () => {
  const steps = { lesson: true, member: false, enrollment: false }
  const targets = (lesson?: { id: number }) =>
    buildGettingStartedSteps({ steps, lesson }, 'A1', '원생').map(({ label, to }) => [label, to])
  const query = { getting_started: '1' }
  expect(targets({ id: 4 })).toMatchObject([
    ['수업 등록', { name: 'LessonCreate', params: { code: 'A1' }, query }],
    ['원생 등록', { name: 'MemberCreate', query: { ...query, lesson_id: '4' } }],
    ['수강 수업 설정', { name: 'LessonMemberSchedule', params: { code: 'A1', id: '4' }, query }],
  ])
  expect(targets()[2]).toEqual(['수강 수업 설정', undefined])
})

it.each([
  [
    { hasLesson: false, hasMember: false },
    '0/3 완료',
    '먼저 운영할 수업의 요일과 시간을 정해 주세요.',
    '수업 등록',
  ],
  [{ hasMember: false }, '1/3 완료', '등록할 때 수강 수업도 함께 선택해 주세요.', '회원 등록'],
  [{}, '2/3 완료', '등록된 회원의 수강 수업과 시간을 정해 주세요.', '수강 수업 설정'],
])('with %j, shows %s', async (state, count, message, next) => {
  await server.signIn()
  beginAnew(state)
  await open()
  await says(message)
  expect(text()).toContain(count)
  expect(buttons(next)).toHaveLength(1)
  await press('처음 시작하기 단계 보기')
  expect(buttons(`${next}으로 이동`)).toHaveLength(1)
  await press('처음 시작하기 단계 접기')
  expect(buttons(`${next}으로 이동`)).toEqual([])
})

it('keeps its steps open when the account’s record arrives late', async () => {
  const user = await server.signIn()
  beginAnew()
  const { userInfo } = user
  user.userInfo = null
  await mountApp(DashboardGettingStarted, { centerCode: 'A1' }, '/center/A1/dashboard')
  await press('처음 시작하기 단계 보기')
  user.setUserInfo(userInfo)
  await settled()
  expect(buttons('처음 시작하기 단계 접기')).toHaveLength(1)
})

it('shows a finished guide only if the address asks for it, and cleans the address when hidden', async () => {
  const router = await open('?setup=1&keep=1#top')
  await says('시작 안내를 완료했습니다. 실제 수업일에 출결을 시작해 주세요.')
  expect(button('처음 시작하기 완료').disabled).toBe(true)
  expect(button('출결 화면 열기').getAttribute('href')).toMatch(
    /\/center\/A1\/lesson\/\d+\/attendance\/admin/,
  )

  server.world.faults.push({ route: `POST ${ROUTE}`, status: 500 })
  await press('시작 안내 숨기기')
  await says('안내 설정을 저장하지 못했습니다. 다시 시도해 주세요.')
  expect(router.currentRoute.value.query).toEqual({ setup: '1', keep: '1' })
  await press('시작 안내 숨기기')
  await settled()
  expect(router.currentRoute.value.fullPath).toBe('/center/A1/dashboard?keep=1#top')
  expect(card()).toBeNull()

  // The help page can show the guide again.
  server.world.rows(startGuides, 'A1').get(1).shown = true
  sendEvent('orvena:getting-started-changed', { code: 'B2' })
  await settled()
  expect(card()).toBeNull()
  sendEvent('orvena:getting-started-changed', { code: 'A1' })
  await says('시작 안내를 완료했습니다.')
})

it('shows the failure until the guide has loaded', async () => {
  server.world.faults.push({ route: `GET ${ROUTE}`, status: 500 })
  await open('?getting_started=1')
  await says('시작 안내를 불러오지 못했습니다.')
  const again = server.hold(`GET ${ROUTE}`)
  await press('다시 시도')
  await again.asked
  expect(button('다시 시도').disabled).toBe(true)
  again.release()
  await says('시작 안내를 완료했습니다.')
  expect(buttons('다시 시도')).toEqual([])
})

it.each([
  ['owner', ''],
  ['staff', '?setup=1'],
])('shows %s nothing at "%s"', async (account, query) => {
  await open(query, account)
  await settled()
  expect(card()).toBeNull()
})
