import { beforeEach, expect, it, onTestFinished } from 'vitest'
import { defineComponent, ref } from 'vue'
import { apiClient } from '@/core/apiClient'
import { client } from '../../../local-server/testClient'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { press } from '../../../tests/page'
import { useListQuickEdit, type ListQuickEditor, type QuickEditRow } from './useListQuickEdit'

const server = useLocalServer()
const scope = ref('owner in A1')
const sent: Record<string, unknown>[] = []
const events: string[] = []
let colleague: ReturnType<typeof client>
let editor: ListQuickEditor
let rows: QuickEditRow[]

beforeEach(async () => {
  await server.signIn()
  colleague = client(server)
  await colleague.signIn('owner')
  sent.length = events.length = 0
  const observer = apiClient.interceptors.request.use((request) => {
    if (request.method === 'patch') sent.push({ url: request.url, ...request.data })
    return request
  })
  onTestFinished(() => apiClient.interceptors.request.eject(observer))
  rows = (await apiClient.get('/member/', { params: { page_size: 3 } })).data.results
  await mountApp(
    defineComponent({
      setup() {
        editor = useListQuickEdit({
          scope,
          canManage: true,
          centerCode: 'A1',
          onClose: (saved) => events.push(`closed, ${saved ? 'something' : 'nothing'} saved`),
          onSaved: () => events.push('saved'),
        })
        return () => null
      },
    }),
  )
  editor.start()
})
const memberOf = async (row: QuickEditRow) => (await colleague.http.get(`/member/${row.id}/`)).data
/** Sends the same request as the colleague's own quick edit. */
const changeElsewhere = (id: unknown, values: object) =>
  colleague.http.patch(`/member/${id}/`, { ...values, expected_values: {} })
const changeSchools = () => rows.forEach((row) => editor.setField(row, 'school', '한빛초'))
const schools = async () => (await Promise.all(rows.map(memberOf))).map(({ school }) => school)

it('saves changed fields only, then ends the editing', async () => {
  editor.setField(rows[0]!, 'tel', '0507-9999-8888')
  editor.setField(rows[1]!, 'name', ` ${rows[1]!.name} `)
  expect(editor.changed).toHaveLength(1)
  await editor.save()
  const { id, tel } = rows[0]!
  expect(sent).toEqual([{ url: `/member/${id}/`, tel: '050799998888', expected_values: { tel } }])
  expect((await memberOf(rows[0]!)).tel).toBe('050799998888')
  expect([events, editor.enabled, editor.changed]).toEqual([['saved'], false, []])
})

it('never overwrites what a colleague changed meanwhile', async () => {
  const [first, second, third] = rows as [QuickEditRow, QuickEditRow, QuickEditRow]
  changeSchools()
  await changeElsewhere(first.id, { school: '샛별초' })
  await changeElsewhere(second.id, { school: '한빛초' })
  await changeElsewhere(third.id, { tel: '01000000000' })
  await editor.save()
  expect(await schools()).toEqual(['샛별초', '한빛초', '한빛초'])
  expect(sent.map(({ url }) => url)).toEqual([`/member/${third.id}/`])
  expect(editor.message).toBe('2명 저장 완료 · 남은 1명을 확인해 주세요.')
  expect(editor.changed[0]!.error).toContain('다른 곳에서 정보가 변경되었습니다.')
  expect(editor.changed[0]!.draft.school).toBe('한빛초')
})

it('lets the server refuse a change made between reading and writing', async () => {
  editor.setField(rows[0]!, 'school', '한빛초')
  const observer = apiClient.interceptors.request.use(async (request) => {
    if (request.method === 'patch') await changeElsewhere(rows[0]!.id, { school: '샛별초' })
    return request
  })
  await editor.save()
  apiClient.interceptors.request.eject(observer)
  expect((await memberOf(rows[0]!)).school).toBe('샛별초')
  expect([editor.changed[0]!.error, editor.hasErrors]).toEqual(['다른 곳에서 정보가 변경되었습니다.', true])
})

it('doesn’t repeat a write that has succeeded without a response', async () => {
  changeSchools()
  server.world.faults = [
    { route: 'PATCH /member/{id}/', lost: true },
    { route: 'PATCH /member/{id}/', status: 500, body: {} },
  ]
  await editor.save()
  expect(editor.message).toBe('1명 저장 완료 · 남은 2명을 확인해 주세요.')
  expect(editor.changed.map(({ error }) => error)).toEqual(
    Array(2).fill('저장 결과를 확인하지 못했습니다. 다시 저장하면 현재 정보를 먼저 확인합니다.'),
  )
  sent.length = 0
  await editor.save()
  expect(sent.map(({ url }) => url)).toEqual([`/member/${rows[1]!.id}/`])
  expect([events, await schools()]).toEqual([['saved'], ['한빛초', '한빛초', '한빛초']])
})

it.each([
  ['the old value', () => String(rows[0]!.school ?? '')],
  ['a third value', () => '샛별초'],
])('saves %s after a request without a response has succeeded', async (_case, next) => {
  editor.setField(rows[0]!, 'school', '한빛초')
  server.world.faults = [{ route: 'PATCH /member/{id}/', lost: true }]
  await editor.save()
  expect((await schools())[0]).toBe('한빛초')
  editor.setField(rows[0]!, 'school', next())
  await editor.save()
  expect([events, (await schools())[0]]).toEqual([['saved'], next()])
})

it.each([401, 403])('stops at the first %i', async (status) => {
  changeSchools()
  server.world.faults = [
    { route: 'GET /member/{id}/', times: 3, status, body: { detail: '권한이 없습니다.' } },
  ]
  await editor.save()
  expect(sent).toEqual([])
  expect(editor.message).toBe('0명 저장 완료 · 남은 3명을 확인해 주세요.')
  expect(editor.changed.map(({ error }) => error)).toEqual(['권한이 없습니다.', '', ''])
})

it('shows errors of single fields beside them', async () => {
  editor.setField(rows[0]!, 'school', '한빛초')
  const body = { school: ['학교를 확인해 주세요.', '10자 이하'] }
  server.world.faults = [{ route: 'PATCH /member/{id}/', status: 400, body }]
  await editor.save()
  expect(editor.changed[0]!.errors).toEqual({ school: '학교를 확인해 주세요. 10자 이하' })
  editor.setField(rows[0]!, 'school', '샛별초')
  expect([editor.hasErrors, editor.message]).toEqual([false, ''])
})

it('sends nothing while a value is wrong', async () => {
  editor.setField(rows[0]!, 'name', '')
  editor.setField(rows[1]!, 'school', '한빛초')
  await editor.save()
  expect([sent, editor.message, editor.reviewOpen]).toEqual([[], '입력값을 확인해 주세요.', true])
})

it('discards drafts and late responses when the list changes', async () => {
  changeSchools()
  const answer = server.hold('GET /member/{id}/')
  const save = editor.save()
  await answer.asked
  scope.value = 'owner in B2'
  answer.release()
  await save
  expect([sent, events, editor.enabled, editor.saving, editor.changed]).toEqual([[], [], false, false, []])
})

it('asks before changes are thrown away', async () => {
  const answer = async (text: string) => {
    const cancelled = editor.cancel()
    await press(text)
    await cancelled
  }
  changeSchools()
  await answer('계속 작성')
  expect([events, editor.changed.length]).toEqual([[], 3])
  await answer('나가기')
  expect([events, editor.changed.length]).toEqual([['closed, nothing saved'], 0])
})
