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

/** Whom the consultation was with; nobody when it began with an inquiry on the homepage and was never linked. */
export function consultedPerson(record: Partial<Consultation>): ConsultedPerson | undefined {
  const [member, prospect] = [asRecord(record.member), asRecord(record.prospect)]
  const name = record.member_name || member?.name || prospect?.name || ''
  const memberId = record.member_id ?? member?.id
  if (prospect?.id) return { type: 'prospect', id: prospect.id, name, detail: '' }
  return memberId
    ? { type: 'member', id: memberId, name, detail: String(member?.member_id ?? '') }
    : undefined
}

/** Tells people of one name apart: prospects have no number, and keys of their own. */
export function whoIsConsulted(row: ConsultationListRow) {
  const { type, id, detail } = consultedPerson(row) ?? {}
  const isMember = type === 'member'
  return {
    id: isMember ? id : `${type}:${id ?? row.id}`,
    name: row.name,
    ...((detail || !isMember) && { number: detail }),
  }
}

/** Records come in several forms; whoever shows one needs only this one. */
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
    // Worked out for the rows that are drawn: a list may hold thousands.
    /** Safe to be put into the page. */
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

/** Older answers carry the bare key in place of the record. */
function asRecord(value: Consultation['member'] | Consultation['prospect']): Person | undefined {
  if (!value) return undefined
  return typeof value === 'object' ? value : { id: value }
}

/** "2026-03-04 14:05", or "-". */
export const consultationTime = ({ scheduled_at }: Pick<Consultation, 'scheduled_at'>) =>
  seoulMinute(scheduled_at).replace('T', ' ') || '-'
