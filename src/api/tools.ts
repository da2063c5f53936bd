import { failureKind, isCancelled } from '@/core/errors'
import { sendEvent } from '@/core/events'
import { ClientError } from '@/utils/clientError'
import { request } from './request'

/** Whether a centre has switched on an extension, as lists return it. */
export interface ToolUsage {
  enabled?: boolean
  /** Whether the signed-in account may use the tool in this centre. */
  can_access?: boolean
}
/** The keys are tool ids. */
export type UsageMap = Record<string, ToolUsage>
export interface ToolUsageList {
  tools?: UsageMap
  /** Whether the account may switch extensions on and off. */
  is_admin?: boolean
}
/** State of one extension in a centre. */
export interface ToolUsageRecord {
  enabled: boolean
  is_admin?: boolean
  /** Only for exams: number of people who are taking one now. */
  active_attempts?: number
}

const usagePath = (toolId: string) => `/tools/usage/${toolId && `${encodeURIComponent(toolId)}/`}`

export function fetchToolUsage(center: string): Promise<ToolUsageList>
export function fetchToolUsage(center: string, toolId: string): Promise<ToolUsageRecord>
export function fetchToolUsage(center: string, toolId = '') {
  return request.get(center, usagePath(toolId))
}

/** Switches a tool and tells every open screen. The server refuses with 409 if somebody else has switched it since. */
export async function setToolUsage(center: string, toolId: string, enabled: boolean, expected: boolean) {
  const body = { enabled, expected_enabled: expected }
  const record = await request.patch<ToolUsageRecord>(center, usagePath(toolId), body)
  sendEvent('tools-usage-changed', { code: center, toolId, ...record })
  return record
}

/**
 * Switches a tool for the user. After a conflict or a request without a response, the current state is loaded and every open
 * screen is told. A request without a response counts as successful if the tool has the wanted state.
 */
export async function switchTool(center: string, toolId: string, enabled: boolean) {
  try {
    return await setToolUsage(center, toolId, enabled, !enabled)
  } catch (error) {
    const kind = failureKind(error)
    if (isCancelled(error) || (kind !== 'conflict' && kind !== 'uncertain')) throw error
    const record = await fetchToolUsage(center, toolId).catch(() => undefined)
    if (!record) throw error
    sendEvent('tools-usage-changed', { code: center, toolId, ...record })
    if (kind === 'conflict') throw error
    // The tool wasn't switched. An error without a text makes the screen show its own message.
    if (record.enabled !== enabled) throw new ClientError()
    return record
  }
}

/** Returns which extensions a dashboard links to, or which have results published for a member, by tool id. */
export async function readDashboardTools(center: string, memberId?: string, signal?: AbortSignal) {
  const params = memberId ? { member_id: memberId } : {}
  const answer = await request.get<{ tools?: Record<string, boolean> }>(center, '/tools/dashboard/', {
    params,
    signal,
  })
  return answer.tools ?? {}
}
