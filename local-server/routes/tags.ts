import type { TagArea } from '../../src/api/tags'
import type { Subsystem } from '../core/server'
import { tags } from '../tables/tags'

const routes: Subsystem = (on) => {
  for (const area of Object.keys(tags) as TagArea[]) {
    const path = `/common/tag/${area}/`
    on(`GET ${path}`, (call) => call.rows(tags[area]).rows)
    on(`POST ${path}`, (call) => call.rows(tags[area]).add(call.body))
    on(`PUT ${path}{id}/`, (call) => call.rows(tags[area]).change(call.id, call.body))
    on(`DELETE ${path}{id}/`, (call) => call.rows(tags[area]).remove(call.id))
  }
}
export default routes
