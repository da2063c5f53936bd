import { table, type Row } from '../core/store'
import { attends, members } from './members'

export const FILE_ADDRESS = 'https://drive.google.com/file/d/sample/view'

export interface AssignmentRow extends Row {
  lesson: number | null
  title: string
  description?: string
  due_date: string | null
  /** The members who have to do it. Missing: everybody in the lesson. */
  member_ids?: number[]
  updated_at: string
}
const WEEKLY = ['줄넘기 100번 하기', '발차기 연습 영상', '스트레칭 기록', '예절 실천 일기']

/** Weekly assignments, then some with and without a description and a deadline. The newest comes last. */
export const assignments = table<AssignmentRow>('assignments', (make) => {
  const assignment = (id: number, lesson: number, title: string, due?: number, description = '') => ({
    id,
    lesson,
    title,
    description,
    due_date: due === undefined ? null : `${make.day(due)}T09:00:00Z`,
    updated_at: `${make.day(-8)}T05:00:00Z`,
  })
  const weekly = make.list(22, (week) =>
    assignment(week + 4, 1, `${week}주차 ${WEEKLY[week % WEEKLY.length]}`, 7 * (week - 23)),
  )
  const present = [
    assignment(4, 3, '승급 심사 신청서', undefined, '보호자 서명을 받아 오세요.'),
    assignment(3, 2, '겨루기 규칙 읽고 느낀 점 쓰기', -1),
    assignment(2, 2, '기본 동작 연습 기록', -4),
    assignment(
      1,
      2,
      '품새 영상 올리기',
      3,
      '<p>태극 1장을 <strong>처음부터 끝까지</strong> 찍어 주세요.</p><p>얼굴이 보이게 찍어 주세요.</p>',
    ),
  ]
  return [...weekly, ...present]
})

export interface Submission {
  id: number
  assignment: number
  member: number
  comment?: string | null
  file_name?: string
  file_url?: string
  /** Missing: the file hasn't been uploaded yet. */
  submitted_at?: string
}
/** Nearly everybody has submitted the first assignment in time and the second late. Most do the weekly ones. */
export const submissions = table<Submission>('assignment submissions', (make) => {
  const people = make.rows(members).rows
  const present = people.flatMap(({ id }) => {
    const film: Submission = {
      id: id * 2 - 1,
      assignment: 1,
      member: id,
      comment: '<p>세 번 연습한 뒤 찍었습니다. 옆차기가 아직 어렵습니다.</p>',
      file_name: '태극 1장.mp4',
      file_url: FILE_ADDRESS,
      submitted_at: `${make.day(-2)}T09:30:00Z`,
    }
    const record: Submission = {
      id: id * 2,
      assignment: 2,
      member: id,
      comment: '월: 앞차기 30번\n수: 돌려차기 20번',
      submitted_at: `${make.day(-1)}T22:10:00Z`,
    }
    return id % 4 === 3 ? [record] : [film, record]
  })
  let last = people.length * 2
  const weekly = make
    .rows(assignments)
    .rows.filter(({ lesson }) => lesson === 1)
    .flatMap(({ id, due_date }) =>
      people
        .filter((member) => attends(1)(member) && (member.id + id) % 5)
        .map((member): Submission => {
          return {
            id: ++last,
            assignment: id,
            member: member.id,
            comment: '다 했어요!',
            submitted_at: due_date!,
          }
        }),
    )
  return [...present, ...weekly]
})
export const uploads = table<{ id: number; submission: number; name: string }>('assignment uploads')
