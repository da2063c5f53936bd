import { expect, it } from 'vitest'
import { createGradeSubject } from './grades'
import type { GradeSubject } from './records'
import {
  changeMinimum,
  changeMode,
  createBands,
  currentBands,
  splitGrades,
  subjectProblems,
  subjectsToSave,
} from './subjects'

const subject = (more: Partial<GradeSubject> = {}) => ({ ...createGradeSubject(), name: '영어', ...more })
const told = (bands: GradeSubject['bands']) => bands.map(({ grade, min }) => `${grade}${min}`).join(' ')

it('removes grades and bands that the grading mode doesn’t use', () => {
  const graded = subject({ mode: 'both' })
  graded.bands = createBands(graded)
  expect(told(graded.bands)).toBe('A B C0')
  changeMode(graded, 'score')
  expect(graded).toMatchObject({ mode: 'score', grades: [], bands: [] })
  changeMode(graded, 'both')
  expect(graded).toMatchObject({ grades: ['A', 'B', 'C'], bands: [] })
  const own = subject({ mode: 'both', grades: ['1', '2'], bands: [{ grade: '1', min: '50' }] })
  changeMode(own, 'grade')
  expect(own).toMatchObject({ grades: ['1', '2'], bands: [] })
})

it.each([
  ['academy', { extra_fields: [], bands: [{ grade: 'A', min: '0' }] }],
  ['school', { extra_fields: ['percentile'], bands: [] }],
] as const)('saves only what fits the kind of exam: %s', (kind, saved) => {
  const own = subject({ grades: ['A'], extra_fields: ['percentile'], bands: [{ grade: 'A', min: '0' }] })
  expect(subjectsToSave({ kind, subjects: [own] })).toEqual([{ ...own, ...saved }])
})

it('keeps minimums by position when the grades change', () => {
  const renamed = subject({
    mode: 'both',
    bands: [...'ABC'].map((grade, at) => ({ grade, min: `${90 - at * 45}` })),
  })
  renamed.grades = splitGrades('수, 우,미 , ')
  expect(told(currentBands(renamed))).toBe('수90 우45 미0 ')
  changeMinimum(renamed, 3, '0')
  expect(told(renamed.bands)).toBe('수90 우45 미0 0')
  renamed.grades = ['수']
  expect(told(currentBands(renamed))).toBe('수90')
  expect(currentBands(subject())).toEqual([])
})

it.each([
  ['a new one with a name', {}, true],
  ['no name', { name: ' ' }, false],
  ['nothing to reach', { max: '0' }, false],
  ['no full score', { max: '' }, false],
  ['which grades have no use for', { max: '', mode: 'grade' }, true],
  ['the smallest', { max: '0.01' }, true],
  ['too fine', { max: '10.005' }, false],
  ['too much', { max: '100000.01' }, false],
  ['no number', { max: '1e2' }, false],
  ['a minimum left open', { bands: [{ grade: 'A', min: '' }] }, true],
  ['a minimum above the full score', { bands: [{ grade: 'A', min: '100.5' }] }, false],
  ['a minimum below nothing', { bands: [{ grade: 'A', min: '-1' }] }, false],
] as [string, Partial<GradeSubject>, boolean][])('%s', (_case, more, isFine) => {
  expect(
    Object.values(subjectProblems(subject(more)))
      .flat()
      .every((problem) => !problem),
  ).toBe(isFine)
})
