import type { MemberMenuAnswer } from '../../src/api/memberTools'
import type { ToolUsageList, ToolUsageRecord } from '../../src/api/tools'
import { fail } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { membershipOf, staffAccess } from '../tables/centers'
import { toolUsage } from '../tables/tools'

const RESULTS = ['grade-management', 'evaluation-sheets', 'member-reports']

const roleOf = (call: Call) => membershipOf(call, call.center)?.role
/** What the account may do with an extension that is switched on. */
function rightsOf(call: Call, tool: string) {
  if (roleOf(call) === 'admin') return { view: true, write: true }
  const granted = call.rows(staffAccess).rows.find(({ id }) => id === call.user)?.resources
  return granted?.find(({ key }) => key === tool)?.permissions ?? {}
}
const usageOf = (call: Call) =>
  call.rows(toolUsage).rows.find(({ tool }) => tool === call.id) ?? fail(404, '도구를 찾을 수 없습니다.')
const shown = (call: Call, { tool, enabled }: { tool: string; enabled: boolean }): ToolUsageRecord => ({
  enabled,
  is_admin: roleOf(call) === 'admin',
  ...(tool === 'exam-builder' && { active_attempts: 3 }),
})
/** One entry an extension. */
const byTool = <Entry>(call: Call, entry: (tool: string, enabled: boolean) => Entry) =>
  Object.fromEntries(call.rows(toolUsage).rows.map(({ tool, enabled }) => [tool, entry(tool, enabled)]))

const routes: Subsystem = (on) => {
  on('GET /tools/usage/', (call): ToolUsageList => ({
    tools: byTool(call, (tool, enabled) => ({ enabled, can_access: enabled && !!rightsOf(call, tool).view })),
    is_admin: roleOf(call) === 'admin',
  }))
  on('GET /tools/usage/{id}/', (call) => shown(call, usageOf(call)))
  on('PATCH /tools/usage/{id}/', (call) => {
    const usage = usageOf(call)
    const { enabled, expected_enabled } = call.body
    if (usage.enabled !== expected_enabled) fail(409, '다른 관리자가 사용 상태를 변경했습니다.')
    usage.enabled = enabled
    return shown(call, usage)
  })
  on('GET /tools/dashboard/', (call) => ({
    tools: byTool(call, (tool, enabled) => {
      const isOpen = roleOf(call) === 'member' ? RESULTS.includes(tool) : !!rightsOf(call, tool).view
      return enabled && isOpen
    }),
  }))
  on('GET /tools/member-menu/', (call): MemberMenuAnswer => ({
    tools: byTool(call, (tool, enabled) => {
      const { view, write } = rightsOf(call, tool)
      return { enabled, view, create: write }
    }),
  }))
}
export default routes
