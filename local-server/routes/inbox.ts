/*
 * Combines platform notices and an account's own events into one inbox that can be searched, read
 * and cleared. Notices are shared rows, so each account's read and hidden state is kept in a
 * separate mark, while events carry their own state. The "platform-" prefix on an id decides which
 * of the two a route works with.
 */
import type { InboxItem } from '../../src/api/inbox'
import { parseNoticeId } from '../../src/utils/platformNotice'
import { fail, found } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { accounts } from '../tables/accounts'
import { inbox } from '../tables/inbox'
import { isAddressed, noticeMark, platformNotices } from '../tables/platformNotices'

const PAGE_SIZE = 20

function noticesOf({ world, user }: Call): InboxItem[] {
  return world
    .rows(platformNotices)
    .rows.filter((notice) => notice.status === 'published' && isAddressed(world, user, notice))
    .filter(({ id }) => !noticeMark(world, user, id).hidden)
    .map(({ id, title, published_at }) => ({
      id: `platform-${id}`,
      kind: 'platform',
      source: 'platform',
      notice_id: id,
      title,
      sender: '오르베나',
      created_at: published_at,
      read_at: noticeMark(world, user, id).read_at ?? null,
    }))
}
/**
 * The owner is used for filtering and then removed from what the client gets.
 */
const eventsOf = ({ world, user }: Call): InboxItem[] =>
  world
    .rows(inbox)
    .rows.filter((row) => row.user === user)
    .map(({ user: _, ...item }) => item)

function list(call: Call) {
  const { query, world, user } = call
  // An empty term matches everything, because every text includes the empty text.
  const term = query.get('search')?.trim().toLowerCase() ?? ''
  const rows = [...noticesOf(call), ...(query.get('source') === 'platform' ? [] : eventsOf(call))]
    .filter(({ read_at }) => !query.get('unread') || !read_at)
    .filter(({ title, body, sender }) => [title, body, sender].join(' ').toLowerCase().includes(term))
    .sort((a, b) => Date.parse(b.created_at!) - Date.parse(a.created_at!))
  // Counted after the filters, so together with unread it gives the number of unread entries.
  if (query.get('count_only')) return { count: rows.length }

  const page = Number(query.get('page') ?? 1)
  // Built from the request's own address, so the search and filters carry over to the next page.
  // With 45 rows, page 2 has a next page since 40 < 45, but page 3 has none.
  const next = new URL(call.http.req.url)
  next.searchParams.set('page', String(page + 1))
  return {
    results: rows.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE),
    count: rows.length,
    next: page * PAGE_SIZE < rows.length ? next.href : null,
    can_manage_platform_notices: world.rows(accounts).get(user).can_manage_platform_notices,
  }
}

/** Returns the notice with this id, if it is for the account. */
function noticeOf(call: Call, name = call.id) {
  // Searches the visible notices, so one that is hidden, unpublished or meant for others gives a
  // 404.
  const item = noticesOf(call).find(({ id }) => id === name)
  return item ?? fail(404, '게시가 종료되었거나 볼 수 없는 소식입니다.')
}
const eventOf = (call: Call) =>
  found(call.world.rows(inbox).rows.find(({ id, user }) => String(id) === call.id && user === call.user))

const routes: Subsystem = (on) => {
  on('GET /notification/inbox/', list)
  on('GET /notification/inbox/{id}/', (call) => {
    const notice = noticeOf(call)
    const { content, attachments } = call.world.rows(platformNotices).get(notice.notice_id)
    return { ...notice, content, attachments }
  })
  on('POST /notification/inbox/{id}/read/', (call) => {
    const read_at = call.world.now.toISOString()
    const id = Number(parseNoticeId(call.id))
    // An event keeps its first read time when it is opened again.
    if (!call.id.startsWith('platform-')) return { read_at: (eventOf(call).read_at ??= read_at) }
    // Called for its check alone: it stops accounts that cannot see the notice.
    noticeOf(call)
    const mark = noticeMark(call.world, call.user, id)
    const notice = call.world.rows(platformNotices).get(id)
    // Must run before read_at is set below, so that each account is counted once.
    if (!mark.read_at) notice.read_count = (notice.read_count ?? 0) + 1
    return { read_at: (mark.read_at ??= read_at) }
  })
  on('DELETE /notification/inbox/{id}/', (call) => {
    if (!call.id.startsWith('platform-')) return call.world.rows(inbox).remove(eventOf(call).id)
    noticeOf(call)
    // Hides the notice for this account only; the shared row stays for the others.
    noticeMark(call.world, call.user, Number(parseNoticeId(call.id))).hidden = true
  })
}
export default routes
