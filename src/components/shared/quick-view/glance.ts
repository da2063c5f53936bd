import type { LinkedAccount } from '@/api/members'
import type { Tag } from '@/api/tags'

/** A fact about a person: a text, or a phone number and the relation of its owner. */
export interface GlanceLine {
  label: string
  text?: string | null
  phone?: string | null
  relation?: string
  /** Spans both columns. */
  wide?: boolean
}
/** Fields that members and employees share; the row of a list may have fewer. */
export interface GlancePerson {
  id?: number | string
  name?: string
  gender?: string
  birth?: string | null
  photo_url?: string
  photo?: string
  tel?: string
  tel_relation?: string
  phone_relation?: string
  relation?: string
  sub_tel?: string
  sub_tel_relation?: string
  sub_phone_relation?: string
  emergency_relation?: string
  email?: string
  address?: string
  address_detail?: string
  additional_info?: string
  status?: string
  start_day?: string | null
  end_day?: string | null
  end_reason?: string
  tags?: (number | string | Tag)[]
  tags_detail?: Tag[]
}
/** Words that differ between members and employees. */
export interface GlanceWords {
  kind: string
  /** Label of the joining day. */
  start: string
  /** Status of former members or employees, also used to label the last day and the reason. */
  end: string
  tags: string
}

export function accountLines({ id, username, user_name, email }: LinkedAccount) {
  const name = user_name || username || email || `사용자 #${id ?? '-'}`
  return { name, email, login: username && username !== name ? `계정: ${username}` : '' }
}
