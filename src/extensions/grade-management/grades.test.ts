/*
 * Checks the one-line text of a score and the choice of exam fields that are sent to the server.
 */
import { expect, it } from 'vitest'
import { createGradeExam, formatGradeScore, pickGradeExamPayload } from './grades'
import type { GradeScore } from './records'

// A score of "0" counts as entered, while an absent member's leftover 3 stays hidden.
// "constructor" exists on every plain object, so it must not be found as a label.
it.each<[Partial<GradeScore> | undefined, string]>([
  [{ status: 'scored', score: '0' }, '0 / 50점'],
  [{ status: 'scored', score: '45', grade: 'A' }, '45 / 50점 · A'],
  [{ status: 'scored', score: null, grade: 'A' }, 'A'],
  [{ status: 'scored', score: '', grade: '', percentile: '3' }, '입력 중'],
  [{ status: 'absent', score: '3' }, '결시'],
  [{ status: 'constructor' as never }, '미입력'],
  [undefined, '미입력'],
])('formats %o as %s', (score, text) => expect(formatGradeScore({ max: '50' }, score)).toBe(text))

it('sends only the editable fields of an exam', () => {
  const exam = createGradeExam({ today: '2026-12-30', membership_id: 4 })
  const sent = pickGradeExamPayload({ ...exam, owner_id: null, id: '7', revision: 2 })
  expect(sent).toEqual({ ...exam, owner_id: '' })
})
