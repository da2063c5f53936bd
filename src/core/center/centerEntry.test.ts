import { expect, it } from 'vitest'
import { useLocalServer } from '../../../tests/localServer'
import { enterTargetCenter } from './centerEntry'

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
