import { scheduleVisibilityOptions } from '@/api/schedulePresentation'
import { NAMED_COLORS } from '@/utils/namedColors'
import type { TableColumn } from '@/core/tableTypes'
import { dayOf } from '@/utils/dates'
import { clockOf, type CalendarEvent } from './calendarDays'

const VISIBILITIES = scheduleVisibilityOptions()
const visibilityOrder = (value: string) => {
  const at = VISIBILITIES.findIndex((option) => option.value === value)
  return at < 0 ? VISIBILITIES.length : at
}
export const visibilityLabel = (value: string) => VISIBILITIES[visibilityOrder(value)]?.label ?? '-'
export const colorLabel = (color: string) =>
  NAMED_COLORS.find(({ value }) => value === color.toUpperCase())?.label ?? '현재 색상'

/** Returns an event with the values that the list shows, sorts and exports. */
export const scheduleRow = (event: CalendarEvent) => ({
  id: event.id,
  date: dayOf(event.start),
  time: event.allDay ? '종일' : clockOf(event.start),
  title: event.title,
  visibility: event.visibility,
  description: event.content,
  color: event.color,
  repeat: event.group ? '반복' : '-',
  event,
})
export type ScheduleRow = ReturnType<typeof scheduleRow>

const byStart = (a: ScheduleRow, b: ScheduleRow) => a.event.start.localeCompare(b.event.start)
export const scheduleColumns: TableColumn<ScheduleRow>[] = [
  { accessorKey: 'date', header: '날짜', sortable: true },
  { accessorKey: 'time', header: '시간', sortable: true, sortFunction: byStart },
  { accessorKey: 'title', header: '일정명', cellType: 'title', sortable: true },
  {
    accessorKey: 'visibility',
    header: '공개 범위',
    sortable: true,
    sortFunction: (a, b) => visibilityOrder(a.visibility) - visibilityOrder(b.visibility),
    exportValue: ({ visibility }) => visibilityLabel(visibility),
  },
  { accessorKey: 'description', header: '메모', defaultVisible: false },
  {
    accessorKey: 'color',
    header: '색상',
    defaultVisible: false,
    exportValue: ({ color }) => colorLabel(color),
  },
  { accessorKey: 'repeat', header: '반복', sortable: true },
  { accessorKey: 'actions', header: '관리', cellType: 'actions' },
]
