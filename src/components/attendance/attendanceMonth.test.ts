import { expect, it } from 'vitest'
import type { AttendanceRecord } from '@/api/attendance'
import { readTable } from '@/utils/workbook/readTable'
import { clockTime, monthsLater, monthWorkbook, weeksOf } from './attendanceMonth'

const record = (date: string, more = {}): AttendanceRecord => ({ date, status: '출석', ...more })

it.each([
  ['begins on a Saturday', { year: 2025, month: 3 }, 6, 31, 6],
  ['of a leap year', { year: 2024, month: 2 }, 4, 29, 5],
  ['fills its weeks', { year: 2026, month: 2 }, 0, 28, 4],
])('lays out a month that %s', (_case, month, gaps, days, weeks) => {
  const laidOut = weeksOf(month, [])
  const cells = laidOut.flat()
  expect([cells.findIndex(Boolean), cells.at(-1)?.day, laidOut.length]).toEqual([gaps, days, weeks])
})

it('uses the later of two records of a day', () => {
  const records = [record('2025-03-04'), record('2025-03-04', { status: '지각' }), record('2025-04-04')]
  const recorded = weeksOf({ year: 2025, month: 3 }, records)
    .flat()
    .filter((cell) => cell?.record)
  expect(recorded).toEqual([{ day: 4, record: records[1] }])
})

it.each([
  [{ year: 2025, month: 1 }, -1, { year: 2024, month: 12 }],
  [{ year: 2024, month: 12 }, 1, { year: 2025, month: 1 }],
])('moves from %o by %i', (month, months, moved) => expect(monthsLater(month, months)).toEqual(moved))

it.each([
  ['2025-03-04T09:05:00', '09:05'],
  ['2025-03-04T12:30:00.000Z', '21:30'],
  ['0000-00-00T00:00:00Z', ''],
  [null, ''],
])('reads %s as the time "%s"', (value, time) => expect(clockTime(value)).toBe(time))

it.each([
  [true, '=병원'],
  [false, undefined],
])('exports one month, with reasons: %s', async (showReason, reason) => {
  const records = [
    record('2025-03-14', { status: '지각', time: '2025-03-14T09:12:00', reason: '=병원' }),
    record('2025-02-28'),
    record('2025-03-03', { leave_time: '2025-03-03T11:00:00' }),
    record('2025-03-05', { status: '결석', time: '2025-03-05T17:32:00' }),
  ]
  const { file, name } = await monthWorkbook({ year: 2025, month: 3 }, records, showReason)
  const rows = readTable(new Uint8Array(await file.arrayBuffer()))!
  expect(name).toBe('출결_2025-03.xlsx')
  expect(rows.map((row) => Array.from({ length: 5 }, (_, column) => row[column]?.text))).toEqual([
    ['날짜', '상태', '출석시각', '하원시각', '사유'],
    ['2025-03-14', '지각', '09:12', undefined, reason],
    ['2025-03-03', '출석', undefined, '11:00', undefined],
    ['2025-03-05', '결석', undefined, undefined, undefined],
  ])
})
