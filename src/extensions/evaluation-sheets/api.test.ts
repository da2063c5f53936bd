import { expect, it } from 'vitest'
import { useLocalServer } from '../../../tests/localServer'
import { toRevisionRefs } from '../shared/revisions'
import { evaluationSheetsApi as api } from './api'

const server = useLocalServer()

it('leads from a template to the published result', async () => {
  await server.signIn()
  const [template] = await api.templates('A1')
  const { results: people } = await api.members('A1', { member: 12 })
  const recipients = people.map(({ id }) => ({ member_id: id, evaluator_id: 900 }))
  const body = {
    lesson_ids: [],
    title: '가을 평가',
    date: '2026-10-01',
    recipients,
    template_id: template!.id,
    template_revision: template!.revision,
  }
  server.world.faults.push({ route: 'POST /evaluation-sheets/evaluations/', lost: true })
  await expect(api.create('A1', body)).rejects.toThrow()
  const made = await api.create('A1', body)
  expect((await api.evaluations('A1', { search: body.title })).count).toBe(1)

  const { results } = await api.entries('A1', made.id, {})
  const answers = { [made.snapshot.items[0]!.id]: { value: '9' } }
  const texts = { summary: '좋습니다', praise: '', next_goal: '', internal_note: '비밀', reason: '' }
  const saved = await api.save('A1', made.id, results[0]!.id, {
    ...texts,
    answers,
    revision: results[0]!.revision,
    state: 'completed' as const,
  })
  const chosen = toRevisionRefs([saved])
  const visibility = { items: true, comments: true, overall: false }
  await api.publish('A1', made.id, { entries: chosen, visibility })
  expect((await api.previewNotice('A1', made.id, chosen)).receivers).toHaveLength(1)

  await server.signIn('member')
  const result = await api.result('A1', saved.id)
  expect(result).toMatchObject({ title: '가을 평가', summary: '', calculation: { total: 9 } })
  expect(JSON.stringify(result)).not.toContain('비밀')
  expect((await api.resultPdf('A1', saved.id)).type).toContain('pdf')
})
