import type { Subsystem } from '../core/server'
import { lostItems } from '../tables/lostItems'

const routes: Subsystem = (on) => {
  on('GET /lost-item/', (call) =>
    call.rows(lostItems).page(call.query, { search: ['name'], filters: { status: true } }),
  )
  on('POST /lost-item/', (call) => call.rows(lostItems).add(call.body))
  on('GET /lost-item/{id}/', (call) => call.rows(lostItems).get(call.id))
  on('PATCH /lost-item/{id}/', (call) => call.rows(lostItems).change(call.id, call.body))
  on('DELETE /lost-item/{id}/', (call) => call.rows(lostItems).remove(call.id))
}
export default routes
