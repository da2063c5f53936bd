/*
 * Checks which reason `notHeldText` gives for a lesson on a day, with rows of lesson, day and
 * expected text. An empty text means that nothing speaks against the day; the first and last day
 * of a period both give it.
 */
import { expect, it } from 'vitest'
import { daysLater, todayInSeoul } from '@/utils/dates'
import { notHeldText } from './lessons'

/**
 * Closed lessons are judged against the current day, so their rows need a computed date: a
 * cancelled lesson gives its message today, but '' for yesterday.
 */
const today = todayInSeoul()
it.each<[Parameters<typeof notHeldText>[0], string, string]>([
  [{ start_day: '2026-03-02', end_day: '2026-06-30' }, '2026-03-01', '2026.03.02에 시작하는 수업입니다.'],
  [{ start_day: '2026-03-02', end_day: '2026-06-30' }, '2026-03-02', ''],
  [{ start_day: '2026-03-02', end_day: '2026-06-30' }, '2026-06-30', ''],
  [{ state: 'completed', end_day: '2026-06-30' }, '2026-07-01', '2026.06.30에 끝난 수업입니다.'],
  [{ state: 'completed' }, today, '종료한 수업입니다.'],
  [{ state: 'cancelled', end_day: daysLater(today, 9) }, today, '취소한 수업입니다.'],
  [{ state: 'cancelled' }, daysLater(today, -1), ''],
  [{ schedule_mode: 'dates', dates: ['2026-03-07'] }, '2026-03-07', ''],
  [
    { schedule_mode: 'dates', dates: ['2026-03-07'] },
    '2026-03-14',
    '2026.03.14에는 진행하지 않는 수업입니다.',
  ],
  [{}, today, ''],
])('says of %j on %s: "%s"', (lesson, day, text) => expect(notHeldText(lesson, day)).toBe(text))
