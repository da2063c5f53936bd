import type { Member } from '@/api/members'

/** Whose card it is; `member_id` is the number on it. */
export type CardMember = Pick<Member, 'id' | 'name' | 'member_id'>
