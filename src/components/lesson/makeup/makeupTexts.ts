import type { Makeup } from '@/api/lessonMakeups'

export const UNSCHEDULED = '일정 미정'

/** Returns the date and time as "2026-03-04 16:00~16:50". */
export function makeupTimeText({
  date,
  start_time: start,
  end_time: end,
}: Pick<Makeup, 'date' | 'start_time' | 'end_time'>) {
  return date ? `${date} ${start ?? ''}${end ? `~${end}` : ''}` : UNSCHEDULED
}

/** Returns whether the due date has passed without a completed make-up class. */
export const isMakeupOverdue = (
  { status, due_date: due }: Pick<Makeup, 'status' | 'due_date'>,
  today: string,
) => ['pending', 'scheduled', 'missed'].includes(status) && !!due && due < today
