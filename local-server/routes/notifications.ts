import type { Subsystem } from '../core/server'
import { members } from './members'

const routes: Subsystem = (on) => {
  on('POST /notification/recipients/', (call) => {
    const ids = new Set<string>(call.body.member_ids)
    const known = call.rows(members).rows.filter(({ id }) => ids.has(String(id)))
    return { results: known.map(({ id, name, tel }) => ({ id, name, tel })) }
  })
}
export default routes
