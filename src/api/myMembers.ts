import type { CardNumber } from './cardNumber'
import { request } from './request'

type Id = string | number

/** A member linked to the signed-in account: the user or a child. */
export interface MyMember {
  id: Id
  name: string
  /** Set only if a single member is loaded. */
  member_id?: CardNumber
  center_code?: string
  /** A code, or a record with one. */
  center?: string | { center_code?: string; code?: string; name?: string } | null
  center_name?: string
}
export interface MyAttendanceCard {
  name: string
  member_id: CardNumber
  format: 'qr' | 'barcode'
}
const path = (id: Id) => `/member/my/${encodeURIComponent(id)}/`

export const listMyMembers = (center: string | undefined, signal?: AbortSignal) =>
  request.get<MyMember[]>(center, '/member/my/', { signal })
export const readMyMember = (center: string | undefined, id: Id, signal?: AbortSignal) =>
  request.get<MyMember>(center, path(id), { signal })
export const readMyAttendanceCard = (center: string, id: Id, signal?: AbortSignal) =>
  request.get<MyAttendanceCard>(center, `${path(id)}attendance-card/`, { signal })
