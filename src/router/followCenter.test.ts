import { expect, it } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { useLocalServer } from '../../tests/localServer'
import { followCenter } from './followCenter'
import { routes } from './routes'

const server = useLocalServer()
const router = createRouter({ history: createMemoryHistory(), routes })
const follow = (address: string, from = '/') => followCenter(router.resolve(address), router.resolve(from))

it.each([
  ['/center/B2/mine', 'B2', 'member'],
  ['/center/A1/lesson', 'A1', 'instructor'],
  ['/center/Z9/lesson', 'A1', 'instructor'],
  ['/center/B2/lesson/7/attendance/user', 'A1', 'instructor'],
  ['/notification/inbox', 'A1', 'instructor'],
])('a teacher of A1 and parent in B2 opens %s', async (address, center, role) => {
  const user = await server.signIn('teacher')
  await follow(address)
  expect([user.activeCenter, user.role]).toEqual([center, role])
})

it('leaves the choice of a first centre to the person', async () => {
  const user = await server.signIn('teacher', '')
  await follow('/center/B2/mine')
  expect(user.activeCenter).toBe('')
})

it('stays in the centre that the person went back to meanwhile', async () => {
  const user = await server.signIn('teacher')
  await Promise.all([follow('/center/B2/mine'), follow('/center/A1/lesson')])
  expect([user.activeCenter, user.role]).toEqual(['A1', 'instructor'])
})
