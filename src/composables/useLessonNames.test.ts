import { expect, it } from 'vitest'
import { lessons } from '../../local-server/tables/lessons'
import { settled, useLocalServer } from '../../tests/localServer'
import { mountApp } from '../../tests/mountApp'
import { useLessonNames } from './useLessonNames'

const server = useLocalServer()

it.each([
  ['that say when they are held', { lesson_days: '월' }],
  ['that have to be looked up', {}],
])('tells lessons of one name apart, %s', async (_case, known) => {
  await server.signIn()
  const rows = server.world.rows(lessons, 'A1')
  const terms = [{ start_day: '2026-03-02', end_day: '2026-08-28' }, { start_day: '2026-09-01' }, {}]
  const stored = terms.map((term) =>
    rows.add({ ...structuredClone(rows.get(1)), start_day: null, ...term, title: '초급' }),
  )
  const told = [rows.get(2), ...stored].map((row) => ({
    id: row.id,
    title: row.title,
    ...('lesson_days' in known && row),
  }))
  let distinctName: ReturnType<typeof useLessonNames>
  await mountApp({ setup: () => ((distinctName = useLessonNames(told)), () => '') }, {}, '/center/A1/lesson')
  await settled()
  expect(told.map((one) => distinctName(one))).toEqual([
    '초등부',
    '초급(~2026.08.28)',
    '초급(2026.09.01~)',
    '초급(월·수·금 15:00, 16:00)',
  ])
})
