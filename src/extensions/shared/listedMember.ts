/** Whom a record is about, as servers name them beside it. */
export interface ListedMember {
  id: number | string
  name: string
  /** The number shown beside the name. */
  member_id: string | number
}
