import type { Subsystem } from '../../../local-server/core/server'
import { table } from '../../../local-server/core/store'
import type { Trip } from './records'

export const tripTable = table<Trip>('trips', () => [
  { id: 1, title: '딸기 농장', date: '2026-05-14', state: 'done' },
  { id: 2, title: '과학관', date: '2026-10-02', state: 'planned' },
])

const routes: Subsystem = (on) => {
  on('GET /trips/trips/', (call) =>
    call.rows(tripTable).page(call.query, { search: ['title'], filters: { state: true } }),
  )
  on('GET /trips/trips/{id}/', (call) => call.rows(tripTable).get(call.id))
  on('POST /trips/trips/', (call) => call.rows(tripTable).add({ state: 'planned', ...call.body }))
  on('POST /trips/trips/{id}/delete/', (call) => call.rows(tripTable).remove(call.id))
}
export default routes
