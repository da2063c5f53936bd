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

export interface ToolGroup {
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

/** Asked before a centre begins to use an extension. */
export const toolStartQuestion = (name: string) => ({
  title: '사용 시작',
  message: `이 센터에서 ${name} 기능의 사용을 시작할까요?`,
  confirmText: '사용 시작',
  late: true,
})

const STOP_NOTICES: Record<string, string> = {
  assignments: '수업의 과제 메뉴와 과제 등록·제출이 중단됩니다.',
  homepage:
    '방문자에게 홈페이지와 사진이 보이지 않으며 새 문의 접수가 중단됩니다. 기존 주소와 접수된 상담은 유지됩니다.',
  'document-forms': '직원의 도구 접근과 작성 링크가 중단됩니다.',
  'employment-contracts':
    '새 계약 작성과 진행 중인 서명이 중단됩니다. 완료된 계약의 당사자는 기존 원본을 계속 내려받을 수 있습니다.',
  'rank-exam': '새 심사와 채점이 중단됩니다. 보호자에게 이미 공개한 결과는 유지됩니다.',
  'evaluation-sheets': '새 평가와 작성이 중단됩니다. 회원·보호자에게 이미 공개한 결과는 유지됩니다.',
  'grade-management':
    '새 시험과 성적 입력·정정·공개 작업이 중단됩니다. 회원·보호자에게 이미 공개한 성적은 유지됩니다.',
  'member-reports':
    '새 리포트와 작성·정정·공개 작업이 중단됩니다. 회원·보호자에게 이미 공개한 리포트는 유지됩니다.',
  'exam-builder':
    '새 시험과 새 응시가 중단됩니다. 이미 시작한 응시는 정해진 마감 시각까지 저장·제출할 수 있고 공개 결과는 유지됩니다.',
  'space-booking': '도구 접근이 중단됩니다. 등록된 예약은 자동으로 취소되지 않습니다.',
  'seat-lockers': '도구 접근이 중단됩니다. 기존 회원 배정은 자동으로 반납되지 않습니다.',
  inventory: '도구 접근이 중단됩니다. 기존 지급·대여 기록과 재고는 유지됩니다.',
}

/** What ends when a centre stops using a tool, and what stays. */
export function toolStopNotice(toolId: string) {
  const notice = applyCurrentMemberTitle(STOP_NOTICES[toolId] ?? '이 센터의 도구 접근이 중단됩니다.')
  return `${notice} 기존 자료와 설정은 보관되며, 다시 사용을 시작하면 이어서 사용할 수 있어요.`
}
