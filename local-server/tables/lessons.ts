import type { Lesson } from '../../src/api/lessons'
import { table } from '../core/store'

/** Lessons with several times, in each of the older forms, and without days. */
export const lessons = table<Lesson>('lessons', () => [
  { id: 1, title: '유아부', lesson_days: ['월', '수', '금'], lesson_times: ['15:00', '16:00'] },
  {
    id: 2,
    title: '초등부',
    lesson_days: '월, 화, 수, 목, 금',
    time_slots: [{ time: '17:00:00' }, { time: '18:00:00' }],
  },
  { id: 3, title: '품새반', lesson_days: ['화', '목'], time_slots: ['19:00'] },
  {
    id: 4,
    title: '주말 시범단 준비반 (격주 토요일, 대회 참가 예정자만)',
    lesson_days: ['토'],
    lesson_times: [],
  },
  { id: 5, title: '성인 특강', lesson_days: [], lesson_times: [] },
])
