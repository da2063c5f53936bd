import { failureKind, isCancelled } from '@/core/errors'
import { sendEvent } from '@/core/events'
import { ClientError } from '@/utils/clientError'
import { request } from './request'

/** A centre's switch of one extension, as lists of extensions know it. */
export interface ToolUsage {
  enabled?: boolean
  /** Whether the signed-in account may use the tool in this centre. */
  can_access?: boolean
}
/** By tool id. */
export type UsageMap = Record<string, ToolUsage>
export interface ToolUsageList {
  tools?: UsageMap
  /** Whether the account may switch extensions on and off. */
  is_admin?: boolean
}
/** The same switch, asked for by itself. */
export interface ToolUsageRecord {
  enabled: boolean
  is_admin?: boolean
  /** Of exams: how many people sit one right now. */
  active_attempts?: number
}

const usagePath = (toolId: string) => `/tools/usage/${toolId && `${encodeURIComponent(toolId)}/`}`

export function fetchToolUsage(center: string): Promise<ToolUsageList>
export function fetchToolUsage(center: string, toolId: string): Promise<ToolUsageRecord>
export function fetchToolUsage(center: string, toolId = '') {
  return request.get(center, usagePath(toolId))
}

/** Refused with 409 when somebody else has switched the tool since; every open screen hears of a success. */
export async function setToolUsage(center: string, toolId: string, enabled: boolean, expected: boolean) {
  const body = { enabled, expected_enabled: expected }
  const record = await request.patch<ToolUsageRecord>(center, usagePath(toolId), body)
  sendEvent('tools-usage-changed', { code: center, toolId, ...record })
  return record
}

/**
 * The same for a person's choice. After a conflict or a lost answer it looks how the tool stands now, and every open
 * screen hears of it; a lost answer is no failure when the tool stands as it was wanted.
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
    // Known not to have happened: the screen says so in its own words.
    if (record.enabled !== enabled) throw new ClientError()
    return record
  }
}

/** Which extensions, or results published for a member, a dashboard leads to; by tool id. */
export async function readDashboardTools(center: string, memberId?: string, signal?: AbortSignal) {
  const params = memberId ? { member_id: memberId } : {}
  const answer = await request.get<{ tools?: Record<string, boolean> }>(center, '/tools/dashboard/', {
    params,
    signal,
  })
  return answer.tools ?? {}
}
