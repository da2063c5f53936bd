import { expect, it } from 'vitest'
import type { RankExam, RankExamMember, RankExamSettings } from './records'
import { useCandidates } from './useCandidates'

it('updates the target grade of a member whose grade has changed meanwhile', () => {
  const levels = [1, 2, 3, 4].map((tag_id) => ({ tag_id, rubric_id: null }))
  const { see, choices } = useCandidates('A1', {
    exam: { entries: [] as object[] } as RankExam,
    settings: { tracks: [{ id: 't', name: '태권도', levels }] } as unknown as RankExamSettings,
    rubrics: [],
  })
  const holding = (tag: number) => [{ id: 7, tags: [{ id: tag }] } as RankExamMember]
  see(holding(1))
  choices.get(7)!.target = 4
  see(holding(1))
  expect(choices.get(7)!.target).toBe(4)
  see(holding(2))
  expect(choices.get(7)!.target).toBe(3)
})
