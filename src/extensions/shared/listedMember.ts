import type { CardNumber } from '@/api/cardNumber'

/** The member that a record is about, as the server returns it with the record. */
export interface ListedMember {
  id: number | string
  name: string
  member_id: CardNumber
}
