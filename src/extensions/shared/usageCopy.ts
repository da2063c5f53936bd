import type { ToolUsage, UsageMap } from '@/api/tools'
import { applyCurrentMemberTitle } from '@/utils/memberTerminology'
import type { ToolDescriptor } from '@/utils/productCatalog'

export const isUtilityTool = (tool: ToolDescriptor) => tool.kind === 'utility'

export function isToolUsable(tool: ToolDescriptor, usage: UsageMap) {
  const own = usage[tool.id]
  return (
    tool.status === 'ready' && (isUtilityTool(tool) || (own?.enabled === true && own.can_access === true))
  )
}

export const filterUsableTools = (
  tools: ToolDescriptor[],
  usage: UsageMap,
  isCenterScoped: boolean,
  showsAll: boolean,
) => (!isCenterScoped || showsAll ? tools : tools.filter((tool) => isToolUsable(tool, usage)))

export function toolUsageStatus(
  tool: ToolDescriptor,
  usage: ToolUsage | undefined,
  isCenterScoped = true,
  mayStart = false,
) {
  const status = (label: string, action: string, active = false) => ({ label, action, active })
  if (tool.status !== 'ready') return status('준비 중', '안내')
  if (isUtilityTool(tool)) return status('바로 사용', '열기')
  if (!isCenterScoped) return status('센터별로 선택해서 사용', '열기')
  if (usage?.enabled === true) return status('사용 중', '열기', true)
  if (usage?.enabled === false) return status('미사용', mayStart ? '사용 시작' : '살펴보기')
  return status('상태 확인 필요', '열기')
}

interface ToolGroup {
  id: 'all' | 'active' | 'inactive' | 'unknown' | 'planned' | 'utility'
  title: string
  tools: ToolDescriptor[]
}

export function groupToolsByUsage(
  tools: ToolDescriptor[],
  usage: UsageMap,
  isCenterScoped = true,
): ToolGroup[] {
  if (!isCenterScoped) return [{ id: 'all', title: '', tools }]
  const groups: ToolGroup[] = [
    { id: 'active', title: '사용 중인 도구', tools: [] },
    { id: 'inactive', title: '미사용 도구', tools: [] },
    { id: 'unknown', title: '상태 확인이 필요한 도구', tools: [] },
    { id: 'planned', title: '준비 중인 도구', tools: [] },
    { id: 'utility', title: '편의도구', tools: [] },
  ]
  for (const tool of tools) groups.find(({ id }) => id === groupOf(tool, usage))!.tools.push(tool)
  return groups.filter((group) => group.tools.length)
}

function groupOf(tool: ToolDescriptor, usage: UsageMap): ToolGroup['id'] {
  if (tool.status !== 'ready') return 'planned'
  if (isUtilityTool(tool)) return 'utility'
  const isEnabled = usage[tool.id]?.enabled
  if (isEnabled === true) return 'active'
  return isEnabled === false ? 'inactive' : 'unknown'
}

/** The confirmation before a centre starts using an extension. */
export const toolStartQuestion = (name: string) => ({
  title: '사용 시작',
  message: `이 센터에서 ${name} 기능의 사용을 시작할까요?`,
  confirmText: '사용 시작',
  late: true,
})

/** Tells which functions end and which data is kept when a centre stops using a tool. */
export function toolStopNotice({
  whenStopped = '이 센터의 도구 접근이 중단됩니다.',
}: Partial<ToolDescriptor> = {}) {
  return `${applyCurrentMemberTitle(whenStopped)} 기존 자료와 설정은 보관되며, 다시 사용을 시작하면 이어서 사용할 수 있어요.`
}
