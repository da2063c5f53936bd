import { expect, it } from 'vitest'
import { createGradeScore, createGradeSubject } from './grades'
import type { GradeEntry, GradeScore, GradeScoreStatus } from './records'
import {
  clearingQuestion,
  earnedGrade,
  regradedText,
  typeGradeValue,
  withPresentGrades,
  type GradeValueField,
} from './scoreEntry'

const BANDS = [
  { grade: 'A', min: '90' },
  { grade: 'B', min: '80' },
  { grade: 'C', min: '' },
]

it.each([
  ['85', 'B'],
  ['90', 'A'],
  ['79.5', 'C'],
  ['-1', ''],
  ['8o', ''],
  [' ', ''],
  [null, ''],
])('gives a score of %j the grade %j', (score, grade) => {
  expect(earnedGrade(BANDS, score)).toBe(grade)
})

it('checks the bands in their order, not by their minimums', () => {
  expect(earnedGrade(BANDS.toReversed(), '95')).toBe('C')
})

const scored: Partial<GradeScore> = { status: 'scored', score: '85', grade: 'B', reason: '재시험' }
it.each<[string, Partial<GradeScore>, GradeValueField, string, Partial<GradeScore>]>([
  ['a score', {}, 'score', '85', { status: 'scored', score: '85', grade: 'B' }],
  ['a score of 0', {}, 'score', '0', { status: 'scored', score: '0', grade: 'C' }],
  ['an official field alone', {}, 'percentile', '93', { status: 'scored', score: null, percentile: '93' }],
  ['a cleared score', scored, 'score', '', { status: 'missing', score: null, grade: '', reason: '재시험' }],
  [
    'a cleared score beside an official field',
    { ...scored, percentile: '3' },
    'score',
    '',
    { status: 'scored', grade: '' },
  ],
])('updates grade and status after an edit: %s', (_name, before, field, text, after) => {
  const score = typeGradeValue({ bands: BANDS }, { ...createGradeScore(), ...before }, field, text)
  expect(score).toMatchObject(after)
})

it.each<[string, Partial<GradeScore>, string, string]>([
  ['a score of another band', { score: '85', grade: 'C' }, 'B', '영어 C → B'],
  ['a score of the same band', { score: '85.00', grade: 'B' }, 'B', ''],
  ['a grade that was given without a score', { score: null, grade: 'C' }, 'C', ''],
  ['a score that the exam no longer allows', { score: '120', grade: 'C' }, 'C', ''],
  ['an absence', { status: 'absent', score: null, grade: '' }, '', ''],
])('updates grades to changed bands: %s', (_name, score, grade, text) => {
  const exam = { subjects: [{ ...createGradeSubject(), id: '1', name: '영어', bands: BANDS }] }
  const answers = { 1: { ...createGradeScore(), status: 'scored' as const, ...score } }
  const entry = { id: 'a', answers } as unknown as GradeEntry
  const now = withPresentGrades(exam, entry)
  expect(now.answers[1]!.grade).toBe(grade)
  expect(regradedText(exam, entry, now)).toBe(text)
})

it('keeps a chosen grade if the subject has no bands', () => {
  const chosen = typeGradeValue({ bands: [] }, createGradeScore(), 'grade', 'A')
  expect(typeGradeValue({ bands: [] }, chosen, 'score', '').grade).toBe('A')
  expect(typeGradeValue({ bands: [] }, chosen, 'grade', '')).toEqual(createGradeScore())
})

it.each<[GradeScoreStatus, string]>([
  ['absent', '결시로 바꾸면'],
  ['exempt', '응시 대상 아님으로 바꾸면'],
  ['missing', '미입력으로 바꾸면'],
])('uses the correct Korean particles in the question before %s', (status, words) => {
  expect(clearingQuestion(status)).toBe(`${words} 이 과목에 입력한 점수와 등급을 지웁니다.`)
})
