import { request } from '@/api/request'
import { failureKind, isGone } from '@/core/errors'
import type { PagedListPage } from '@/core/tableTypes'

interface PublishedReport {
  id: number | string
  title: string
  start: string
  end: string
  counts: { published: number }
}
const MOST = 100

/** The reports that families read of a period with this day. They keep what they were made of. */
export async function publishedReportsOf(
  center: string,
  date: string,
  members: number[],
  signal: AbortSignal,
) {
  const params = {
    state: 'active',
    ordering: '-period',
    page_size: MOST,
    member: members.length === 1 ? members[0] : '',
  }
  try {
    const { results } = await request.get<PagedListPage<PublishedReport>>(
      center,
      '/member-reports/batches/',
      { params, signal },
    )
    return results.filter(({ start, end, counts }) => start <= date && date <= end && counts.published > 0)
  } catch (cause) {
    // The centre makes no reports, or they are no matter of this user.
    if (isGone(cause) || failureKind(cause) === 'forbidden') return []
    throw cause
  }
}
