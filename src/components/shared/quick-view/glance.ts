import type { LinkedAccount } from '@/api/members'
import type { Tag } from '@/api/tags'

/** One thing known of a person: a text, or a number and who answers it. */
export interface GlanceLine {
  label: string
  text?: string | null
  phone?: string | null
  relation?: string
  /** Takes a whole row where there are two columns. */
  wide?: boolean
}
/** What members and employees have in common; a row of a list may hold less. */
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
/** What differs from one kind of person to the other. */
export interface GlanceWords {
  kind: string
  /** The day of joining. */
  start: string
  /** The status of those who have left, which also names the day and the reason. */
  end: string
  tags: string
}

export function accountLines({ id, username, user_name, email }: LinkedAccount) {
  const name = user_name || username || email || `사용자 #${id ?? '-'}`
  return { name, email, login: username && username !== name ? `계정: ${username}` : '' }
}
