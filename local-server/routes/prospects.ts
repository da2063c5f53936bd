/*
 * Manages prospects and keeps their consultations consistent when a prospect goes. Deleting
 * removes the consultations too, while convert hands them to the new member; both deal with them
 * before the prospect's own row. Single and bulk deletion share remove.
 */
import { resource } from '../core/kinds'
import type { Call, Subsystem } from '../core/server'
import { consultations } from '../tables/consultations'
import { prospects } from '../tables/prospects'

/**
 * Ids come from addresses as text and from request bodies in other forms, so both sides are
 * compared as text.
 */
const talksWith = (call: Call, id: unknown) =>
  call.rows(consultations).rows.filter(({ prospect }) => String(prospect) === String(id))

/** Deletes a prospect who has become a member. The consultations are assigned to the member. */
export function convert(call: Call, id: unknown, member: number) {
  // Clearing prospect means that talksWith no longer finds these rows.
  for (const row of talksWith(call, id)) Object.assign(row, { prospect: null, member })
  call.rows(prospects).remove(id)
}

function remove(call: Call, id: unknown) {
  for (const row of talksWith(call, id)) call.rows(consultations).remove(row.id)
  call.rows(prospects).remove(id)
}

const routes: Subsystem = (on) => {
  const rules = { name: { required: true, max: 20 } }
  resource(on, '/member/prospect/', prospects, { only: ['read', 'create', 'change'], rules })
  on('GET /member/prospect/', (call) => call.rows(prospects).rows)
  on('PUT /member/prospect/{id}/', (call) => call.rows(prospects).change(call.id, call.body))
  on('DELETE /member/prospect/{id}/', (call) => remove(call, call.id))
  on('POST /member/prospect/bulk/', (call) => {
    const { ids, action, status } = call.body
    for (const id of ids)
      if (action === 'delete') remove(call, id)
      else call.rows(prospects).change(id, { status })
    // This counts the ids in the request, so an id given twice counts twice.
    return { count: ids.length }
  })
}
export default routes
