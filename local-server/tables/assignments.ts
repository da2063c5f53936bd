import { table } from '../core/store'
import { members } from './members'

export interface Assignment {
  id: number
  lesson: number
  title: string
  description?: string
  due_date: string | null
}
/** With and without a description and a last day. */
export const assignments = table<Assignment>('assignments', (make) => [
  {
    id: 1,
    lesson: 2,
    title: '품새 영상 올리기',
    description:
      '<p>태극 1장을 <strong>처음부터 끝까지</strong> 찍어 주세요.</p><p>얼굴이 보이게 찍어 주세요.</p>',
    due_date: `${make.day(3)}T09:00:00Z`,
  },
  { id: 2, lesson: 2, title: '기본 동작 연습 기록', due_date: `${make.day(-4)}T09:00:00Z` },
  { id: 3, lesson: 2, title: '겨루기 규칙 읽고 느낀 점 쓰기', due_date: `${make.day(-1)}T09:00:00Z` },
  { id: 4, lesson: 3, title: '승급 심사 신청서', description: '보호자 서명을 받아 오세요.', due_date: null },
])

export interface Submission {
  id: number
  assignment: number
  member: number
  comment?: string | null
  file_name?: string
  file_url?: string
  /** Missing: prepared for a file that has not come yet. */
  submitted_at?: string
}
export const submissions = table<Submission>('assignment submissions', (make) =>
  make.rows(members).rows.flatMap(({ id }) => [
    {
      id: id * 2 - 1,
      assignment: 1,
      member: id,
      comment: '<p>세 번 연습한 뒤 찍었습니다. 옆차기가 아직 어렵습니다.</p>',
      file_name: '태극 1장.mp4',
      submitted_at: `${make.day(-2)}T09:30:00Z`,
    },
    {
      id: id * 2,
      assignment: 2,
      member: id,
      comment: '월: 앞차기 30번\n수: 돌려차기 20번',
      submitted_at: `${make.day(-1)}T22:10:00Z`,
    },
  ]),
)
export const uploads = table<{ id: number; submission: number; name: string }>('assignment uploads')
