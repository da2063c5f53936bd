/*
 * Checks the texts for changes in the grade history: the fields and scores of an event, and the
 * differences from a previous exam. The exam has a single subject, so an answer for another id
 * stands for one that was removed.
 */
import { expect, it } from 'vitest'
import { historyChangeLines } from './gradeHistory'
import { createGradeScore, createGradeSubject } from './grades'
import { changeLines } from './history'
import type { GradeHistoryEvent, GradeHistoryRow } from './records'

const exam = { subjects: [{ ...createGradeSubject(), id: '1', name: '영어' }] }
const score = (text: string) => ({ ...createGradeScore(), status: 'scored' as const, score: text })
const lines = (before: GradeHistoryEvent['data']['before'], after: GradeHistoryEvent['data']['after']) =>
  historyChangeLines(exam, { id: 1, action: '', actor: '', at: '', data: { before, after } })

// `state` comes first in the input but last among the fields in the result, the equal title is
// skipped, and subject 9 has no line because the exam lacks it.
it('lists only changed fields, in their fixed order', () => {
  expect(
    lines(
      { comment: '', title: '같은 이름', state: 'draft', answers: { 1: score('8') } },
      {
        state: 'closed',
        comment: '잘했어요',
        title: '같은 이름',
        answers: { 1: score('80'), 9: score('removed subject') },
      },
    ),
  ).toEqual(['개인 의견: — → 잘했어요', '상태: 입력 중 → 입력 마감', '영어: 8 / 100점 → 80 / 100점'])
  expect(lines(undefined, { answers: { 1: score('5') } })).toEqual(['영어: 미입력 → 5 / 100점'])
  // Without `after` there is nothing to compare, so even a title in `before` gives no line.
  expect(lines({ title: '삭제' }, undefined)).toEqual([])
})

it.each([
  [8.310000000000002, '+8.31점'],
  [-0.5, '-0.5점'],
])('formats a difference of %d without floating-point errors', (delta, text) => {
  const comparison = [{ subject_id: '1', delta, previous_title: '3월' }]
  expect(changeLines({ result: exam, comparison } as GradeHistoryRow)).toEqual([`영어: ${text}`])
})
