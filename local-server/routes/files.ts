/*
 * Registers two direct-upload paths and a route that serves stored bytes by file id; the exported
 * helper turns such an id into the name and URL a response needs.
 */
import { fail, found } from '../core/errors'
import { directUpload, file } from '../core/kinds'
import type { Call, Subsystem } from '../core/server'

/** Returns the address of an uploaded file. Answers 410 if the upload has expired. */
export function uploaded(call: Call, id: string) {
  const { name } = call.world.files.get(id) ?? fail(410, '업로드가 만료되었습니다. 파일을 다시 올려 주세요.')
  return { file_id: id, file_name: name, file_url: call.fileUrl(id) }
}

const routes: Subsystem = (on) => {
  directUpload(on, '/common/photo/direct-upload/')
  directUpload(on, '/common/memo/direct-upload/')
  on(
    'GET /files/{id}',
    (call) => {
      // A missing id goes through `found` here, whereas `uploaded` answers 410 for the same miss.
      const kept = found(call.world.files.get(call.id))
      return file(kept.bytes, kept.type)
    },
    { open: true },
  )
}
export default routes
