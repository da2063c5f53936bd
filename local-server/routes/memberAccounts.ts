import type { Subsystem } from '../core/server'
import { members } from './members'

const MEMBER_TOOLS = [
  'assignments',
  'lesson-notes',
  'portfolios',
  'document-forms',
  'document-certificates',
  'certificates',
  'rank-exam',
  'evaluation-sheets',
  'event-participation',
  'grade-management',
  'member-reports',
  'exam-builder',
]

/** Who else sees a member's records, and which extensions keep some. */
const routes: Subsystem = (on) => {
  on('POST /member/{id}/unlink/', (call) => {
    const rows = call.rows(members)
    const { user_id } = call.body
    const linked = rows.get(call.id).linked_users ?? []
    rows.change(call.id, { linked_users: user_id ? linked.filter(({ id }) => id !== user_id) : [] })
  })
  on('GET /tools/member-menu/', () => ({
    tools: Object.fromEntries(
      MEMBER_TOOLS.map((id) => [id, { enabled: id !== 'lesson-notes', view: true, create: true }]),
    ),
  }))
}
export default routes
