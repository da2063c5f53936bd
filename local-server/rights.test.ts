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

it('lets a teacher who manages only her own exams manage one that she has written', async () => {
  server.world.reset()
  const { http, signIn } = client(server)
  await signIn('teacher')
  const { resources } = server.world.rows(staffAccess, 'A1').get(3)
  const tool = resources.find(({ key }) => key === 'exam-builder')!
  Object.assign(tool, { scope: 'assigned', permissions: { view: true, write: true, conduct: true } })
  const times = { limit_minutes: null, starts_at: null, ends_at: null }
  const texts = { title: '단어시험', date: '2026-03-02', subject_id: '1', scope: '', instructions: '' }
  const lists = { questions: [], passages: [], lesson_ids: [], member_ids: [] }
  const exam = { ...texts, ...times, ...lists, mode: 'online', request_id: server.world.uuid() }
  const { id } = (await http.post('/exam-builder/exams/', exam)).data
  const { results } = (await http.get('/exam-builder/exams/?page_size=-1')).data
  const managed = results.filter((one: { can_manage: boolean }) => one.can_manage)
  expect(managed.map((one: { id: string }) => one.id)).toEqual([id])
})
