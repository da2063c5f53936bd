/*
 * Publishes notices to centres and reports how many people they reach. The preview and the
 * delivery both multiply countReached by PUSHED, so they use the same estimate. A notice published
 * with send_push starts with a delivery in preparation, and each later read of that single notice
 * moves it one stage on.
 */
import type { NoticeDraft } from '../../src/api/platformNotices'
import { fail } from '../core/errors'
import type { Subsystem } from '../core/server'
import { allCenters, countReached, platformNotices } from '../tables/platformNotices'

const PUSHED = 0.8
const MOST_CENTERS = 100

export default ((on) => {
  on('GET /notices/manage/', ({ world }) => world.rows(platformNotices).rows)
  on('GET /notices/manage/{id}/', ({ world, id }) => {
    const notice = world.rows(platformNotices).get(id)
    // The copy is taken before the delivery moves on, so this answer shows the present stage and
    // the next read shows the new one.
    const answer = structuredClone(notice)
    // Each request shows the next stage of sending the notifications: prepared, half sent, all sent.
    const { preparing, pending = 0, sent = 0 } = notice.delivery ?? {}
    const total = Math.round(countReached(world, notice) * PUSHED)
    // Floor and ceil keep the sum whole: a total of 41 becomes 20 sent and 21 pending. The next
    // read makes that 40 sent and 1 skipped, and later reads change nothing.
    if (preparing) notice.delivery = { sent: Math.floor(total / 2), pending: Math.ceil(total / 2) }
    else if (pending) notice.delivery = { sent: sent + pending - 1, skipped: 1 }
    return answer
  })
  on('GET /notices/manage/centers/', ({ world, query }) => {
    // Every text contains the empty term, so a request without a search gets the first centres up
    // to the limit.
    const term = query.get('search')?.toLowerCase() ?? ''
    return allCenters(world)
      .filter(({ center_code, center_name }) => `${center_code} ${center_name}`.toLowerCase().includes(term))
      .slice(0, MOST_CENTERS)
  })
  on(
    'POST /notices/manage/preview/',
    ({ world, body }) => {
      const recipient_count = countReached(world, body)
      return { recipient_count, push_recipient_count: Math.round(recipient_count * PUSHED) }
    },
    { preview: true },
  )
  on('POST /notices/manage/', ({ world, body }) => {
    const { request_key, ...draft } = body as NoticeDraft
    const notices = world.rows(platformNotices)
    return notices.add({
      ...draft,
      status: 'published',
      published_at: world.now.toISOString(),
      read_count: 0,
      ...(draft.send_push && { delivery: { preparing: true, status: 'pending' } }),
    })
  })
  on('PATCH /notices/manage/{id}/', ({ world, id, body }) => world.rows(platformNotices).change(id, body))
  on('POST /notices/manage/{id}/end/', ({ world, id }) => {
    const notice = world.rows(platformNotices).get(id)
    // A second end request fails, which keeps the first ended_at.
    if (notice.status === 'ended') fail(409, {})
    return Object.assign(notice, { status: 'ended', ended_at: world.now.toISOString() })
  })
}) satisfies Subsystem
