import type { Subsystem } from '../core/server'
import { trips } from '../tables/trips'

const routes: Subsystem = (on) => {
  on('GET /trips/trips/', (call) =>
    call.rows(trips).page(call.query, { search: ['title'], filters: { state: true } }),
  )
  on('GET /trips/trips/{id}/', (call) => call.rows(trips).get(call.id))
  on('POST /trips/trips/', (call) => call.rows(trips).add({ state: 'planned', ...call.body }))
  on('PATCH /trips/trips/{id}/', (call) => call.rows(trips).change(call.id, call.body))
  on('POST /trips/trips/{id}/delete/', (call) => call.rows(trips).remove(call.id))
}
export default routes
