import {
  CONSULTATION_STATUSES,
  consultationContent,
  type Consultation,
  type ConsultedMember,
} from '@/api/consultations'
import { seoulMinute } from '@/utils/dates'
import { textPreview } from '@/utils/plainText'
import { sanitizeRichText } from '@/utils/richHtml'

/** A consultation as lists show it. */
export type ConsultationListRow = ReturnType<typeof mapConsultationRow>

export interface ConsultedPerson {
  type: 'member' | 'prospect'
  id: number | string
  name: string
  /** The member's number. */
  detail: string
}

/**
 * Returns the member or prospect of a consultation. An inquiry from the homepage that was never linked has
 * neither.
 */
export function consultedPerson(record: Partial<Consultation>): ConsultedPerson | undefined {
  const [member, prospect] = [asRecord(record.member), asRecord(record.prospect)]
  const name = record.member_name || member?.name || prospect?.name || ''
  const memberId = record.member_id ?? member?.id
  if (prospect?.id) return { type: 'prospect', id: prospect.id, name, detail: '' }
  return memberId
    ? { type: 'member', id: memberId, name, detail: String(member?.member_id ?? '') }
    : undefined
}

/**
 * Returns the values that tell people with the same name apart. Prospects have no number, and a prospect can
 * have the same id as a member.
 */
export function whoIsConsulted(row: ConsultationListRow) {
  const { type, id, detail } = consultedPerson(row) ?? {}
  const isMember = type === 'member'
  return {
    id: isMember ? id : `${type}:${id ?? row.id}`,
    name: row.name,
    ...((detail || !isMember) && { number: detail }),
  }
}

/** Converts the server's different record formats to one row. */
export function mapConsultationRow(record: Consultation) {
  const [member, prospect, inquiry] = [
    asRecord(record.member),
    asRecord(record.prospect),
    record.homepage_inquiry,
  ]
  const content = consultationContent(record)
  let safe: string | undefined
  let preview: string | undefined
  return {
    ...record,
    member_id: record.member_id ?? member?.id ?? null,
    name: record.member_name || member?.name || prospect?.name || inquiry?.name || '-',
    photo_url: record.member_photo || member?.photo_url || member?.photo || '',
    member_tel: record.member_tel || record.tel || member?.tel || prospect?.tel || inquiry?.phone || '',
    source: record.source || (inquiry && '홈페이지') || (prospect && '예비') || '',
    tags_detail: record.tags_detail ?? [],
    // Getters, because a list may hold thousands of rows: only the visible ones are converted.
    /** Sanitized HTML. */
    get content_raw() {
      return (safe ??= sanitizeRichText(content))
    },
    get content_preview() {
      return (preview ??= textPreview(content))
    },
    status_display: record.status_display || CONSULTATION_STATUSES[record.status] || record.status || '-',
  }
}

type Person = Partial<Omit<ConsultedMember, 'id'>> & { id: number | string }

/** Older responses contain only the id instead of the record. */
function asRecord(value: Consultation['member'] | Consultation['prospect']): Person | undefined {
  if (!value) return undefined
  return typeof value === 'object' ? value : { id: value }
}

/** Returns the time as "2026-03-04 14:05", or "-" if there is none. */
export const consultationTime = ({ scheduled_at }: Pick<Consultation, 'scheduled_at'>) =>
  seoulMinute(scheduled_at).replace('T', ' ') || '-'
