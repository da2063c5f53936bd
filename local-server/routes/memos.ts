/*
 * Keeps the memos of members and staff in one table, told apart by `type` and `target`. The loop
 * registers the same routes for both types, and creating and changing share `values` for the
 * attachment fields.
 */
import type { Call, Subsystem } from '../core/server'
import { memos } from '../tables/memos'
import { uploaded } from './files'

const NO_FILE = { file_id: undefined, file_name: undefined, file_url: undefined }
function values(call: Call) {
  const { file_upload_id, remove_file, ...memo } = call.body
  // The order matters: `remove_file` is applied last, so it wins over an upload sent in the same
  // request.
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
    // The size limit equals 50 × 1024 × 1024 bytes.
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
