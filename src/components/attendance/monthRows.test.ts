import { expect, it } from 'vitest'
import { cardLines, exportColumns, hasDate, monthCell, monthRow, tableLines } from './monthRows'

const row = monthRow({
  id: 7,
  records: { '2026-03-02': '지각', '2026-03-04': '결석', '2026-03-06': '조퇴' },
  // First marked as present by mistake, then corrected.
  attendance_times: { '2026-03-02': '2026-03-02T08:12:00Z', '2026-03-04': '2026-03-04T17:01:00' },
  leave_times: {
    '2026-03-02': '2026-03-02T18:00:00',
    '2026-03-04': '2026-03-04T18:00:00',
    '2026-03-06': '2026-03-06T17:30:00',
  },
  reasons: { '2026-03-04': '병원' },
  reservation_dates: { '2026-03-05': '18:00' },
})

it.each([
  ['2026-03-02', '지각 17:12|하원 18:00', '지각 17:12|하원 18:00', '지각 17:12 / 하원 18:00'],
  ['2026-03-04', '결석', '결석', '결석 / (병원)'],
  ['2026-03-05', '예약|18:00', '예약', '-'],
  ['2026-03-06', '조퇴|하원 17:30', '하원 17:30', '조퇴 / 하원 17:30'],
  ['2026-03-09', '-', '-', '-'],
])('describes %s in a table, on a card and in a file', (date, table, card, file) => {
  const cell = monthCell(row, date)
  const column = exportColumns([date]).at(-1)!
  expect([tableLines(cell).join('|'), cardLines(cell).join('|'), column.exportValue!(row)]).toEqual([
    table,
    card,
    file,
  ])
})

it('counts the statuses of a month, and finds a member by either ID', () =>
  expect(row).toMatchObject({
    member_id: '7',
    present_count: 0,
    late_count: 1,
    early_leave_count: 1,
    absent_count: 1,
  }))

it('shows reserved dates only for members who reserved them or came', () => {
  const reserved = new Set(['2026-03-04', '2026-03-05', '2026-03-09'])
  const dates = ['2026-03-02', '2026-03-04', '2026-03-05', '2026-03-09']
  expect(dates.map((date) => hasDate(row, date, reserved))).toEqual([true, true, true, false])
})
