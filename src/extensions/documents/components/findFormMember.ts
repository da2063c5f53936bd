import { listOf } from '@/utils/listOf'
import { formsApi as api } from '../api'
import type { FormMember } from '../records'

/** Loads a member by id. Returns `undefined` if the centre has no such member. */
export async function findFormMember(code: string, id: number | string, signal?: AbortSignal) {
  const rows = listOf<FormMember>(await api.members(code, { id }, signal))
  return rows.find((row) => String(row.id) === String(id))
}
