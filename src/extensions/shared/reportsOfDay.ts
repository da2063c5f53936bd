import { request } from '@/api/request'
import { isHiddenOrGone } from '@/core/errors'
import type { PagedListPage } from '@/core/tableTypes'

interface ReportBatch {
  id: number | string
  title: string
  start: string
  end: string
}
const MOST = 100

/**
 * Returns the reports whose period includes the date, published or not. They keep a copy of the day's results, so a correction of the
 * day doesn't change them.
 */
export async function reportsOfDay(center: string, date: string, members: number[], signal: AbortSignal) {
  const params = {
    state: 'active',
    ordering: '-period',
    page_size: MOST,
    member: members.length === 1 ? members[0] : '',
  }
  try {
    const { results } = await request.get<PagedListPage<ReportBatch>>(center, '/member-reports/batches/', {
      params,
      signal,
    })
    return results.filter(({ start, end }) => start <= date && date <= end)
  } catch (cause) {
    // The centre doesn't use reports, or this user may not see them.
    if (isHiddenOrGone(cause)) return []
    throw cause
  }
}
