/*
 * Checks which centre opens without a choice: first the plain decision over a table of cases, then
 * the loading around it with stubbed loaders. The second test passes its own `readDefault`, so it
 * doesn't depend on stored values.
 */
import { expect, it } from 'vitest'
import { pickAutoCenter, resolveAutoCenter } from './autoCenter'

const center = (center_code: string) => ({ center_code, role: 'admin' })
const [one, two] = [center('A1'), center('B2')]
const AUTO = { auto: 'true' }

// In the first case the default `B2` isn't in the list, so the only centre wins. With two centres,
// a default that isn't listed, such as `C3`, opens nothing.
it.each([
  ['the only centre, whatever the default', [one], 'B2', AUTO, false, 'A1'],
  ['the default among several', [one, two], 'B2', AUTO, false, 'B2'],
  ['none without a default', [one, two], '', AUTO, false, undefined],
  ['none when the default has gone', [one, two], 'C3', AUTO, false, undefined],
  ['none unless the address asks for it', [one], '', { auto: '1' }, false, undefined],
  ['none on the creation page', [one], '', AUTO, true, undefined],
  ['none while something else is asked for', [one], '', { ...AUTO, action: 'invite' }, false, undefined],
  ['none for an invite', [one], '', { ...AUTO, invite: 'ABCDEF' }, false, undefined],
])('opens %s', (_case, centers, defaultCode, query, isCreateRoute, expected) => {
  expect(pickAutoCenter(centers, defaultCode, query, isCreateRoute)?.center_code).toBe(expected)
})

it('waits for the account only if its default centre decides', async () => {
  const options = { query: AUTO, isCreateRoute: false, readDefault: () => 'B2' }
  // This promise stays pending, so the test would time out if a single centre had to wait for the
  // account.
  const never = () => new Promise<never>(() => {})
  expect(await resolveAutoCenter({ ...options, loadCenters: async () => [one], loadUser: never })).toBe(one)
  const several = { ...options, loadCenters: async () => [one, two] }
  expect(await resolveAutoCenter({ ...several, loadUser: async () => ({ id: 1 }) })).toBe(two)
  // A failed account request counts as no account: the result is `undefined` and the error isn't
  // passed on.
  expect(await resolveAutoCenter({ ...several, loadUser: () => Promise.reject(new Error()) })).toBeUndefined()
})
