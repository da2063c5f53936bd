import type { Subsystem } from '../core/server'

/** The accounts that signed an employment contract. */
const EMPLOYEES = [2, 3]

const routes: Subsystem = (on) => {
  on('GET /documents/contracts/mine/', ({ user }) => ({
    results: [],
    count: EMPLOYEES.includes(user) ? 1 : 0,
  }))
}
export default routes
