import { expect, it } from 'vitest'
import { eventPeriodText, feeSummaryText, newEventDraft, splitAwards, toEditableEvent } from './events'
import { describeImportRow } from './importRows'

it.each([
  [{ 회원번호: '1012' }, '3행 · 정도윤(1012)', { member_name: '정도윤' }],
  [
    { 회원번호: '1012', 성명: '한가을' },
    '3행 · 정도윤(1012) · 파일에는 한가을',
    { member_name: '정도윤', otherName: '한가을' },
  ],
  [{ 회원번호: '1099', 이름: '김하늘' }, '3행 · 김하늘(1099)'],
  [{ 외부참가자: '이바다' }, '3행 · 이바다'],
  [{ 참가ID: '7', 참가자: '정도윤' }, '3행 · 정도윤(7)'],
])('describes the person of a spreadsheet row: %o', (source, label, more?) => {
  const row = { row: 3, valid: true, source: source as Record<string, string>, ...more }
  expect(describeImportRow(row).label).toBe(label)
})

it.each([
  [null, '2026-10-03', '일정 미정'],
  ['2026-10-03', null, '2026-10-03'],
  ['2026-10-03', '2026-10-03', '2026-10-03'],
  ['2026-10-03', '2026-10-05', '2026-10-03 ~ 2026-10-05'],
])('formats the dates of an event: %s, %s', (start_date, end_date, text) => {
  expect(eventPeriodText({ start_date, end_date })).toBe(text)
})

it.each([
  [{ due: 0 }, '참가비 없음'],
  [{ due: 50_000 }, '미입금 50,000원'],
  [{ due: 50_000, received: 20_000, remaining: 30_000 }, '일부 입금 · 남은 금액 30,000원'],
  [{ due: 50_000, received: 50_000 }, '입금 확인 완료'],
  [{ due: 50_000, received: 50_000, refunded: 50_000 }, '환불 완료 50,000원'],
  [{ due: 50_000, received: 50_000, refunded: 20_000 }, '환불 완료 20,000원 · 남은 입금액 30,000원'],
  [{ due: 50_000, received: 100_000 }, '입금 확인 완료 · 초과 입금 50,000원'],
  [{ due: 50_000, received: 100_000, refunded: 50_000 }, '입금 확인 완료'],
  [{ received: 10_000 }, '초과 입금 10,000원'],
  [{ due: 50_000, received: 50_000, refund_remaining: 20_000 }, '환불 확인 20,000원'],
])('describes what remains to be paid or refunded: %o', (fee, text) => {
  const nothing = { due: 0, refund_due: 0, received: 0, refunded: 0, remaining: 0, refund_remaining: 0 }
  expect(feeSummaryText({ ...nothing, ...fee }).replaceAll('\u00a0', ' ')).toBe(text)
})

it.each([
  [{ due: 50_000, remaining: 50_000 }, '받을 참가비 없음'],
  [{ due: 50_000, received: 50_000 }, '환불 확인 50,000원'],
  [{ due: 50_000, received: 50_000, refunded: 50_000 }, '환불 완료 50,000원'],
  [{ due: 50_000, received: 50_000, refund_due: 20_000, refund_remaining: 20_000 }, '환불 확인 20,000원'],
  [
    { due: 50_000, received: 50_000, refund_due: 20_000, refunded: 20_000 },
    '환불 완료 20,000원 · 남은 입금액 30,000원',
  ],
])('requests no payment after a withdrawal: %o', (fee, text) => {
  const nothing = { due: 0, refund_due: 0, received: 0, refunded: 0, remaining: 0, refund_remaining: 0 }
  expect(feeSummaryText({ ...nothing, ...fee }, true).replaceAll('\u00a0', ' ')).toBe(text)
})

it('splits awards by line or vertical bar and removes duplicates', () => {
  expect(splitAwards('금상\n금상| 인기상 \r\n\n')).toEqual(['금상', '인기상'])
  expect(splitAwards(undefined)).toEqual([])
})

it('edits a copy with all fields set', () => {
  const draft = newEventDraft({ membership_id: 3, today: '2026-10-03' })
  const copy = toEditableEvent({ ...draft, revision: 4, deadline: undefined } as never)
  expect(copy).toEqual({ ...draft, deadline: null })
  copy.divisions[0]!.name = '개인전'
  expect(draft.divisions[0]!.name).toBe('일반 참가')
})
