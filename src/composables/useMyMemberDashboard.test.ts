import { defineComponent } from 'vue'
import { expect, it } from 'vitest'
import { members as memberRows } from '../../local-server/tables/members'
import { events } from '../../local-server/tables/schedule'
import { settled, useLocalServer } from '../../tests/localServer'
import { mountApp } from '../../tests/mountApp'
import { useMyMemberDashboard } from './useMyMemberDashboard'

const server = useLocalServer()
const MEMBERS = 'GET /member/my/'
const MEMBER = 'GET /member/my/{id}/'
const EVENTS = 'GET /schedule/public/'

async function open(address = '/') {
  const user = await server.signIn('member')
  let mine!: ReturnType<typeof useMyMemberDashboard>
  const Screen = defineComponent(() => {
    mine = useMyMemberDashboard()
    return () => null
  })
  const { wrapper } = await mountApp(Screen, {}, address)
  return { user, mine, close: () => wrapper.unmount() }
}
const unlink = (id: number) => (server.world.rows(memberRows, 'A1').get(id).linked_users = [])

it('keeps the chosen child while it is linked, else takes the first', async () => {
  const { mine } = await open()
  mine.selectedMemberId.value = '15'
  expect(await mine.loadLinkedMembers()).toBe(true)
  expect(mine.members.value.map(({ id }) => id)).toEqual([12, 15])
  expect(mine.selectedMemberId.value).toBe('15')
  unlink(15)
  await mine.loadLinkedMembers()
  expect(mine.selectedMemberId.value).toBe('12')

  await mine.loadMemberDetail()
  expect(mine.currentMember.value?.name).toBe('정하린')
  unlink(12)
  expect(await mine.loadLinkedMembers()).toBe(true)
  expect([mine.selectedMemberId.value, mine.currentMember.value, mine.membersError.value]).toEqual([
    '',
    undefined,
    '',
  ])
})

it('shows the children of the centre in the address, even if another centre is active', async () => {
  const { mine } = await open('/center/SAE501/mine')
  const { rows } = server.world.rows(memberRows, 'SAE501')
  const child = rows.find(({ linked_users }) => linked_users?.some(({ id }) => id === 5))!
  child.name = '정새솔'
  await mine.loadLinkedMembers()
  expect(mine.members.value.map(({ name }) => name)).toContain('정새솔')
  expect(mine.resolveCenterCode()).toBe('SAE501')
})

it('ignores a late response for the previously selected child', async () => {
  const { mine } = await open()
  await mine.loadLinkedMembers()
  const late = server.hold(MEMBER)
  const first = mine.loadMemberDetail()
  await late.asked
  mine.selectedMemberId.value = '15'
  await mine.loadMemberDetail()
  expect(mine.currentMember.value?.name).toBe('정도윤')
  late.release()
  await first
  expect([mine.currentMember.value?.name, mine.loadingMember.value]).toEqual(['정도윤', false])
})

it.each([
  ['another centre', (user: { activeCenter: string }) => (user.activeCenter = 'SAE501')],
  ['another account', (user: { userInfo: unknown }) => (user.userInfo = { id: 9 })],
])('ignores a response that arrives after a change to %s', async (_to, change) => {
  const { mine, user } = await open()
  const late = server.hold(MEMBERS)
  const load = mine.loadLinkedMembers()
  await late.asked
  change(user as never)
  late.release()
  expect(await load).toBe(false)
  expect([mine.members.value, mine.membersError.value, mine.loadingMembers.value]).toEqual([[], '', true])
})

it('accepts the list if the account’s data arrives while it loads', async () => {
  const { mine, user } = await open()
  const { userInfo } = user
  user.userInfo = null
  const late = server.hold(MEMBERS)
  const load = mine.loadLinkedMembers()
  await late.asked
  user.userInfo = userInfo
  late.release()
  expect(await load).toBe(true)
})

it('clears all members when the list fails to load, and ignores a detail that is still loading', async () => {
  const { mine } = await open()
  await mine.loadLinkedMembers()
  const late = server.hold(MEMBER)
  const detail = mine.loadMemberDetail()
  await late.asked
  server.world.faults = [{ route: MEMBERS, status: 500 }]
  expect(await mine.loadLinkedMembers()).toBe(false)
  late.release()
  await detail
  expect(mine.membersError.value).toBe('연결된 회원 정보를 불러오지 못했습니다. 다시 시도해 주세요.')
  expect([mine.members.value, mine.selectedMemberId.value, mine.currentMember.value]).toEqual([
    [],
    '',
    undefined,
  ])
  expect([mine.loadingMember.value, mine.memberError.value]).toEqual([false, ''])
})

it('shows only public events, each with an end and a colour', async () => {
  const { mine } = await open()
  const { rows } = server.world.rows(events, 'A1')
  const [first, second] = rows
  Object.assign(first!, { visibility: undefined, color: '', end: null })
  Object.assign(second!, { visibility: 'internal' })
  await mine.loadCenterSharedEvents()
  const shown = mine.centerEvents.value
  expect(shown.map(({ id }) => id)).not.toContain(second!.id)
  for (const event of shown)
    expect(event).toMatchObject({ visibility: 'public', end: expect.any(String), color: /^#/ })
})

it.each([
  [400, { detail: '교육 기관 컨텍스트가 필요합니다.' }, ''],
  [400, { detail: '일정을 볼 수 없습니다.' }, '일정을 볼 수 없습니다.'],
  [400, {}, '교육기관 일정을 불러오지 못했습니다. 잠시 후 다시 시도해 주세요.'],
  [
    500,
    { detail: 'column "color" does not exist' },
    '교육기관 일정을 불러오지 못했습니다. 잠시 후 다시 시도해 주세요.',
  ],
])('reports an events request answered with %i %j as "%s"', async (status, body, said) => {
  const { mine } = await open()
  server.world.faults = [{ route: EVENTS, status, body }]
  await mine.loadCenterSharedEvents()
  expect([mine.centerEventsError.value, mine.loadingCenterEvents.value]).toEqual([said, false])
})

it('uses the member’s centre if none is active, and stops when its screen is left', async () => {
  const { mine, user, close } = await open()
  await mine.loadLinkedMembers()
  expect(mine.centerDisplayName.value).toBe('한빛 태권도')
  localStorage.clear()
  sessionStorage.clear()
  user.activeCenter = ''
  expect(mine.resolvedCenterForRoute.value).toBe('A1')
  await mine.loadDriveStatus()
  expect(mine.driveLinked.value).toBe(true)

  const load = mine.loadLinkedMembers()
  close()
  expect(await load).toBe(false)
  await settled()
})
