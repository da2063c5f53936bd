/*
 * Lists the calling account's devices without their `fcm_token`, registers new ones and removes
 * them by id.
 */
import type { Subsystem } from '../core/server'
import { devices } from '../tables/devices'

const routes: Subsystem = (on) => {
  on('GET /user/devices/', ({ world, user }) =>
    world
      .rows(devices)
      .rows.filter((row) => row.user === user)
      .map(({ user: _, fcm_token, ...shown }) => shown),
  )
  on('POST /user/devices/', ({ world, user, body }) => {
    const now = world.now.toISOString()
    // Server values come after the body, so the request can't override the owner or the times.
    return world.rows(devices).add({ ...body, user, is_active: true, last_seen_at: now, created_at: now })
  })
  on('DELETE /user/devices/{id}/', ({ world, id }) => world.rows(devices).remove(id))
}
export default routes
