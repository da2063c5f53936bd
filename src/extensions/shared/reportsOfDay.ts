import { request } from '@/api/request'
import { isWithheld } from '@/core/errors'
import type { PagedListPage } from '@/core/tableTypes'

interface ReportBatch {
  id: number | string
  title: string
  start: string
  end: string
}
const MOST = 100

/** The reports about a period with this day, published or not. They keep what they were made of. */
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
    // The centre makes no reports, or they are no matter of this user.
    if (isWithheld(cause)) return []
    throw cause
  }
}
