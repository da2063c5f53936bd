import type { BoardingLogEntry } from '@/api/transport'
import type { TableColumn } from '@/core/tableTypes'
import { timestampOf, seoulTime } from '@/utils/dates'

/** Returns a log entry with the values that the table shows and sorts by. */
export function logRow(entry: BoardingLogEntry, index: number) {
  const { boarding_time, off_time, sent_boarding_alert, sent_off_alert } = entry
  return {
    ...entry,
    id: entry.id ?? `${entry.date || 'transport'}-${index}`,
    photo_url: entry.member_photo || entry.photo_url || entry.member?.photo_url || '',
    boarding_time: written(boarding_time),
    off_time: written(off_time),
    /** Value by which the column of notifications is sorted: those about boarding count more than those about getting off. */
    alerts: (sent_boarding_alert ? 10 : 0) + (sent_off_alert ? 1 : 0),
    boardedAt: instant(boarding_time),
    leftAt: instant(off_time),
  }
}
export type LogRow = ReturnType<typeof logRow>

const written = (time?: string | null) => seoulTime(time).replace('T', ' ') || '-'
const instant = (time?: string | null) => timestampOf(time) || 0

export const logColumns = (memberTitle: string): TableColumn<LogRow>[] => [
  { accessorKey: 'photo_url', header: '사진', cellType: 'photo' },
  { accessorKey: 'date', header: '날짜', sortable: true },
  { accessorKey: 'member_name', header: memberTitle, sortable: true },
  { accessorKey: 'vehicle_name', header: '차량', sortable: true },
  {
    accessorKey: 'boarding_time',
    header: '탑승 시간',
    class: 'whole-time',
    sortable: true,
    sortFunction: (a, b) => a.boardedAt - b.boardedAt,
  },
  {
    accessorKey: 'off_time',
    header: '하차 시간',
    class: 'whole-time',
    sortable: true,
    sortFunction: (a, b) => a.leftAt - b.leftAt,
  },
  {
    accessorKey: 'alerts',
    header: '알림',
    sortable: true,
    sortFunction: (a, b) => a.alerts - b.alerts,
    exportValue: ({ alerts }) => alertLabels(alerts).join(', ') || '없음',
  },
]
export const alertLabels = (alerts: number) => [
  ...(alerts >= 10 ? ['탑승'] : []),
  ...(alerts % 10 ? ['하차'] : []),
]
