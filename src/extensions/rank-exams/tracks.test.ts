import { expect, it } from 'vitest'
import type { GradeTrack } from './records'
import { mergeTracks } from './tracks'

const track = (id: string, tags: (number | null)[], name = id): GradeTrack => ({
  id,
  name,
  levels: tags.map((tag_id) => ({ tag_id, rubric_id: null })),
})
const tagsOf = (tracks: GradeTrack[]) =>
  tracks.map(({ name, levels }) => [name, ...levels.map(({ tag_id }) => tag_id)])

it.each([
  [
    'the grades that both have added to one ladder',
    [track('a', [1, 2, 3])],
    [track('a', [1, 9, 2], '태권도')],
    [['태권도', 1, 9, 2, 3]],
  ],
  [
    'a new ladder of each',
    [track('a', [1, 2]), track('b', [5])],
    [track('a', [1, 2]), track('c', [null])],
    [
      ['a', 1, 2],
      ['c', null],
      ['b', 5],
    ],
  ],
  ['what was removed here', [track('a', [1, 2])], [], []],
  ['a ladder that was edited here and removed there', [], [track('a', [1, 2, 3])], [['a', 1, 2, 3]]],
])('keeps %s', (_case, latest, mine, merged) => {
  expect(tagsOf(mergeTracks(latest, mine, [track('a', [1, 2])], () => {}))).toEqual(merged)
})
