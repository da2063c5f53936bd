/*
 * Renders one report and compares its headings and paragraphs with the expected texts, in the
 * order in which they appear. A complete sample report serves as the base, and each test replaces
 * the parts it is about.
 */
import { expect, it } from 'vitest'
import { useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import type { MemberReport } from '../records'
import ReportSheet from './ReportSheet.vue'

useLocalServer()
const report: MemberReport = {
  title: '3월 회원 리포트',
  center_name: '한빛 태권도',
  source_lessons: [],
  name: '정하린',
  member_number: '0012',
  start: '2026-03-01',
  end: '2026-03-31',
  evaluator: '',
  sections: {
    grades: { title: '성적', basis: '공개한 성적', summary: [], records: [] },
    attendance: {
      title: '출결',
      basis: '출석부',
      summary: ['출석 8회', '결석 1회'],
      records: [{ date: '2026-03-04', title: '결석', lines: ['감기'] }],
    },
  },
  summary: '',
}
const read = async (more: Partial<MemberReport> = {}) => {
  // A part in `more` replaces the whole part of the sample: passing `sections` with attendance
  // alone leaves no grades.
  await mountApp(ReportSheet, { result: { ...report, ...more } })
  return [...document.querySelectorAll('article :is(h2, h3, p)')].map((one) =>
    one.textContent.replace(/\s+/g, ' ').trim(),
  )
}

it('shows the sections in the given order, and says where nothing was recorded', async () => {
  // Grades have neither summary nor records, so the notice appears. The empty teacher, lessons and
  // closing summary leave no text at all, not even a separator after the period.
  expect(await read()).toEqual([
    '3월 회원 리포트',
    '한빛 태권도',
    '정하린 0012',
    '2026-03-01 ~ 2026-03-31',
    '성적',
    '공개한 성적',
    '해당 기간 기록 없음',
    '출결',
    '출석부',
    '출석 8회 · 결석 1회',
    '2026-03-04 · 결석',
    '감기',
  ])
})

it('shows full attendance as a summary without days, and doesn’t call it unrecorded', async () => {
  const section = { title: '출결', basis: '출석부', summary: ['출석 10회'], records: [] }
  // Skips the title, center, member and period, which are the first four texts.
  expect((await read({ sections: { attendance: section } })).slice(4)).toEqual([
    '출결',
    '출석부',
    '출석 10회',
  ])
})

it('shows lessons, teacher and summary if available', async () => {
  const texts = await read({
    source_lessons: [{ title: '유아부' }, { title: '초등부' }],
    evaluator: '박강사',
    sections: [],
    summary: '잘했습니다.',
  })
  // Checks that these texts are present, whatever their order and whatever else is shown.
  expect(texts).toEqual(
    expect.arrayContaining([
      '수업: 유아부, 초등부',
      '2026-03-01 ~ 2026-03-31 · 박강사',
      '선생님 총평',
      '잘했습니다.',
    ]),
  )
})
