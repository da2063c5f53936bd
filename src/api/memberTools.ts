import { EXTENSION_ROLES } from '@/core/session/roles'
import { extensionIds, extensions, type ExtensionId } from '@/utils/extensions'
import { isUuid } from '@/utils/requestIdentity'
import type { InboxItem } from './inbox'
import { request } from './request'

/** The extensions that keep records of single members. */
export const MEMBER_TOOL_IDS = extensionIds.filter((id) => extensions[id].member)

/** Per extension: whether the member's records are offered, and whether one may be made. */
export type MemberToolMenu = Partial<Record<ExtensionId, { view: boolean; create: boolean }>>
export interface MemberMenuAnswer {
  tools?: Record<string, { enabled?: unknown; view?: unknown; create?: unknown }>
}

export const readMemberMenu = (center: string, signal?: AbortSignal) =>
  request.get<MemberMenuAnswer>(center, '/tools/member-menu/', { signal })

/** Members see what is published for them; the centre's people what the server grants, nothing without its answer. */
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

/** One member's records in an extension: its own pages for those who work with them, the published results for everyone else. */
export function memberToolRoute(id: ExtensionId, code: string, member: string | number, role: string) {
  const { records, results } = extensions[id].member ?? {}
  const way = EXTENSION_ROLES.includes(role) ? records : results
  return way && { ...way(String(member)), params: { code } }
}

/** The published result that a notification is about; nothing when it is about another kind or names no record. */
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

/** The exam that a notification of this centre is about. */
export function examAlertRoute({ alert_type, data }: Pick<InboxItem, 'alert_type' | 'data'>, code: unknown) {
  const participantId = data?.participant_id
  const isMeant = alert_type === 'exam' && data?.center_code === code && isCenterCode(code)
  if (!isMeant || typeof participantId !== 'string' || !/^[\da-f-]{36}$/i.test(participantId))
    return undefined
  return { name: 'ExamAttempt', params: { code, participantId } }
}

/** As the service gives them out. */
export function isCenterCode(code: unknown): code is string {
  return typeof code === 'string' && /^[a-z\d]{6}$/i.test(code)
}
function isRecordNumber(id: unknown) {
  const isNumber = typeof id === 'number' || typeof id === 'string'
  return isNumber && /^[1-9]\d*$/.test(String(id)) && Number.isSafeInteger(Number(id))
}
