import type { Subsystem } from '../core/server'
import { lessons } from '../tables/lessons'

const routes: Subsystem = (on) => {
  on('GET /lesson/', (call) => call.rows(lessons).rows)
  on('GET /lesson/{id}/', (call) => call.rows(lessons).get(call.id))
}
export default routes
