import type {
  MemberReport,
  MemberReportBatch,
  MemberReportEntry,
  MemberReportSource,
  ReportHistoryEvent,
  ReportKind,
  ReportSources,
} from '../../src/extensions/member-reports/records'
import type { GradeScore } from '../../src/extensions/grade-management/records'
import { reportMonthPeriod } from '../../src/extensions/member-reports/period'
import { ATTENDANCE_STATES } from '../../src/api/attendanceStates'
import { seoulDate } from '../../src/utils/dates'
import type { Call } from '../core/server'
import type { Row, Table, TableDef } from '../core/store'
import { table } from '../core/store'
import { uuidOf } from '../core/uuid'
import { assignments, submissions } from './assignments'
import { attendance } from './attendance'
import { canAccess, centerName, isBound } from './centers'
import { employeeOf } from './employees'
import { entries as evaluationEntries } from './evaluations'
import { evaluatorNames, inLesson } from './extensions'
import { gradeEntries } from './grades'
import { lessons } from './lessons'
import { members, type MemberRecord } from './members'

type Rows = <T extends Row>(def: TableDef<T>) => Table<T>
interface Period {
  start: string
  end: string
}

type BatchRow = Omit<MemberReportBatch, 'id' | 'counts' | 'source_lessons' | 'can_manage'> & {
  id: number
  lesson_ids: number[]
}
export type EntryRow = Pick<
  MemberReportEntry,
  'member_id' | 'revision' | 'state' | 'summary' | 'included' | 'evaluator_id' | 'published_at' | 'published'
> & {
  id: number
  batch: number
  published_revision?: number
  collected_at: string
  sections: Record<ReportKind, Omit<MemberReportSource, 'available'>>
}

const grouped = <T, Key>(rows: T[], keyOf: (row: T) => Key) => {
  const groups = new Map<Key, T[]>()
  for (const row of rows) groups.set(keyOf(row), [...(groups.get(keyOf(row)) ?? []), row])
  return groups
}

const markOf = (answer?: GradeScore) => {
  if (answer?.status !== 'scored') return '—'
  return [answer.score && `${answer.score}점`, answer.grade].filter(Boolean).join(' ')
}

/** Gathers what the centre has recorded about a member in a period. */
export function createGatherer(rows: Rows) {
  const visits = grouped(rows(attendance).rows, ({ member_id }) => member_id)
  const handedIn = new Set(rows(submissions).rows.map(({ assignment, member }) => `${assignment} ${member}`))
  const assessed = grouped(
    rows(evaluationEntries).rows.filter(({ published }) => published),
    ({ member_id }) => member_id,
  )
  const graded = grouped(
    rows(gradeEntries).rows.filter(({ published }) => published),
    ({ member_id }) => member_id,
  )
  return (
    member: MemberRecord,
    { start, end, lesson_ids }: Period & Pick<BatchRow, 'lesson_ids'>,
  ): EntryRow['sections'] => {
    const isWithin = (date: string) => date >= start && date <= end
    const chosen = new Set(lesson_ids.map(Number))
    const days = (visits.get(member.id) ?? []).filter(
      ({ date, lesson_id }) => isWithin(date) && (!chosen.size || chosen.has(lesson_id)),
    )
    const count = (wanted: string) => days.filter(({ status }) => status === wanted).length
    const absences = days.filter(({ status }) => !['출석', '미선택'].includes(status ?? ''))
    const homework = rows(assignments).rows.filter(
      ({ lesson, due_date }) =>
        due_date && isWithin(seoulDate(new Date(due_date))) && inLesson(member, lesson),
    )
    const done = homework.filter(({ id }) => handedIn.has(`${id} ${member.id}`)).length
    const exams = (graded.get(member.id) ?? []).filter(({ published }) => isWithin(published!.date))
    const results = (assessed.get(member.id) ?? []).filter(({ published }) => isWithin(published!.date))
    return {
      attendance: {
        title: '출결',
        basis: `보고 기간의 출석부 기록(${chosen.size ? '선택한' : '모든'} 수업)`,
        summary: days.length
          ? Object.values(ATTENDANCE_STATES).map((status) => `${status} ${count(status)}회`)
          : [],
        // Leave out the day's note: it was written for colleagues, but families read the report.
        records: absences.map(({ date, status }) => ({ date, title: String(status), lines: [] })),
      },
      assignments: {
        title: '과제',
        basis: '보고 기간에 마감된 과제',
        summary: homework.length ? [`제출 ${done} / ${homework.length}건`] : [],
        records: homework.map(({ id, title, due_date }) => ({
          date: seoulDate(new Date(due_date!)),
          title,
          lines: [handedIn.has(`${id} ${member.id}`) ? '제출' : '미제출'],
        })),
      },
      grades: {
        title: '성적',
        basis: '보고 기간에 공개한 성적',
        summary: exams.length ? [`${exams.length}건`] : [],
        records: exams.map(({ published }) => ({
          date: published!.date,
          title: published!.title,
          lines: [
            published!.subjects
              .map(({ id, name }) => `${name} ${markOf(published!.answers[id])}`)
              .join(' · '),
          ],
        })),
      },
      evaluations: {
        title: '평가',
        basis: '보고 기간에 공개한 평가',
        summary: results.length ? [`${results.length}건`] : [],
        records: results.map(({ published }) => ({
          date: published!.date,
          title: published!.title,
          lines: [
            published!.calculation.total == null
              ? ''
              : `합계 ${published!.calculation.total} / ${published!.calculation.maximum}점`,
            published!.summary,
          ].filter(Boolean),
        })),
      },
    }
  }
}

const LONG_TITLE = '주말 시범단 준비반 하반기 종합 성장 기록과 다음 학기 지도 방향 안내 리포트'
const SUMMARY =
  '기본 동작이 눈에 띄게 안정되었습니다.\n다음 달에는 품새의 연결 동작과 호흡을 함께 연습하겠습니다. 가정에서도 하루 10분 스트레칭을 도와주세요.'

/** One set of reports for each month. The newest is still being written, and the fourth was cancelled. */
export const batches = table<BatchRow>('report batches', (make) =>
  make.list(23, (id) => {
    const period = reportMonthPeriod(make.today, 1 - id)
    return {
      id,
      ...period,
      title: id === 3 ? LONG_TITLE : period.title,
      state: id === 4 ? 'cancelled' : 'active',
      revision: 1,
      lesson_ids: id === 2 ? [1, 2] : id === 3 ? [4] : [],
    }
  }),
)

export const entries = table<EntryRow>('report entries', (make) => {
  const gather = createGatherer(make.rows)
  const people = make.rows(members).rows.filter(({ status }) => status !== '이용종료')
  const chosen = (batch: BatchRow) => (batch.id === 1 ? people : people.slice(0, batch.id === 2 ? 45 : 15))
  return make.rows(batches).rows.flatMap((batch) =>
    chosen(batch).map((member, at): EntryRow => {
      const isPast = batch.id > 1
      const isDone = isPast || at % 5 === 1
      const collected_at = `${isPast ? batch.end : make.day(-1)}T01:20:00Z`
      const row: EntryRow = {
        id: batch.id * 1000 + member.id,
        batch: batch.id,
        member_id: member.id,
        revision: 1,
        state: isDone ? 'completed' : 'draft',
        summary: isDone ? SUMMARY : '',
        included: ['attendance', 'assignments', 'grades', 'evaluations'],
        evaluator_id: at % 4 ? 1 : 900,
        published_at: null,
        published: null,
        collected_at,
        sections: gather(member, batch),
      }
      const isPublished = batch.state === 'active' && isDone && (isPast || at % 10 === 1)
      if (!isPublished) return row
      // Some reports were corrected after publishing.
      const published_revision = !isPast && at % 20 === 1 ? 0 : 1
      return {
        ...row,
        published_at: collected_at,
        published_revision,
        published: reportOf(make.rows, make.center, row, '박강사'),
      }
    }),
  )
})

export const events = table<ReportHistoryEvent & { batch: number }>('report history', (make) =>
  make.rows(batches).rows.flatMap(({ id, end, state }) =>
    ['created', ...(id === 1 ? Array(42).fill('saved') : ['published', 'notified'])]
      .concat(state === 'cancelled' ? 'cancelled' : [])
      .map((action, at) => ({
        id: id * 100 + at,
        batch: id,
        action,
        actor: at % 3 ? '박강사' : '김대표',
        at: `${end < make.today ? end : make.day(-1)}T0${at % 9}:1${at % 6}:00Z`,
        reason: action === 'cancelled' ? '기간을 잘못 골라 다시 만들었습니다.' : '',
      })),
  ),
)

function reportOf(rows: Rows, center: string, entry: EntryRow, evaluator: string): MemberReport {
  const { title, start, end, lesson_ids } = rows(batches).get(entry.batch)
  const { name, member_id } = rows(members).get(entry.member_id)
  return {
    title,
    center_name: centerName(rows, center),
    source_lessons: titlesOf(rows, lesson_ids),
    name: name ?? '',
    member_number: String(member_id ?? ''),
    start,
    end,
    evaluator,
    sections: entry.included.map((kind) => entry.sections[kind]),
    summary: entry.summary,
  }
}
const titlesOf = (rows: Rows, ids: number[]) =>
  rows(lessons)
    .rows.filter(({ id }) => ids.includes(id))
    .map(({ title }) => ({ title: title ?? '' }))

/** Returns for each part of a report whether the account may read the records behind it. */
export const availableKinds = (call: Call): Record<ReportKind, boolean> => ({
  attendance: canAccess(call, 'attendance', 'view'),
  assignments: canAccess(call, 'assignments', 'view'),
  grades: canAccess(call, 'grade-management', 'view'),
  evaluations: canAccess(call, 'evaluation-sheets', 'view'),
})

export const entriesOf = (call: Call, batch: unknown) =>
  call.rows(entries).rows.filter((entry) => String(entry.batch) === String(batch))

/** Returns a function that converts an entry to the client's format. */
export function shownEntry(call: Call) {
  const rows: Rows = (def) => call.rows(def)
  const staff = evaluatorNames(call)
  const own = employeeOf(call)?.id
  const onlyOwn = isBound(call, 'member-reports')
  const canWrite = canAccess(call, 'member-reports', 'write')
  const available = availableKinds(call)
  return ({ sections, collected_at, published_revision, batch, ...row }: EntryRow): MemberReportEntry => {
    const entry = { ...row, sections, collected_at, batch }
    const result = reportOf(rows, call.center, entry, staff.get(row.evaluator_id ?? 0) ?? '')
    const sources = Object.entries(sections).map(([kind, section]) => {
      const isAvailable = available[kind as ReportKind]
      return [kind, { ...section, ...(!isAvailable && { summary: [], records: [] }), available: isAvailable }]
    })
    return {
      ...row,
      id: uuidOf(row.id),
      member_name: result.name,
      member_number: result.member_number,
      needs_publish: !!row.published && published_revision !== row.revision,
      can_edit: canWrite && (!onlyOwn || row.evaluator_id === own),
      result,
      sources: { collected_at, sections: Object.fromEntries(sources) as ReportSources },
    }
  }
}

export function shownBatch(call: Call) {
  const byBatch = grouped(call.rows(entries).rows, ({ batch }) => batch)
  return ({ lesson_ids, ...row }: BatchRow): MemberReportBatch => {
    const own = byBatch.get(row.id) ?? []
    return {
      ...row,
      counts: {
        total: own.length,
        completed: own.filter(({ state }) => state === 'completed').length,
        published: row.state === 'cancelled' ? 0 : own.filter(({ published }) => published).length,
      },
      source_lessons: titlesOf((def) => call.rows(def), lesson_ids),
      can_manage: canAccess(call, 'member-reports', 'write') && !isBound(call, 'member-reports'),
    }
  }
}
