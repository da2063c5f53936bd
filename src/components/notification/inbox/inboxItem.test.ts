import { expect, test } from 'vitest'
import type { InboxItem } from '@/api/inbox'
import { channelOf, inboxAge, linkOf, senderOf, titleOf } from './inboxItem'

const UUID = '3F2b8c1e-5d47-4a90-9c36-7e1f0a2b4d51'
const item = (values: Partial<InboxItem>): InboxItem => ({ id: 1, ...values })
const inCenter = (data: object) => ({ center_code: 'SAE501', ...data })

test.each<[string | undefined, object, string | undefined, unknown?]>([
  ['evaluation', inCenter({ entry_id: 12 }), '평가 결과 보기', { code: 'SAE501', entryId: '12' }],
  ['evaluation', inCenter({ entry_id: '012' }), undefined],
  ['evaluation', inCenter({ entry_id: 0 }), undefined],
  ['evaluation', { center_code: 'SAE50', entry_id: 12 }, undefined],
  ['evaluation', { center_code: 'SAE5012', entry_id: 12 }, undefined],
  ['grade', inCenter({ entry_id: UUID }), '성적 결과 보기', { code: 'SAE501', entryId: UUID }],
  ['grade', inCenter({ entry_id: 12 }), undefined],
  ['member_report', inCenter({ entry_id: UUID }), '리포트 보기', { code: 'SAE501', entryId: UUID }],
  ['exam', inCenter({ participant_id: UUID }), '시험 보기', { code: 'SAE501', participantId: UUID }],
  ['attendance', inCenter({ entry_id: 12 }), undefined],
  [undefined, {}, undefined],
])('a notification of %s about %j leads to %s', (alert_type, data, label, params) => {
  const link = linkOf(item({ alert_type, data }))
  expect([link?.label, (link?.to as { params?: unknown })?.params]).toEqual([label, params])
})

test.each([
  [{ lesson_id: 9, member_id: '12' }, '/center/SAE501/lesson/9/applications', { member_id: '12' }],
  [{ lesson_id: '9', member_id: 12 }, '/center/SAE501/lesson/9/applications', {}],
  [{ lesson_id: '9/../../staff', member_id: '12' }, undefined, undefined],
])('a sign-up %j leads to %s', (data, path, query) => {
  const { to } = linkOf(item({ alert_type: 'lesson_registration', data: inCenter(data) })) ?? {}
  expect(to).toEqual(path && { path, query })
})

test('a notice has no link, whatever its data', () => {
  const data = inCenter({ entry_id: 12 })
  expect(linkOf(item({ source: 'platform', alert_type: 'evaluation', data }))).toBeUndefined()
})

test.each([
  [{ title: '', alert_type: 'member_report', send_type: 'kakao' }, '수강생 리포트', '알림', '알림톡'],
  [{ title: '', alert_type: 'exam', send_type: 'fax', sender: '새솔' }, 'exam', '새솔', 'fax'],
  [{ title: '', alert_type: 'constructor' }, 'constructor', '알림', '알림'],
  [{ kind: 'platform', title: '점검', sender: '남' }, '점검', '오르베나', '알림'],
  [{}, '알림', '알림', '알림'],
])('%j is called %s, from %s, by %s', (values, title, sender, channel) => {
  const one = item(values)
  const memberText = (text: string) => text.replace('회원', '수강생')
  expect([titleOf(one, memberText), senderOf(one), channelOf(one)]).toEqual([title, sender, channel])
})

test.each([
  [undefined, '-'],
  ['bald', '-'],
  ['2026-03-10T12:05:00+09:00', '방금'],
  ['2026-03-10T11:01:00+09:00', '59분 전'],
  ['2026-03-09T12:00:01+09:00', '23시간 전'],
  ['2026-03-03T12:00:01+09:00', '6일 전'],
  ['2026-03-01T16:00:00Z', '2026-03-02'],
])('what came at %s came %s', (time, text) =>
  expect(inboxAge(time, Date.parse('2026-03-10T12:00:00+09:00'))).toBe(text),
)
