import type { MemberMenuAnswer } from '../../src/api/memberTools'
import type { Subsystem } from '../core/server'
import { membershipOf, staffAccess } from '../tables/centers'
import { toolUsage } from '../tables/tools'

const routes: Subsystem = (on) => {
  on('GET /tools/member-menu/', (call): MemberMenuAnswer => {
    const isAdmin = membershipOf(call, call.center)?.role === 'admin'
    const granted = call.rows(staffAccess).rows.find(({ id }) => id === call.user)?.resources
    const entries = call.rows(toolUsage).rows.map(({ tool, enabled }) => {
      const permissions = granted?.find(({ key }) => key === tool)?.permissions ?? {}
      return [tool, { enabled, view: isAdmin || permissions.view, create: isAdmin || permissions.write }]
    })
    return { tools: Object.fromEntries(entries) }
  })
}
export default routes
