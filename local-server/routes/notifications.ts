import type { Subsystem } from '../core/server'
import { settingsOf } from '../tables/centerSettings'
import { members } from '../tables/members'

const routes: Subsystem = (on) => {
  on('POST /notification/recipients/', (call) => {
    const ids = new Set<string>(call.body.member_ids)
    const known = call.rows(members).rows.filter(({ id }) => ids.has(String(id)))
    return { results: known.map(({ id, name, tel }) => ({ id, name, tel })) }
  })
  on('GET /notification/balance/', ({ world, center }) => {
    const { popbill_id, popbill_corp_num, is_popbill_linked, sender_number } = settingsOf(world, center)
    return { popbill_id, popbill_corp_num, is_popbill_linked, sender_number }
  })
  on('POST /notification/send/', ({ body }) => ({ sent_success: body.phone_number.length, sent_failed: 0 }))
}
export default routes
