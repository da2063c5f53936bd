import type { AttendanceRecord } from '../../src/api/attendance'
import { cardNumber } from '../../src/api/cardNumber'
import { daysOfLesson, timesOfLesson } from '../../src/api/lessonWeek'
import type { LinkedAccount, Member, MemberLessonSchedule } from '../../src/api/members'
import type { Sample } from '../core/sample'
import type { Call } from '../core/server'
import { table } from '../core/store'
import { attendance } from './attendance'
import { lessons, type LessonRow } from './lessons'
import { attendedSignUps } from './registrations'
import { tagDetails } from './tags'
import { ridingWeeks } from './transport'

export type MemberRecord = Member & {
  id: number
  revision?: number
  tags: number[]
  lesson_schedules: MemberLessonSchedule[]
}
const portrait = (hue: number) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 80 80"><rect width="80" height="80" fill="hsl(${hue} 45% 78%)"/><g fill="hsl(${hue} 35% 42%)"><circle cx="40" cy="31" r="15"/><path d="M10 80a30 28 0 0 1 60 0z"/></g></svg>`,
  )}`
const account = (id: number, user_name: string, username = `family${id}`): LinkedAccount => ({
  id,
  username,
  email: `${username}@example.com`,
  user_name,
  role: 'member',
})
const schedule = (
  lesson_id: number,
  lesson_title: string,
  days: string,
  time: string,
): MemberLessonSchedule => ({
  lesson_id,
  lesson_title,
  lesson_days: [...days],
  lesson_times: time ? [time] : [],
  attendance_days: [...days],
  time_slot_map: Object.fromEntries([...days].map((day) => [day, time])),
})
const SCHEDULES = [
  [],
  [schedule(1, '유아부', '월수금', '15:00')],
  [schedule(2, '초등부', '월화수목금', '17:00'), schedule(3, '품새반', '화목', '19:00')],
  [
    schedule(2, '초등부', '월수금', '18:00'),
    schedule(3, '품새반', '화목', '19:00'),
    schedule(4, '주말 시범단 준비반 (격주 토요일, 대회 참가 예정자만)', '토', ''),
  ],
]

/** Tags that mark a grade, the lowest first. */
export const BELTS = [7, 8, 9, 10, 11, 12]
export const JIUJITSU_BELTS = [13, 14, 15]
/** Returns a member's grades. In the first centre some members have none, and some have two by mistake. */
const beltsOf = (center: string, id: number) => {
  if (center !== 'A1' || id % 11 === 0) return []
  return id % 13 === 0 ? BELTS.slice(0, 2) : [BELTS[id % 6]!]
}

/** Returns the birth date of somebody who turns 12 on `day`, also on a 29 February. */
const bornTwelveYearsBefore = (day: string) => `${Number(day.slice(0, 4)) - 12}${day.slice(4)}`

/** Members in every state: paused and ended ones, long and empty values, none, one and two linked accounts. */
function member(make: Sample, id: number): MemberRecord {
  const status = make.pick(['이용중', '이용중', '이용중', '이용중', '일시중지', '이용종료'] as const)
  const start = -make.int(10, 900)
  const ended = status === '이용종료'
  const guardian = make.name()
  const row: MemberRecord = {
    id,
    revision: 1,
    member_id: cardNumber(String(1000 + id)),
    name: id === 5 ? '알렉산드라 마리아 김 로드리게스' : make.name(),
    gender: make.pick(['남자', '여자', '']),
    // The first ones have their birthdays around today.
    birth:
      id === 9
        ? null
        : id < 9
          ? bornTwelveYearsBefore(make.day(id < 3 ? 0 : id * 3 - 8))
          : make.day(-make.int(7 * 365, 15 * 365)),
    photo_url: id % 3 ? '' : portrait((id * 47) % 360),
    tel: id === 7 ? '' : make.phone(),
    tel_relation: make.pick(['본인', '어머니', '아버지', '']),
    sub_tel: id % 4 ? '' : make.phone(),
    sub_tel_relation: id % 4 ? '' : '조부모',
    email: id % 5 ? '' : `member${id}@example.com`,
    school: make.pick(['한빛초', '가온초', '새솔중', '']),
    address: id % 2 ? '서울특별시 마포구 한빛로 12' : '',
    address_detail: id % 2 ? `${100 + id}호` : '',
    additional_info: id % 6 ? '' : '땅콩 알레르기가 있습니다.\n하원은 할머니가 오십니다.',
    status,
    start_day: make.day(start),
    end_day: ended ? make.day(-make.int(0, 9)) : null,
    end_reason: ended ? make.pick(['이사', '시간이 맞지 않음', '']) : '',
    attendance_alert_type: make.pick([null, '', 'kakao', 'sms', 'none']),
    payment_alert_type: make.pick([null, 'kakao', 'push']),
    transport_alert_type: null,
    tags: [...make.pick([[], [1], [2], [1, 2], [3, 4, 5, 6]]), ...beltsOf(make.center, id)],
    lesson_schedules: make.pick(SCHEDULES),
    linked_users: [[], [account(100 + id, guardian)], [account(100 + id, guardian), account(300 + id, '')]][
      id % 3
    ],
  }
  // Skip two random values, so that the following members keep the names that tests use.
  if (id % 4) make.skip(2)
  return row
}
/** Returns a child of the sample account `member`. */
const child = (name: string, lesson_schedules: MemberLessonSchedule[]): Partial<MemberRecord> => ({
  name,
  status: '이용중',
  end_day: null,
  end_reason: '',
  lesson_schedules,
  linked_users: [account(5, '정회원', 'member')],
})
const CHILDREN: Record<number, Partial<MemberRecord>> = {
  12: child('정하린', [schedule(1, '유아부', '월수금', '15:00')]),
  15: child('정도윤', [
    schedule(2, '초등부', '월수금', '18:00'),
    schedule(7, '저녁 성인반', '월수', '20:30'),
  ]),
}
/** Ids of members who reserve the lessons in `RESERVED` by date, without fixed weekdays. */
const RESERVING = [5, 9, 12, 15, 19, 22, 25, 30, 37]
const RESERVED = [schedule(12, '개인 레슨', '', ''), schedule(13, '기구 운동', '', '')]

/** Returns the entry that a sign-up adds to a member's week: all days of the lesson, at one of its times. */
export const enrolment = (
  { id, title, lesson_days, lesson_times }: LessonRow,
  time = lesson_times?.[0] ?? '',
) => schedule(id, title, [lesson_days ?? []].flat().join('').replace(/[, ]/g, ''), time)

/** A member of the music academy, with an open invitation for a guardian. */
export const INVITED_MEMBER = { id: 3, name: '이도윤', linked_users: [] }

export const members = table('members', (make) => {
  const rows = make.list(87, (id): MemberRecord => ({ ...member(make, id), ...CHILDREN[id] }))
  if (make.center === 'B2') Object.assign(rows[INVITED_MEMBER.id - 1]!, INVITED_MEMBER)
  for (const { member_id, lesson_id, time } of attendedSignUps) {
    const row = rows.find(({ id }) => id === member_id)
    if (row && !inWeek(row, lesson_id))
      row.lesson_schedules = [...row.lesson_schedules, enrolment(make.rows(lessons).get(lesson_id), time)]
  }
  for (const row of rows.filter(({ id }) => RESERVING.includes(id)))
    row.lesson_schedules = [...row.lesson_schedules, ...RESERVED]
  const present = withPresentLesson(make.rows(lessons).rows)
  for (const row of rows) row.lesson_schedules = row.lesson_schedules.map(present)
  return rows
})

/** Returns a function that updates the lesson's days and hours in a member's record. */
const withPresentLesson = (rows: LessonRow[]) => (entry: MemberLessonSchedule) => {
  const lesson = rows.find(({ id }) => String(id) === String(entry.lesson_id))
  return lesson ? { ...entry, lesson_days: daysOfLesson(lesson), lesson_times: timesOfLesson(lesson) } : entry
}

const ALERT_LABELS = { none: '미전송', sms: '문자', kakao: '알림톡', push: '앱푸시' }
const alertLabel = (type: Member['payment_alert_type']) => (type ? ALERT_LABELS[type] : '기관 기본값')
/**
 * Returns a function that converts a member to the client's format, with the current names of tags and
 * lessons.
 */
export const shownMember = (call: Call) => {
  const present = withPresentLesson(call.rows(lessons).rows)
  const titles = new Map(call.rows(lessons).rows.map(({ id, title }) => [String(id), title]))
  const weekOf = ridingWeeks(call)
  const latest = new Map<number, AttendanceRecord>()
  for (const record of call.rows(attendance).rows)
    if (record.status !== '미선택' && record.date >= (latest.get(record.member_id)?.date ?? ''))
      latest.set(record.member_id, record)
  return (row: MemberRecord) => ({
    ...row,
    latest_attendance_date: latest.get(row.id)?.date ?? null,
    latest_attendance_status: latest.get(row.id)?.status ?? '',
    transport_plan_map: weekOf(row.id),
    tags_detail: tagDetails(call, 'member', row.tags),
    lesson_schedules: row.lesson_schedules.map(present),
    lesson_titles: row.lesson_schedules.map(
      (entry) => titles.get(String(entry.lesson_id)) ?? entry.lesson_title,
    ),
    attendance_alert_label: alertLabel(row.attendance_alert_type),
    payment_alert_label: alertLabel(row.payment_alert_type),
  })
}

const inWeek = ({ lesson_schedules }: MemberRecord, lesson: unknown) =>
  lesson_schedules.some(({ lesson_id }) => String(lesson_id) === String(lesson))
export const attends = (lesson: unknown) => (member: MemberRecord) => inWeek(member, lesson)
export const membersOf = (call: Call, lesson: unknown) => call.rows(members).rows.filter(attends(lesson))
/** Returns the members whose records the account sees as a member or guardian. */
export const linkedMembers = (call: Call) =>
  call.rows(members).rows.filter(({ linked_users }) => linked_users?.some(({ id }) => id === call.user))
