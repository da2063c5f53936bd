import { expect, test } from 'vitest'
import type { PlatformNotice } from '@/api/platformNotices'
import { isDelivering, pushProblem, pushText } from './noticeDelivery'

const notice = (values: Partial<PlatformNotice>): PlatformNotice => ({
  id: 1,
  title: '',
  content: '',
  send_push: true,
  ...values,
})

test.each<[Partial<PlatformNotice>, string, boolean]>([
  [{ send_push: false, delivery: { preparing: true } }, '보내지 않음', false],
  [{ delivery: { preparing: true } }, '발송 준비 중', true],
  [{ delivery: { status: 'pending' } }, '발송 준비 중', true],
  [{ delivery: { sent: 10, pending: 2 } }, '10명 처리 · 2명 대기', true],
  [{ delivery: { sent: 12, skipped: 3 } }, '12명 처리 · 3명 제외', false],
  [{ delivery: null }, '0명 처리', false],
  [{ status: 'ended', delivery: { sent: 40, pending: 2 } }, '40명 처리 · 게시 종료', false],
  [{ ended_at: '2026-03-01T00:00:00Z', delivery: { sent: 40 } }, '40명 처리 · 게시 종료', false],
])('pushes of %j: %s', (values, text, isUnderWay) => {
  expect([pushText(notice(values)), isDelivering(notice(values))]).toEqual([text, isUnderWay])
})

test.each([
  [{ failed: 1, unknown: 2 }, '실패 1명 · 결과 미확인 2명'],
  [{ unknown: 2 }, '결과 미확인 2명'],
])('tells whom %j has not reached', (delivery, parts) => {
  expect(pushProblem(notice({ delivery }))).toBe(
    `휴대폰 푸시 ${parts}. 대상자는 알림함에서 내용을 확인할 수 있습니다.`,
  )
  expect(pushProblem(notice({ delivery: { sent: 3 } }))).toBe('')
})
