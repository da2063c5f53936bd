import { expect, it } from 'vitest'
import { createLocalServer } from './index'
import { staffAccess } from './tables/centers'
import { client } from './testClient'

const server = createLocalServer()

it.each([
  ['exam-builder', 'exams', 'participants'],
  ['grade-management', 'exams', 'entries'],
  ['member-reports', 'batches', 'entries'],
  ['evaluation-sheets', 'evaluations', 'entries'],
])('%s says when an employee may only view its records', async (tool, records, people) => {
  server.world.reset()
  const told = async (right: boolean) => {
    const { http, signIn } = client(server)
    await signIn('staff')
    const { permissions } = server.world
      .rows(staffAccess, 'A1')
      .get(2)
      .resources.find(({ key }) => key === tool)!
    for (const name of Object.keys(permissions)) permissions[name] = name === 'view' || right
    const list = (await http.get(`/${tool}/${records}/`)).data.results
    const entries = (await http.get(`/${tool}/${records}/${list[0].id}/${people}/`)).data.results
    const { view_all = true } = (await http.get(`/${tool}/settings/`)).data.permissions
    const some = (rows: Record<string, boolean>[], field: string) => rows.some((row) => row[field])
    return [some(list, 'can_manage'), some(entries, 'can_edit'), view_all]
  }
  expect([await told(true), await told(false)]).toEqual([
    [true, true, true],
    [false, false, true],
  ])
})
