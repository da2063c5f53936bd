import type { Subsystem } from '../core/server'
import { members } from '../tables/members'

/** Removes accounts that are linked to a member. */
const routes: Subsystem = (on) => {
  on('POST /member/{id}/unlink/', (call) => {
    const rows = call.rows(members)
    const { user_id } = call.body
    const linked = rows.get(call.id).linked_users ?? []
    rows.change(call.id, { linked_users: user_id ? linked.filter(({ id }) => id !== user_id) : [] })
  })
}
export default routes
