import { beforeEach, expect, it } from 'vitest'
import type { TableDef } from './core/store'
import { createLocalServer } from './index'
import { assignments } from './tables/assignments'
import { consultations } from './tables/consultations'
import { employees } from './tables/employees'
import { lessons } from './tables/lessons'
import { members } from './tables/members'
import { payments } from './tables/payments'
import { prospects } from './tables/prospects'
import { plans, runs, vehicles } from './tables/transport'
import { client } from './testClient'

/** After a deletion, records that still refer to the deleted one must not break other screens. */
const server = createLocalServer()
const { world } = server
const { http, signIn } = client(server)
beforeEach(async () => {
  world.reset()
  await signIn('owner')
})

/** Requests every list and returns the status of each response. */
async function askEveryList() {
  const addresses = server.routes
    .filter((route) => route.startsWith('GET ') && !route.includes('{'))
    .map((route) => route.slice(4))
  const answers = await Promise.all(
    addresses.map((path) => http.get(path, { params: { paged: 1 }, validateStatus: null })),
  )
  return Object.fromEntries(addresses.map((path, index) => [path, answers[index]!.status]))
}

it.each<[string, TableDef<any>, (id: number) => string]>([
  ['members', members, (id) => `/member/${id}/`],
  ['employees', employees, (id) => `/staff/${id}/`],
  ['prospects', prospects, (id) => `/member/prospect/${id}/`],
  ['lessons', lessons, (id) => `/lesson/${id}/delete/`],
  ['homework', assignments, (id) => `/tools/assignments/${id}/`],
  ['consultations', consultations, (id) => `/consultation/${id}/`],
  ['payments', payments, (id) => `/payment/details/${id}/`],
  ['vehicles', vehicles, (id) => `/transport/vehicle/${id}/`],
  ['runs', runs, (id) => `/transport/sessions/${id}/`],
  ['plans of riders', plans, (id) => `/transport/plan/${id}/`],
])('answers every list after some %s were deleted', async (_, def, address) => {
  const before = await askEveryList()
  // Delete every second row: the remaining ones must still be found.
  const gone = world.rows(def, 'A1').rows.filter((_row, index) => index % 2)
  expect(gone.length).toBeGreaterThan(0)
  for (const { id } of gone) await http.delete(address(id), { validateStatus: null })
  expect(await askEveryList()).toEqual(before)
})
