/*
 * Checks which grade a member holds on a track, which comes next and which are on offer, using a
 * three-step ladder.
 */
import { expect, it } from 'vitest'
import { gradeLevelOf, higherLevels } from './grades'

const track = {
  id: 't',
  name: '태권도',
  levels: [1, 2, 3].map((tag_id) => ({ tag_id, rubric_id: null })),
}
const holding = (...ids: number[]) => ({ tags: ids.map((id) => ({ id })) })

// Tag 9 is not on the ladder, so it must be ignored beside a grade and count as none alone.
it.each([
  ['the next grade up', [1, 9], track, 1, 2, ''],
  ['the highest grade', [3], track, 3, null, '마지막 단계입니다.'],
  ['no grade', [9], track, null, null, '현재 급수를 지정해 주세요.'],
  ['two grades', [1, 2], track, null, null, '급수 태그가 여러 개입니다.'],
  ['no ladder', [1], undefined, null, null, '현재 급수를 지정해 주세요.'],
])('tells %s', (_case, tags, ladder, current, target, message) => {
  expect(gradeLevelOf(holding(...tags), ladder)).toEqual({ current, target, message })
})

// Two grades leave the current one unclear, so nothing is offered, just as with none.
it('offers only grades above the current one', () => {
  const offered = (...tags: number[]) => higherLevels(holding(...tags), track).map(({ tag_id }) => tag_id)
  expect([offered(1), offered(3), offered(), offered(1, 2)]).toEqual([[2, 3], [], [], []])
})
