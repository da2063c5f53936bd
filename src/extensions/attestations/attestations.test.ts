/*
 * Checks the pure functions behind the certificates without a server or a page: building and
 * validating the request, the rights to issue, dates and file names. Most cases start from one
 * valid form and change only the fields in question.
 */
import { expect, it } from 'vitest'
import { todayInSeoul, daysLater } from '@/utils/dates'
import {
  normalizeAttestationRequest,
  validateAttestationRequest,
  type AttestationForm,
} from './attestationRequest'
import {
  attestationPdfFile,
  canIssueAttestationKind,
  formatAttestationDate,
  type AttestationRecord,
} from './records'

const today = todayInSeoul()
/**
 * Valid as it stands, but with spaces around the purpose and unsorted ids, so that normalising has
 * something to do.
 */
const form = (changes: Partial<AttestationForm> = {}): AttestationForm => ({
  kind: 'tuition',
  person_id: '7',
  purpose: ' 기관 제출용 ',
  reference_date: today,
  period_start: '2026-03-01',
  period_end: '2026-03-31',
  selected_detail_ids: ['12', '3', '7'],
  ...changes,
})

it('sends only the fields that the kind of certificate uses', () => {
  expect(normalizeAttestationRequest(form())).toEqual({
    kind: 'tuition',
    person_id: '7',
    purpose: '기관 제출용',
    period_start: '2026-03-01',
    period_end: '2026-03-31',
    selected_detail_ids: [3, 7, 12],
  })
  // The form still holds a period and payment ids here; they must not reach the server for this
  // kind.
  expect(normalizeAttestationRequest(form({ kind: 'enrollment' }))).toEqual({
    kind: 'enrollment',
    person_id: '7',
    purpose: '기관 제출용',
    reference_date: today,
  })
})

// Each case lists all expected problems, so an extra one fails too. A purpose of 100 characters
// passes and 101 doesn't. The period from three days ahead to one day ahead is both reversed and
// in the future, and the reversal is reported.
it.each<[Partial<AttestationForm>, object]>([
  [{}, {}],
  [
    { kind: 'employment', person_id: '', purpose: '  ' },
    { person_id: '발급 대상을 선택해 주세요.', purpose: '제출 용도를 입력해 주세요.' },
  ],
  [{ purpose: '가'.repeat(100) }, {}],
  [{ purpose: '가'.repeat(101) }, { purpose: '제출 용도는 100자 이내로 입력해 주세요.' }],
  [{ period_end: '' }, { period: '납입 기간의 시작일과 종료일을 선택해 주세요.' }],
  [
    { period_start: daysLater(today, 3), period_end: daysLater(today, 1) },
    { period: '종료일은 시작일보다 빠를 수 없습니다.' },
  ],
  [{ period_end: daysLater(today, 1) }, { period: '납입 기간은 오늘까지 선택할 수 있습니다.' }],
  [{ selected_detail_ids: [] }, { selected_detail_ids: '증명서에 포함할 납입 내역을 선택해 주세요.' }],
  [
    { kind: 'enrollment', reference_date: daysLater(today, -1) },
    { reference_date: '현재 재원·재직 상태는 오늘을 기준으로 확인할 수 있습니다.' },
  ],
])('validates the input with %j', (changes, problems) =>
  expect(validateAttestationRequest(form(changes))).toEqual(problems),
)

it('does not allow issuing without the right to view', () => {
  // Members may be issued for but not viewed, which must block tuition; the full staff rights
  // neither help there nor allow an unknown kind.
  const rights = { member_view: false, member_issue: true, staff_view: true, staff_issue: true }
  expect(canIssueAttestationKind(rights, 'tuition')).toBe(false)
  expect(canIssueAttestationKind(rights, 'employment')).toBe(true)
  expect(canIssueAttestationKind(rights, 'other')).toBe(false)
})

// A time is converted to Seoul, nine hours ahead of UTC: 20:00 on 31 December is 05:00 on 1
// January. A plain date stays as it is, and unreadable input gives a dash.
it.each([
  ['2026-03-05', '2026.03.05'],
  ['2026-12-31T20:00:00Z', '2027.01.01'],
  ['', '—'],
  ['soon', '—'],
])('formats %j as %s', (value, text) => expect(formatAttestationDate(value)).toBe(text))

it('marks the file name of a voided certificate, whoever voided it', () => {
  const record = {
    number: 'A-1',
    person_name: '김하나',
    kind: 'tuition',
    status: 'issued',
  } as AttestationRecord
  expect(attestationPdfFile(record, 'issued').filename).toBe('A-1_김하나_교육비 납입 증명서.pdf')
  // The record still says "issued", as on a page loaded before the voiding. The status passed
  // separately has to win, or the file would look valid.
  expect(attestationPdfFile(record, 'voided')).toMatchObject({
    voided: true,
    filename: '취소원본_A-1_김하나_교육비 납입 증명서.pdf',
  })
})
