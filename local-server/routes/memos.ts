import type { Memo, MemoTargetType } from '../../src/api/memos'
import type { Call, Subsystem } from '../core/server'
import { table } from '../core/store'
import { uploaded } from './files'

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
    // Most of them about one person, so that its list has pages.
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

const NO_FILE = { file_id: undefined, file_name: undefined, file_url: undefined }
function values(call: Call) {
  const { file_upload_id, remove_file, ...memo } = call.body
  return { ...memo, ...(file_upload_id && uploaded(call, file_upload_id)), ...(remove_file && NO_FILE) }
}

const routes: Subsystem = (on) => {
  for (const type of ['member', 'staff'] as const) {
    const path = `/${type}/memo/`
    const target = (call: Call) => call.query.get(`${type}_id`) ?? ''
    on(`GET ${path}`, (call) =>
      call.rows(memos).rows.filter((memo) => memo.type === type && memo.target === target(call)),
    )
    on(`POST ${path}`, (call) =>
      call.rows(memos).add({
        type,
        target: target(call),
        author_name: '김원장',
        created_at: call.world.now.toISOString(),
        ...values(call),
      }),
    )
    on(`PUT ${path}{id}/`, (call) => call.rows(memos).change(call.id, values(call)))
    on(`DELETE ${path}{id}/`, (call) => call.rows(memos).remove(call.id))
    on(`GET ${path}attachment-options/`, () => ({
      enabled: true,
      reason: '',
      allowed_extensions: ['.jpg', '.jpeg', '.png', '.webp', '.pdf', '.hwp', '.xlsx', '.mp4'],
      max_bytes: 52_428_800,
      image_upload_enabled: false,
      is_drive_linked: true,
    }))
  }
}
export default routes
