import { table } from '../core/store'
import { INVITED_MEMBER } from './members'

interface Invite {
  id: number
  slug: string
  center_code: string
  /** The name of the person whose record the account will be linked to. */
  member_label: string
  role: string
  /** The member's or the employee's record that the account will belong to. */
  member?: number
  staff?: number
  is_expired?: boolean
  /** The account that has accepted the invitation. */
  user?: number
}

/** Sample invitations, one in each state. */
export const invites = table<Invite>('invites', () =>
  [
    { slug: 'MEMBER7K2Q4X', member_label: INVITED_MEMBER.name, role: 'member', member: INVITED_MEMBER.id },
    { slug: 'STAFF3W8P5TZ', member_label: '최유진', role: 'staff' },
    { slug: 'EXPIRED6H9VJ', member_label: '정하은', role: 'member', is_expired: true },
    { slug: 'USED1R4N8CBM', member_label: '박시우', role: 'member', user: 5 },
  ].map((row, index) => ({ ...row, id: index + 1, center_code: 'B2' })),
)
