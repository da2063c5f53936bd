/*
 * Checks the lines that show a user's own edits beside the server's latest values. Each case
 * compares an edited entry with an untouched base, so only the fields named in the case may
 * produce lines.
 */
import { expect, it } from 'vitest'
import { conflictLines } from './conflictLines'
import { createGradeScore, createGradeSubject } from './grades'
import type { GradeEntry, GradeScore } from './records'

const subjects = [
  { ...createGradeSubject(), id: '1', name: '영어' },
  { ...createGradeSubject(), id: '2', name: '수학' },
]
/**
 * Subject 2 keeps its empty score by default, so a line for 수학 would mean that unedited subjects
 * are listed too.
 */
const entry = (english: Partial<GradeScore>, more: Partial<GradeEntry> = {}) =>
  ({
    id: 'a',
    member_name: '정하린',
    comment: '',
    internal_note: '',
    evaluator_id: null,
    answers: { 1: { ...createGradeScore(), ...english }, 2: createGradeScore() },
    ...more,
  }) as GradeEntry
const scored = (score: string) => ({ status: 'scored', score }) as const

it.each<[string, GradeEntry, GradeEntry | undefined, string[]]>([
  ['a score', entry(scored('88')), entry(scored('55')), ['영어: 내 입력 88 / 100점 / 최신 55 / 100점']],
  [
    'a reason and an opinion',
    entry({ status: 'absent', reason: '여행' }, { comment: '좋아요' }),
    entry({}),
    [
      '영어: 내 입력 결시 / 최신 미입력',
      '영어 사유: 내 입력 여행 / 최신 —',
      '개인 의견: 내 입력 좋아요 / 최신 —',
    ],
  ],
  ['who evaluates', entry({}, { evaluator_id: 7 }), entry({}), ['담당자: 내 입력 김교사 / 최신 —']],
])('shows %s beside the latest', (_, mine, latest, lines) => {
  const words = { subjects, staff: [{ id: 7, name: '김교사' }] }
  // The expected lines leave out the member's name, which is the same prefix for each of them.
  expect(conflictLines(words, entry({}), mine, latest)).toEqual(lines.map((line) => `정하린 · ${line}`))
})

// Without a fourth argument `latest` is undefined, and one warning replaces the list of edits.
it('reports a member who has left the list', () => {
  expect(conflictLines({ subjects }, entry({}), entry(scored('88')))).toEqual([
    '정하린: 현재 목록에서 찾을 수 없습니다. 입력 내용을 별도로 확인해 주세요.',
  ])
})
