import { EXTENSION_ROLES } from '@/core/session/roles'
import { extensionIds, extensions, type ExtensionId } from '@/utils/extensions'
import { isUuid } from '@/utils/requestIdentity'
import type { InboxItem } from './inbox'
import { request } from './request'

/** The extensions that keep records of single members. */
export const MEMBER_TOOL_IDS = extensionIds.filter((id) => extensions[id].member)

/** For each extension, whether the user may open the member's records and create new ones. */
export type MemberToolMenu = Partial<Record<ExtensionId, { view: boolean; create: boolean }>>
export interface MemberMenuAnswer {
  tools?: Record<string, { enabled?: unknown; view?: unknown; create?: unknown }>
}

export const readMemberMenu = (center: string, signal?: AbortSignal) =>
  request.get<MemberMenuAnswer>(center, '/tools/member-menu/', { signal })

/**
 * Returns what the member menu offers. Members see published results; employees see what the server permits, and nothing without
 * its response.
 */
export function buildMemberToolMenu(role: string, answer?: MemberMenuAnswer): MemberToolMenu {
  const works = EXTENSION_ROLES.includes(role)
  const entries = MEMBER_TOOL_IDS.map((id) => {
    const { enabled, view, create } = answer?.tools?.[id] ?? {}
    const isGranted = works && enabled === true && view === true
    const isPublished = role === 'member' && !!extensions[id].member?.results
    return [id, { view: isGranted || isPublished, create: isGranted && create === true }]
  })
  return Object.fromEntries(entries)
}

/**
 * Returns the page with a member's records in an extension: the extension's own page for employees, the published results for
 * everyone else.
 */
export function memberToolRoute(id: ExtensionId, code: string, member: string | number, role: string) {
  const { records, results } = extensions[id].member ?? {}
  const way = EXTENSION_ROLES.includes(role) ? records : results
  return way && { ...way(String(member)), params: { code } }
}

/**
 * Creates a function that returns the page of the published result in a notification, or `undefined` if the notification is of
 * another kind or names no record.
 */
const alertRoute =
  (alertType: string, resultsPage: string, isRecord: (id: unknown) => boolean) =>
  ({ alert_type, data }: Pick<InboxItem, 'alert_type' | 'data'>) => {
    const { center_code: code, entry_id: id } = data ?? {}
    if (alert_type !== alertType || !isCenterCode(code) || !isRecord(id)) return undefined
    return { name: resultsPage, params: { code, entryId: String(id) } }
  }
export const evaluationAlertRoute = alertRoute('evaluation', 'EvaluationResults', isRecordNumber)
export const gradeAlertRoute = alertRoute('grade', 'GradeResults', isUuid)
export const reportAlertRoute = alertRoute('member_report', 'MemberReportResults', isUuid)

/** Returns the page of the exam in a notification, if it belongs to this centre. */
export function examAlertRoute({ alert_type, data }: Pick<InboxItem, 'alert_type' | 'data'>, code: unknown) {
  const participantId = data?.participant_id
  const isMeant = alert_type === 'exam' && data?.center_code === code && isCenterCode(code)
  if (!isMeant || typeof participantId !== 'string' || !/^[\da-f-]{36}$/i.test(participantId))
    return undefined
  return { name: 'ExamAttempt', params: { code, participantId } }
}

/** Whether the value has the format of a centre code. */
export function isCenterCode(code: unknown): code is string {
  return typeof code === 'string' && /^[a-z\d]{6}$/i.test(code)
}
function isRecordNumber(id: unknown) {
  const isNumber = typeof id === 'number' || typeof id === 'string'
  return isNumber && /^[1-9]\d*$/.test(String(id)) && Number.isSafeInteger(Number(id))
}
