import { expect, it } from 'vitest'
import { cardNumber } from '@/api/cardNumber'
import type { RankExam, RankExamEntry } from './records'
import {
  autoResult,
  guardianResultView,
  nextResultAction,
  rankExamStage,
  resultActionGroups,
  type ResultAction,
} from './stages'

const at = '2026-09-01T01:00:00Z'
const entry = (id: number, more: Partial<RankExamEntry> = {}) => ({ id, ...more }) as RankExamEntry
const waiting = entry(1)
const submitted = entry(2, { submitted_at: at })
const finalized = entry(3, { submitted_at: at, finalized_at: at })
const published = entry(4, { ...finalized, id: 4, published_at: at })
const outdated = entry(5, { ...published, id: 5, needs_publish: true })

it.each([
  ['draft', [], 'prepare'],
  ['active', [], 'score'],
  ['active', [submitted, waiting], 'score'],
  ['active', [submitted, finalized], 'results'],
  ['completed', [waiting], 'results'],
  ['cancelled', [], 'results'],
] as const)('opens an exam that is %s with %o at "%s"', (state, entries, stage) => {
  const exam = { state, entries: [...entries] } as unknown as RankExam
  expect(rankExamStage(exam, true)).toBe(stage)
  expect(rankExamStage(exam, false)).toBe('score')
})

it.each([
  ['all', [], { finalize: [2], publish: [3, 5], notify: [4] }, 'finalize'],
  ['the chosen ones', ['3', '4'], { finalize: [], publish: [3], notify: [4] }, 'publish'],
  ['one that is published', [4], { finalize: [], publish: [], notify: [4] }, 'notify'],
  ['one that waits', [1], { finalize: [], publish: [], notify: [] }, undefined],
] as const)('says what comes next for %s', (_case, chosen, ids, next) => {
  const groups = resultActionGroups([waiting, submitted, finalized, published, outdated], chosen)
  const idsOf = (action: ResultAction) => groups[action].map(({ id }) => id)
  expect({ finalize: idsOf('finalize'), publish: idsOf('publish'), notify: idsOf('notify') }).toEqual(ids)
  expect(nextResultAction(groups)).toBe(next)
})

it.each([
  [{ attendance: 'present', progress: 'complete', calculation: { result: 'pass' } }, 'pass'],
  [{ attendance: 'present', progress: 'hold', calculation: { result: 'pass' } }, 'hold'],
  // An absent candidate hasn't failed.
  [{ attendance: 'absent', progress: 'complete', calculation: { result: 'fail' } }, 'absent'],
] as const)('judges %o by itself as "%s"', (values, result) => {
  expect(autoResult(entry(1, values))).toBe(result)
})

it('shows families the ticked parts, and never the note', () => {
  const shown = entry(1, {
    member_snapshot: { name: '정하린', member_id: cardNumber('1012'), photo_url: '' },
    grade: { track_id: 't', from_name: '흰띠', to_name: '노란띠', to_tag_id: 2 },
    result: 'pass',
    rubric: { id: 1, name: '', description: '', mode: 'score', threshold: 70, items: [] },
    scores: { a: 90 },
    calculation: { total: 90 },
    praise: '좋아요',
    improvement: '',
    internal_note: '비밀',
  })
  const exam = { title: '심사', date: '2026-09-01' }
  expect(guardianResultView(exam, shown)).toMatchObject({
    result: 'pass',
    scores: { a: 90 },
    praise: '좋아요',
  })
  const bare = guardianResultView(exam, shown, { scores: false, result: false, comments: false })
  expect(bare).toMatchObject({ result: null, rubric: null, scores: {}, calculation: {}, praise: '' })
  expect(JSON.stringify(guardianResultView(exam, shown))).not.toContain('비밀')
})
