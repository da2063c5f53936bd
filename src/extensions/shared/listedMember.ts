import type { CardNumber } from '@/api/cardNumber'

/** Whom a record is about, as servers name them beside it. */
export interface ListedMember {
  id: number | string
  name: string
  member_id: CardNumber
}
