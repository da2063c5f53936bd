import type { Subsystem } from '../core/server'

const routes: Subsystem = (on) => {
  on('GET /notification/inbox/', () => ({ count: 3 }))
}
export default routes
