import { expect, test } from 'vitest'
import { sortTableRows, tableSearchTexts } from '@/utils/tableRows'
import { HISTORY_COLUMNS, toHistoryRow } from './messageHistory'

test.each([
  [
    {
      send_type: 'KAKAO',
      alert_type: 'grade',
      tel: '01012345678',
      is_success: true,
      sent_at: '2026-03-05T00:07:00Z',
    },
    ['알림톡', 'grade', '01012345678', '발송 접수', '2026.03.05 09:07', 'bg-success'],
  ],
  [
    {
      member_name: '김하늘',
      phone_number: '01012345678',
      alert_type: 'leave',
      sent_at: '2026-13-05T10:11:12',
    },
    ['-', '하원', '김하늘', '실패', '2026-13-05 10:11', 'bg-error'],
  ],
  [
    { is_success: true, reservation_status: 'cancelled', reservation_status_display: '예약 취소' },
    ['-', '-', '-', '예약 취소', '-', 'bg-accented'],
  ],
])('shows %o', (entry, shown) => {
  const row = toHistoryRow(entry, 0)
  expect([row.send_type, row.alert_type, row.recipient, row.is_success, row.sent_at, row.marker]).toEqual(
    shown,
  )
})

test('sorts by time, with unsent messages as the oldest', () => {
  const times = ['2026-03-05T09:00:00+09:00', null, '2026-03-05T00:30:00Z']
  const rows = times.map((sent_at, id) => toHistoryRow({ id, sent_at }, id))
  const column = HISTORY_COLUMNS.find(({ accessorKey }) => accessorKey === 'sent_at')!
  expect(sortTableRows(rows, column, true).map(({ key }) => key)).toEqual([2, 0, 1])
})

test('finds messages by phone number in either format, even if the entry has a name', () => {
  const row = toHistoryRow({ member_name: '김하늘', phone_number: '01012345678' }, 0)
  const text = tableSearchTexts([row], HISTORY_COLUMNS).get(row)
  expect(text).toContain('010-1234-5678')
  expect(text).toContain('01012345678')
})
