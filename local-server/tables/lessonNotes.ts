/*
 * Generates sample lesson notes: three fixed ones for known members, then a longer series spread
 * over the centre's members. Rows hold plain ids of the member and the works in place of the
 * client's fields for them.
 */
import type { LessonNote } from '../../src/extensions/lesson-notes/records'
import { table } from '../core/store'
import { uuidOf } from '../core/uuid'
import { members } from './members'

export interface StoredNote extends Omit<
  LessonNote,
  'id' | 'member' | 'works' | 'unavailable_work_count' | 'revision'
> {
  id: number
  /** The client creates this id. */
  key: string
  revision: number
  member: number
  work_ids: string[]
}
const TAUGHT = [
  ['태극 1장 앞부분', '준비 자세부터 네 번째 동작까지 이어서 연습했습니다.', '시선을 먼저 돌리고 움직이기'],
  ['옆차기', '무릎을 접은 채 세 박자로 나누어 찼습니다.\n왼발이 아직 낮습니다.', '왼발 옆차기 허리 높이까지'],
  ['', '줄넘기 2단 뛰기를 다섯 번 이어서 했습니다.', ''],
  ['겨루기 거리 재기', '두 사람이 마주 서서 앞발 거리만 맞추는 놀이를 했습니다.', '상대의 앞발 보기'],
] as const

export const lessonNotes = table<StoredNote>('lesson notes', (make) => {
  const people = make.rows(members).rows
  // Remainders of the id vary the optional fields, and the given values are spread last to replace
  // them. Practice is set for every fourth note: note 4 has 20 minutes, note 8 has 45 and note 12
  // has 0, which differs from the null of notes without practice.
  const note = (id: number, member: number, by: Partial<StoredNote> = {}): StoredNote => {
    const [topic, content, next_goal] = TAUGHT[id % TAUGHT.length]!
    return {
      id,
      key: uuidOf(600_000 + id),
      revision: 1,
      lesson_ids: [2],
      member,
      date: make.day(-id * 2),
      topic,
      content,
      next_goal,
      feedback: id % 3 ? '' : '집중해서 끝까지 해냈습니다.',
      practice_content: id % 4 ? '' : '집에서 앞굽이 자세로 왕복 열 번',
      practice_minutes: id % 4 ? null : [0, 20, 45][id % 3]!,
      work_ids: [],
      creator_name: id % 2 ? '이채원' : '김대표',
      ...by,
    }
  }
  const own = [
    note(1, 12, { work_ids: [uuidOf(610_001), uuidOf(999_999)] }),
    note(2, 15, {
      topic: '긴 제목도 잘리지 않고 두 줄까지 보이는지 확인하기 위한 지난주 도장 특별 수업 주제'.slice(
        0,
        120,
      ),
    }),
    note(3, 12),
  ]
  // Adding 3 keeps these ids, and the keys and dates derived from them, apart from the three notes
  // above.
  return [...own, ...make.list(60, (at) => note(at + 3, people[(at * 5) % people.length]!.id))]
})
