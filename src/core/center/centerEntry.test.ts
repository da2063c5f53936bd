import { expect, it } from 'vitest'
import { useLocalServer } from '../../../tests/localServer'
import { storedCenterName } from './activeCenter'
import { enterCenter, enterTargetCenter } from './centerEntry'

const server = useLocalServer()

it.each([
  ['/center/B2/member?tab=memo', ['B2', 'member', '박강사']],
  ['/center/Z9/member', ['', '', undefined]],
  ['/select-center', ['', '', undefined]],
])('signing in towards %s', async (target, [center, role, name]) => {
  const user = await server.signIn('teacher')
  user.clearCenterAndRole()
  user.setUserInfo(null)
  await enterTargetCenter(target)
  expect([user.activeCenter, user.activeRole, user.userInfo?.user_name]).toEqual([center, role, name])
})

it('keeps a centre’s name when its role changes, whatever another window has stored meanwhile', async () => {
  const user = await server.signIn('owner', 'A1')
  enterCenter({ center_code: 'A1', center_name: '한빛 태권도', role: 'admin' })
  Object.assign(localStorage, { active_center: 'B2', active_center_name: '소리샘 음악학원' })
  user.setCenterAndRole('A1', 'staff')
  expect(storedCenterName('A1')).toBe('한빛 태권도')
})
