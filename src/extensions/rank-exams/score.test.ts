import { expect, it } from 'vitest'
import { cardNumber } from '@/api/cardNumber'
import type { ScoreBody } from './api'
import type { RankExamEntry } from './records'
import { isScoreHeld, mergeScoreForm, scoreForm, withScore } from './score'

const entry: RankExamEntry = {
  id: 1,
  revision: 3,
  member_id: 12,
  member_snapshot: { name: '정하린', member_id: cardNumber('1012'), photo_url: '' },
  grade: { track_id: 't', from_name: '흰띠', to_name: '노란띠', to_tag_id: 2 },
  grade_conflict: false,
  rubric: { id: 1, name: '', description: '', mode: 'score', threshold: 70, items: [] },
  evaluator_id: 1,
  evaluator_name: '',
  group: '',
  position: 1,
  attendance: 'present',
  progress: 'complete',
  result: 'pending',
  reason: '',
  scores: { a: 20, b: 30 },
  calculation: {},
  praise: '',
  improvement: '',
  internal_note: '1조로 배정',
  has_photo: false,
  photo_name: '',
  submitted_at: null,
  finalized_at: null,
  published_at: null,
  needs_publish: false,
}

it('omits the note for users who can’t see it, so that it isn’t deleted', () => {
  const { internal_note: _, ...seen } = entry
  expect(scoreForm(entry).internal_note).toBe('1조로 배정')
  expect(scoreForm(seen)).not.toHaveProperty('internal_note')
})

it('merges only the user’s edits into a colleague’s scores', () => {
  const base = scoreForm(entry)
  const mine = { ...base, scores: withScore(withScore(base.scores, 'a', ''), 'c', 5), praise: '좋아요' }
  const latest = scoreForm({ ...entry, revision: 4, scores: { a: 21, b: 31 }, improvement: '시선 처리' })
  expect(mergeScoreForm(latest, mine, base)).toMatchObject({
    revision: 4,
    scores: { b: 31, c: 5 },
    praise: '좋아요',
    improvement: '시선 처리',
  })
})

it.each<[string, Partial<RankExamEntry>, Partial<ScoreBody>, boolean]>([
  ['its own words', {}, {}, true],
  ['its own completion', { submitted_at: 'now' }, { submit: true }, true],
  ['no completion that never arrived', {}, { submit: true }, false],
  ['no score of a colleague', { scores: { a: 20, b: 31 } }, {}, false],
  ['its own correction', {}, { action: 'correct' }, true],
  ['no correction that never arrived', { revision: 3 }, { action: 'correct' }, false],
])('recognises %s after a request without a response', (_case, stored, sent, isHeld) => {
  const body: ScoreBody = { ...scoreForm(entry), action: 'score', submit: false, ...sent }
  expect(isScoreHeld({ ...entry, revision: 4, ...stored }, body)).toBe(isHeld)
})
