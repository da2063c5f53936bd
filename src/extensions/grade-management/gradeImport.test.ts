/*
 * Checks how pasted tables become import rows, in the layout with a column for each subject and in
 * the one with a row for each score. Further cases cover the tables that are refused and the limit
 * on rows. The word for "member" is global state, so the cases set it before they read.
 */
import { afterAll, expect, it } from 'vitest'
import { resolveMemberTitle } from '@/core/center/memberTitle'
import { setMemberTitleProvider } from '@/utils/memberTerminology'
import { MOST_IMPORT_ROWS, parseGradeImport } from './gradeImport'
import { createGradeSubject } from './grades'

// Test files share one page, so the provider must be reset.
afterAll(() => setMemberTitleProvider(() => resolveMemberTitle()))

const SUBJECTS = [
  { ...createGradeSubject(), id: '1', name: '영어', mode: 'both' as const },
  { ...createGradeSubject(), id: '2', name: '국어', mode: 'grade' as const },
]
/**
 * Writes a table as text, with "|" between cells and a line break between rows.
 */
const read = (text: string) =>
  parseGradeImport(
    text.split('\n').map((line) => line.split('|')),
    SUBJECTS,
  )

// In the second case the byte order mark and the space in "원생 번호" are ignored. Member 8 has only a
// remark, which belongs to no subject, so no row results; the blank last line is dropped as well.
it.each([
  ['회원번호|영어\n00001| 18 ', [{ member_number: '00001', subject_id: '1', score: '18' }]],
  [
    '\uFEFF원생 번호|영어 등급|비고|영어 점수|국어\n7|A|x|90|B\n8||x||\n ||| ',
    [
      { member_number: '7', subject_id: '1', grade: 'A', score: '90' },
      { member_number: '7', subject_id: '2', grade: 'B' },
    ],
  ],
  ['수련생번호|영어\n1|5', [{ member_number: '1', subject_id: '1', score: '5' }]],
  ['회원번호|과목ID|점수|비고\n1|2||x', [{ member_number: '1', subject_id: '2', score: '' }]],
  ['회원번호|영어\n |  ', []],
])('reads %j', (text, rows) => {
  // Makes "수련생번호" a valid heading, while the fixed names such as "회원번호" keep working.
  setMemberTitleProvider(() => '수련생')
  expect(read(text)).toEqual(rows)
})

it.each([
  ['회원번호|영어', '제목 행과 성적 행을 함께 붙여넣어 주세요.'],
  ['이름|영어\n김|1', '회원번호 열이 필요합니다.'],
  ['회원번호|과목|점수|점수\n1|영어|1|2', '제목 행에 중복된 열이 있습니다.'],
  ['회원번호|영어|영어 점수\n1|1|2', '같은 과목의 점수 또는 등급 열이 중복되었습니다.'],
  ['회원번호|미술\n1|1', '과목 열을 찾을 수 없습니다.'],
])('refuses %j', (text, reason) => {
  setMemberTitleProvider(() => '회원')
  expect(() => read(text)).toThrow(reason)
})

it('refuses more rows than the server accepts', () => {
  // The blank row at the end must not count, or exactly 20,000 filled rows would be refused.
  const rows = (count: number) => [
    ['회원번호', '영어'],
    ...Array.from({ length: count }, () => ['1', '1']),
    [''],
  ]
  expect(parseGradeImport(rows(MOST_IMPORT_ROWS), SUBJECTS)).toHaveLength(MOST_IMPORT_ROWS)
  expect(() => parseGradeImport(rows(MOST_IMPORT_ROWS + 1), SUBJECTS)).toThrow('20,000행')
})
