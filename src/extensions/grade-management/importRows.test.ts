import { expect, it } from 'vitest'
import { createGradeScore } from './grades'
import { describeImportRow, type GradeImportVerdict } from './importRows'

const scored = (score: string | null, grade = '') => ({
  ...createGradeScore(),
  status: 'scored' as const,
  score,
  grade,
})
const source = { member_number: '00007', subject_name: '미술' }

it.each<[Partial<GradeImportVerdict>, string, string]>([
  [
    {
      member_name: '김하나',
      subject_name: '영어',
      before: scored('0'),
      after: scored('90', 'A'),
      action: '변경',
    },
    '3행 · 김하나 · 영어',
    '0점 → 90점 · A · 변경',
  ],
  [{ before: null, after: scored(null) }, '3행 · 00007 · 미술', '미입력 → 추가 성적'],
  [
    { source: {}, before: { ...createGradeScore(), status: 'absent' }, after: scored(null, 'B') },
    '3행 · 과목 확인',
    '결시 → B',
  ],
  [
    { valid: false, before: scored('1'), error: '시험에 없는 과목입니다.' },
    '3행 · 00007 · 미술',
    '시험에 없는 과목입니다.',
  ],
])('describes %j', (row, label, detail) => {
  expect(describeImportRow({ row: 3, valid: true, source, ...row })).toEqual({ label, detail })
})
