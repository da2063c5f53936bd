import { expect, it } from 'vitest'
import { alertLabels, logColumns, logRow } from './boardingLog'

it('reads incomplete records, and sorts by time and alerts', () => {
  const rows = [
    {
      date: '2026-03-04',
      boarding_time: '2026-03-04T05:20:07Z',
      sent_boarding_alert: true,
      sent_off_alert: true,
    },
    { date: '2026-03-04', off_time: 'soon', sent_off_alert: true, member: { photo_url: 'a.png' } },
    { boarding_time: '2026-03-04T14:19:00+09:00', sent_boarding_alert: true },
    {},
  ].map(logRow)
  expect(rows.map(({ id, boarding_time, off_time }) => [id, boarding_time, off_time])).toEqual([
    ['2026-03-04-0', '2026-03-04 14:20:07', '-'],
    ['2026-03-04-1', '-', '-'],
    ['transport-2', '2026-03-04 14:19:00', '-'],
    ['transport-3', '-', '-'],
  ])
  const sortedBy = (key: string) => {
    const { sortFunction } = logColumns('회원').find(({ accessorKey }) => accessorKey === key)!
    return rows.toSorted(sortFunction).map((row) => rows.indexOf(row))
  }
  expect([sortedBy('alerts'), sortedBy('boarding_time')]).toEqual([
    [3, 1, 2, 0],
    [1, 3, 2, 0],
  ])
  expect(rows.map(({ alerts }) => alertLabels(alerts))).toEqual([['탑승', '하차'], ['하차'], ['탑승'], []])
})
