import type { Makeup, MakeupAction, MakeupHistoryEntry, MakeupStatus } from '../../src/api/lessonMakeups'
import type { Call } from '../core/server'
import { table } from '../core/store'
import { attendance } from './attendance'
import { canAccess } from './centers'
import { employees } from './employees'
import { lessons } from './lessons'
import { members } from './members'

export interface MakeupRow {
  id: number
  revision: number
  /** The recorded absence. */
  source_id: number
  target_lesson_id: number
  status: MakeupStatus
  date: string | null
  start_time: string | null
  end_time: string | null
  instructor_id: number | null
  due_date: string | null
  note: string
  attendance_status: string
  history: MakeupHistoryEntry[]
}

/** Sample make-up classes in every state, one of them with a long history. */
export const makeups = table<MakeupRow>('makeups', (make) => {
  const absences = make
    .rows(attendance)
    .rows.filter(({ lesson_id, status }) => lesson_id === 2 && status === '결석')
    .filter((row, index, all) => row.member_id !== all[index - 1]?.member_id)
  const titles = new Map(make.rows(lessons).rows.map(({ id, title }) => [id, title]))
  const at = (day: number, lesson = 2) => ({
    target_lesson_id: lesson,
    date: make.day(day),
    start_time: lesson === 2 ? '18:00' : '19:00',
    end_time: lesson === 2 ? null : '19:50',
  })
  const samples: (Partial<MakeupRow> & { steps?: [MakeupAction, string?][] })[] = [
    { status: 'pending' },
    {
      status: 'pending',
      due_date: make.day(-4),
      note: '어머니와 통화: 시험이 끝나면 날짜를 정하기로 했습니다.',
    },
    { ...at(3), status: 'scheduled', instructor_id: 1, due_date: make.day(20) },
    { ...at(5, 3), status: 'scheduled', instructor_id: 1, due_date: make.day(0) },
    { ...at(-2), status: 'completed', attendance_status: '지각', steps: [['save'], ['attendance']] },
    { ...at(-1, 3), status: 'missed', attendance_status: '결석', due_date: make.day(-1) },
    {
      status: 'cancelled',
      due_date: make.day(-9),
      steps: Array.from({ length: 6 }, (_, i) => [
        ['save'] as [MakeupAction],
        ['cancel', i ? '일정이 다시 맞지 않음' : '이사로 이용을 종료합니다.'] as [MakeupAction, string],
      ]).flat(),
    },
  ]
  return samples.slice(0, absences.length).map(({ steps = [['save']], ...values }, index) => {
    const row = {
      revision: steps.length,
      target_lesson_id: 2,
      status: 'pending' as const,
      date: null,
      start_time: null,
      end_time: null,
      instructor_id: null,
      due_date: null,
      note: '',
      attendance_status: '',
      ...values,
      id: index + 1,
      source_id: absences[index]!.id,
    }
    const history = steps.map(([action, reason = ''], step) => ({
      id: step + 1,
      action,
      actor: '김원장',
      created_at: `${make.day(step - steps.length)}T0${step % 10}:30:00Z`,
      detail: { after: { ...row, target_lesson_title: titles.get(row.target_lesson_id) ?? '' }, reason },
    }))
    return { ...row, history: history.toReversed() }
  })
})

/**
 * Returns a function that converts a make-up class to the client's format, with the current names of
 * people and lessons.
 */
export function shownMakeup(call: Call) {
  const lessonTitle = (lesson: number) => call.rows(lessons).rows.find(({ id }) => id === lesson)?.title ?? ''
  return ({ history: _history, source_id, ...row }: MakeupRow): Makeup & { source_lesson_id: number } => {
    const absence = call.rows(attendance).get(source_id)
    return {
      ...row,
      source_date: absence.date,
      source_lesson_id: absence.lesson_id,
      source_lesson_title: lessonTitle(absence.lesson_id),
      member_name: call.rows(members).rows.find(({ id }) => id === absence.member_id)?.name ?? '',
      target_lesson_title: lessonTitle(row.target_lesson_id),
      instructor_name: call.rows(employees).rows.find(({ id }) => id === row.instructor_id)?.name ?? '',
      can_change_schedule: canAccess(call, 'lessons', 'manage'),
    }
  }
}
