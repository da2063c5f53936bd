import type { Call, Subsystem } from '../core/server'
import type { World } from '../core/world'
import { appearances } from '../tables/appearance'
import { settingsOf } from '../tables/centerSettings'
import { memberships } from '../tables/centers'

const APPEARANCE = ['member_title', 'color_skin', 'attendance_card_format']
const appearanceOf = (world: World, center: string) =>
  world.rows(appearances).rows.find(({ center_code }) => center_code === center)

function record({ world, center }: Call) {
  const people = world.rows(memberships).rows.find(({ center_code }) => center_code === center)
  return { ...settingsOf(world, center), ...appearanceOf(world, center), center_name: people?.center_name }
}

export default ((on) => {
  on('GET /center/setting/', record)
  on('PATCH /center/setting/', (call) => {
    const { world, center, body } = call
    const { center_name, ...fields } = body as Record<string, string>
    const kept = settingsOf(world, center)
    for (const [name, value] of Object.entries(fields)) {
      const holder = APPEARANCE.includes(name) ? appearanceOf(world, center) : kept
      Object.assign(holder ?? {}, { [name]: value })
    }
    for (const row of world.rows(memberships).rows)
      if (center_name && row.center_code === center) row.center_name = center_name
    kept.is_popbill_linked &&= !!kept.popbill_id
    return record(call)
  })
}) satisfies Subsystem
