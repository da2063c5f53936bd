/*
 * Checks how form settings from the local test server become permissions, and how the route to a
 * single form request is built.
 */
import { expect, it } from 'vitest'
import { useLocalServer } from '../../tests/localServer'
import { formsRequestRoute, loadMemberEntryAccess } from './memberEntry'

const server = useLocalServer()
const route = 'GET /documents/forms/settings/'
/**
 * Compared with `toEqual`, so a permission that is passed through in addition would fail the test
 * as well.
 */
const NONE = { enabled: false, view: false, request: false, review: false, templates: false }

it('grants what the centre’s forms allow, and nothing when they are off or can’t be loaded', async () => {
  await server.signIn()
  expect(await loadMemberEntryAccess('A1', 'staff')).toMatchObject({
    enabled: true,
    view: true,
    review: true,
  })
  server.world.faults = [{ route, status: 500 }]
  expect(await loadMemberEntryAccess('A1', 'staff')).toEqual(NONE)
  // Roles that can never use forms send no request.
  server.world.faults = [{ route, status: 500 }]
  expect(await loadMemberEntryAccess('A1', 'driver')).toEqual(NONE)
  expect(await loadMemberEntryAccess('', 'admin')).toEqual(NONE)
  // The fault is still in the list, so neither the role `driver` nor the empty centre code led to
  // a request.
  expect(server.world.faults).toHaveLength(1)
})

// The numeric id becomes text, as in a query that is read back from the address.
it('opens one form request', () =>
  expect(formsRequestRoute('A1', 15)).toEqual({
    path: '/center/A1/extensions/forms',
    query: { request: '15' },
  }))
