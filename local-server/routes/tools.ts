import type { MemberMenuAnswer } from '../../src/api/memberTools'
import type { ToolUsageList, ToolUsageRecord } from '../../src/api/tools'
import { fail, found } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { canAccess, isAdmin, seesAsMember } from '../tables/centers'
import { toolUsage } from '../tables/tools'

/** Extensions that members see on their own pages. */
const OF_MEMBERS = [
  'portfolios',
  'exam-builder',
  'grade-management',
  'evaluation-sheets',
  'member-reports',
  'rank-exam',
  'event-participation',
  'assignments',
]

/** Permissions that allow creating records. Each extension has one of them. */
const CREATING = ['write', 'manage', 'member_issue']

const usageOf = (call: Call) => found(call.rows(toolUsage).rows.find(({ tool }) => tool === call.id))
const shown = (call: Call, { tool, enabled }: { tool: string; enabled: boolean }): ToolUsageRecord => ({
  enabled,
  is_admin: isAdmin(call),
  ...(tool === 'exam-builder' && { active_attempts: 3 }),
})
/** Returns an object with one entry for each extension. */
const byTool = <Entry>(call: Call, entry: (tool: string, enabled: boolean) => Entry) =>
  Object.fromEntries(call.rows(toolUsage).rows.map(({ tool, enabled }) => [tool, entry(tool, enabled)]))

const routes: Subsystem = (on) => {
  on('GET /tools/usage/', (call): ToolUsageList => ({
    tools: byTool(call, (tool, enabled) => ({ enabled, can_access: enabled && canAccess(call, tool) })),
    is_admin: isAdmin(call),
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
      const isOpen = seesAsMember(call) ? OF_MEMBERS.includes(tool) : canAccess(call, tool)
      return enabled && isOpen
    }),
  }))
  on('GET /tools/member-menu/', (call): MemberMenuAnswer => ({
    tools: byTool(call, (tool, enabled) => ({
      enabled,
      view: canAccess(call, tool),
      create: CREATING.some((action) => canAccess(call, tool, action)),
    })),
  }))
}
export default routes
