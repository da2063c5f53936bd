/*
 * Shows an account the members linked to it: as a list, one by one, or as the data for an
 * attendance card. Single members are looked up among the linked ones only, so any other id ends
 * as not found.
 */
import type { MyAttendanceCard, MyMember } from '../../src/api/myMembers'
import { fail, found } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { appearances } from '../tables/appearance'
import { membershipOf } from '../tables/centers'
import { linkedMembers } from '../tables/members'

const ownOne = (call: Call) => found(linkedMembers(call).find(({ id }) => String(id) === call.id))

const where = (call: Call) => ({
  center_code: call.center,
  center_name: membershipOf(call, call.center)?.center_name,
})

export default ((on) => {
  on('GET /member/my/', (call) =>
    linkedMembers(call).map(({ id, name }): MyMember => ({ id, name, ...where(call) })),
  )
  on('GET /member/my/{id}/', (call): MyMember => {
    const { id, name, member_id } = ownOne(call)
    return { id, name, member_id, ...where(call) }
  })
  on('GET /member/my/{id}/attendance-card/', (call): MyAttendanceCard => {
    const { name, member_id } = ownOne(call)
    const { rows } = call.world.rows(appearances)
    // The rows carry a center code, so the one of the current center must be picked.
    const format = rows.find(({ center_code }) => center_code === call.center)?.attendance_card_format
    // A center without a row, or with another format, offers no card.
    if (format !== 'qr' && format !== 'barcode') return fail(403, {})
    return { name, member_id, format }
  })
}) satisfies Subsystem
