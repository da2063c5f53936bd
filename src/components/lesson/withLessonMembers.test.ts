import { expect, it } from 'vitest'
import { withLessonMembers } from './withLessonMembers'

const people = (...ids: number[]) => ids.map((id) => ({ member_id: id, name: `${id}`, evaluator: 'new' }))
const [kept, byHand] = people(1, 9).map((one) => ({ ...one, evaluator: 'chosen' }))

it.each([
  ['an added lesson', people(1, 3), [], [kept, byHand, ...people(3)]],
  ['a removed lesson', [], [{ id: '1', name: '1' }], [byHand]],
  ['the lesson on screen', people(1), undefined, people(1)],
])('keeps what was chosen by hand beside the members of %s', (_name, joined, left, expected) => {
  expect(withLessonMembers([kept!, byHand!], joined, left)).toEqual(expected)
})
