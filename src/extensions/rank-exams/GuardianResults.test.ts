import { expect, it, vi } from 'vitest'
import { rankEntries } from '../../../local-server/tables/rankExams'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, press, says } from '../../../tests/page'
import GuardianResults from './GuardianResults.vue'

const server = useLocalServer()
const show = async (place = '') => {
  await server.signIn('member')
  const opened = await mountApp(GuardianResults, {}, `/center/A1/exam-results${place}`)
  await settled()
  return opened
}
const text = () => document.body.textContent.replace(/\s+/g, ' ')

it('shows a family the published results of its own children only', async () => {
  const { router } = await show('?member=12')
  await says('정하린 · 가을 정기 승급심사')
  expect(text()).not.toMatch(/정도윤|황소율/)
  await press('정하린 · 가을 정기 승급심사')
  await settled()
  expect(router.currentRoute.value).toMatchObject({ name: 'RankExamResults', query: { member: '12' } })
})

it('loads the results after the first 20, the most that the server sends at once', async () => {
  await server.signIn()
  const entries = server.world.rows(rankEntries, 'A1')
  const entry = entries.rows.find((row) => row.exam === 4 && row.member_id === 12)!
  for (let copy = 0; copy < 20; copy++) entries.add(entry)
  await show('?member=12')
  const shown = () => document.querySelectorAll('li .record-link').length
  expect([shown(), buttons('표시 개수')]).toEqual([20, []])
  await press('다음 페이지')
  await vi.waitFor(() => expect(shown()).toBeGreaterThan(0))
  await settled()
  expect(shown()).toBeLessThan(20)
})

it.each([
  ['with scores', true, /총점 [\d.]+ \/ 100 · 환산 [\d.]+점/],
  ['without them', false, /^(?!.*총점)/],
])('shows one result %s', async (_case, isScored, expected) => {
  await server.signIn()
  const entry = server.world
    .rows(rankEntries, 'A1')
    .rows.find((row) => row.exam === 4 && row.member_id === 12)!
  if (isScored) entry.published!.rubric = { mode: 'score', items: entry.rubric.items }
  entry.published!.calculation = { total: 82, maximum: 100, normalized: 82 }
  entry.internal_note = '비밀 메모'
  await show(`/${entry.id}`)
  await says('정하린')
  expect(text()).toMatch(expected)
  expect(text()).not.toContain('비밀 메모')
})

it.each(['absent', 'withdrawn', 'stopped', null] as const)(
  'shows no points of a candidate who was not examined, with the verdict %s',
  async (result) => {
    await server.signIn()
    const entry = server.world
      .rows(rankEntries, 'A1')
      .rows.find((row) => row.exam === 4 && row.member_id === 12)!
    const [item] = entry.rubric.items
    const rubric = { mode: 'score' as const, items: entry.rubric.items }
    Object.assign(entry.published!, { result, rubric, scores: { [item!.id]: 25 }, calculation: {} })
    await show(`/${entry.id}`)
    await says('정하린')
    expect(text()).not.toMatch(/총점|25 \//)
  },
)

it('explains why a result can’t be shown', async () => {
  const other = server.world
    .rows(rankEntries, 'A1')
    .rows.find((row) => row.exam === 4 && row.member_id === 1)!
  await show(`/${other.id}`)
  await says('결과를 찾을 수 없습니다. 삭제되었거나 접근 권한이 변경되었을 수 있습니다.')
  expect(buttons('다시 시도')).toEqual([])
  expect(button('심사 결과로 가기')).toBeTruthy()
})
