import { expect, it } from 'vitest'
import type { Consultation } from '@/api/consultations'
import { request } from '@/api/request'
import { openQuestions } from '@/core/overlay/ask'
import { listOf } from '@/utils/listOf'
import { consultations } from '../../local-server/tables/consultations'
import { settled, useLocalServer } from '../../tests/localServer'
import { mountApp } from '../../tests/mountApp'
import { says } from '../../tests/page'
import { createChance } from '../../tests/stories'
import { useCreateOnce } from './useCreateOnce'

const server = useLocalServer()
const blank = { member: null, prospect: null, status: '등록', scheduled_at: null, tag_ids: [] }

it.each([
  ['finds the earlier attempt among all records', -1, '이미 등록되어 있습니다'],
  ['asks when it may stand on a page that was not read', 20, '다시 등록할까요?'],
])('%s', async (_what, page_size, title) => {
  await server.signIn()
  const rows = () => server.world.rows(consultations, 'A1').rows.length
  const before = rows()
  const sent = { ...blank, content: '첫 상담' }
  await mountApp({ render: () => null })
  const { create } = useCreateOnce({
    find: async () => listOf(await request.get('A1', '/consultation/', { params: { page_size } })),
    show: () => {},
    repeat: () => {},
  })
  server.world.faults.push({ route: 'POST /consultation/', lost: true })
  const attempt = () => create(sent, () => request.post('A1', '/consultation/', sent))
  await expect(attempt()).rejects.toThrow('Network Error')
  await expect(attempt()).rejects.toThrow('An earlier attempt may have succeeded')
  await says(title)
  expect(rows()).toBe(before + 1)
})

/**
 * Somebody creates a consultation, corrects it after requests without a response, and does what the
 * questions suggest; a colleague creates other consultations.
 */
async function register(story: number) {
  const chance = createChance(story)
  const { rows } = server.world.rows(consultations, 'A1')
  const { id: _id, revision: _revision, ...sample } = rows[0]!
  let others = rows.length
  let content = `${story}`
  let shown: [Consultation, boolean] | undefined
  const { create } = useCreateOnce<{ content: string }, Consultation>({
    find: async () => listOf(await request.get('A1', '/consultation/', { params: { page_size: -1 } })),
    show: (...given) => (shown = given),
    repeat: () => {},
  })
  for (let press = 0; press < 8; press++) {
    if (chance.once(2)) content += '!'
    if (chance.once(4)) {
      server.world
        .rows(consultations, 'A1')
        .add({ ...sample, content: chance.any([content, '동료의 상담']), tag_ids: [] })
      others++
    }
    const fault = press < 7 && chance.any([{ lost: true }, { status: 500 }, { status: 400 }, undefined])
    server.world.faults = fault ? [{ route: 'POST /consultation/', ...fault }] : []
    const sent = { content }
    const isMade = await create(sent, () => request.post('A1', '/consultation/', { ...blank, ...sent })).then(
      () => true,
      () => false,
    )
    await settled()
    expect(rows.length - others, `story ${story}: made twice`).toBeLessThan(2)
    if (isMade) return
    const [question] = openQuestions
    if (!question) continue
    const knows = question.question.title === '이미 등록되어 있습니다'
    question.answer(knows)
    question.leave()
    await settled()
    // The other question was whether to create the record again. The answer was no, so no record is shown.
    if (!knows) return
    const [record, isComplete] = shown!
    expect(record.content === content, `story ${story}: told as complete`).toBe(isComplete)
    return
  }
}
it('creates one record in random scenarios and reports missing changes', async () => {
  await server.signIn()
  openQuestions.clear()
  for (let story = 0; story < 60; story++) await register(story)
})
