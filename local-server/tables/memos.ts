import type { Memo, MemoTargetType } from '../../src/api/memos'
import { table } from '../core/store'

type MemoRow = Memo & { type: MemoTargetType; target: string }
const TEXTS = [
  '무릎을 다쳐 이번 주는 스트레칭만 합니다.',
  '어머니와 통화: 다음 달부터 주 3회로 변경 희망\n차량은 그대로 이용',
  '대회 참가 동의서 받음',
]

export const memos = table<MemoRow>('memos', (make) =>
  make.list(24, (id) => ({
    id,
    revision: 1,
    type: id % 4 ? 'member' : 'staff',
    // Most memos are about one person, so that this person's list has several pages.
    target: id < 16 ? '1' : String(id - 14),
    content: make.pick(TEXTS),
    author_name: make.name(),
    created_at: `${make.day(-id * 3)}T05:${10 + id}:00Z`,
    ...(id % 5 === 1 && {
      file_id: `sample${id}`,
      file_name: '대회 참가 동의서 (학부모 서명).PDF',
      file_url: 'https://drive.google.com/file/d/sample/view',
    }),
  })),
)
