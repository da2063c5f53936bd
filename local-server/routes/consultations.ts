import type { ConsultationStatistics } from '../../src/api/consultations'
import { coveredMonths, monthlyReport } from '../core/months'
import type { Call, Subsystem } from '../core/server'
import { type ConsultationRow, consultations } from '../tables/consultations'
import { members } from '../tables/members'
import { prospects } from '../tables/prospects'
import { changedTags, tagDetails, tagDistribution } from '../tables/tags'

const STATUS_LABELS = { reserved: '상담 예정', done: '상담 완료', cancelled: '취소' }

const shown = (call: Call) => (row: ConsultationRow) => {
  const member = call.rows(members).rows.find(({ id }) => id === row.member)
  const prospect = call.rows(prospects).rows.find(({ id }) => id === row.prospect)
  const { tag_ids, ...values } = row
  return {
    ...values,
    member: member && {
      id: member.id,
      name: member.name,
      member_id: member.member_id,
      photo_url: member.photo_url,
      tel: member.tel,
    },
    prospect: prospect && { id: prospect.id, name: prospect.name, tel: prospect.tel },
    status_display: STATUS_LABELS[row.status],
    tags_detail: tagDetails(call, 'consultation', tag_ids),
    /** Only used for searching and sorting. */
    name: member?.name ?? prospect?.name ?? row.homepage_inquiry?.name,
  }
}

function statistics(call: Call): ConsultationStatistics {
  const { today, now } = call.world
  const rows = call.rows(consultations).rows
  const count = (test: (row: ConsultationRow) => unknown) => rows.filter(test).length
  const at = (row: ConsultationRow) => row.scheduled_at ?? ''
  const { months, period } = coveredMonths(today)
  const done = count((row) => row.status === 'done')
  const reserved = count((row) => row.status === 'reserved')
  const written = count((row) => row.status === 'done' && row.content)
  const isAhead = (row: ConsultationRow) => Date.parse(at(row)) > now.getTime()
  return {
    total: rows.length,
    today: count((row) => at(row).startsWith(today)),
    this_month: count((row) => at(row).startsWith(months.at(-1)!)),
    previous_month: count((row) => at(row).startsWith(months.at(-2)!)),
    reserved,
    done,
    cancelled: rows.length - done - reserved,
    unique_members: new Set(rows.map((row) => row.member).filter(Boolean)).size,
    upcoming: count((row) => row.status === 'reserved' && isAhead(row)),
    overdue: count((row) => row.status === 'reserved' && at(row) && !isAhead(row)),
    completion_rate: (done / (done + reserved || 1)) * 100,
    content_recorded: written,
    content_recorded_rate: (written / (done || 1)) * 100,
    result_recorded: 0,
    result_recorded_rate: 0,
    monthly: months.map((month) => ({
      month,
      total: count((row) => at(row).startsWith(month)),
      done: count((row) => at(row).startsWith(month) && row.status === 'done'),
    })),
    tag_distribution: tagDistribution(
      call,
      'consultation',
      rows.map((row) => row.tag_ids),
    ),
    as_of: now.toISOString(),
    ...period,
  }
}

function report(call: Call, month: string) {
  const { rows } = call.rows(consultations)
  return monthlyReport(call.world.today, month, (from, to) => {
    const counted = rows.filter(({ scheduled_at }) => {
      const day = scheduled_at?.slice(0, 10) ?? ''
      return day >= from && day <= to
    })
    return { total: counted.length, done: counted.filter(({ status }) => status === 'done').length }
  })
}

const routes: Subsystem = (on) => {
  on('GET /consultation/', (call) =>
    call.rows(consultations).page(call.query, {
      search: ['name', 'content'],
      filters: {
        status: true,
        tags: (row, ids) =>
          ids.split(',').some((id) => row.tags_detail.some((tag: { id: number }) => String(tag.id) === id)),
      },
      view: shown(call),
    }),
  )
  on('GET /consultation/{id}/', (call) => shown(call)(call.rows(consultations).get(call.id)))
  on('POST /consultation/', (call) => shown(call)(call.rows(consultations).add(call.body)))
  on('PUT /consultation/{id}/', (call) => shown(call)(call.rows(consultations).change(call.id, call.body)))
  on('DELETE /consultation/{id}/', (call) => call.rows(consultations).remove(call.id))
  on('GET /consultation/by-member/{id}/', (call) =>
    call
      .rows(consultations)
      .rows.filter((row) => String(row.member) === call.id)
      .map(shown(call)),
  )
  on('GET /consultation/stats/', (call) => {
    const month = call.query.get('report_month')
    return month ? report(call, month) : statistics(call)
  })
  on('POST /consultation/bulk/', (call) => {
    const { ids, action, status, ...change } = call.body
    const rows = call.rows(consultations)
    for (const id of ids) {
      if (action === 'delete') rows.remove(id)
      else if (action === 'status') rows.change(id, { status })
      else rows.change(id, { tag_ids: changedTags(rows.get(id).tag_ids, change) })
    }
    return { count: ids.length }
  })
  on('GET /consultation/targets/', (call) => {
    const search = call.query.get('q') ?? ''
    const found = <Row extends { name: string }>(rows: Row[]) =>
      rows.filter((row) => row.name.includes(search)).slice(0, 20)
    return {
      members: found(call.rows(members).rows).map(({ id, name, member_id }) => ({
        type: 'member',
        id,
        name,
        member_id,
      })),
      prospects: found(call.rows(prospects).rows).map(({ id, name }) => ({ type: 'prospect', id, name })),
    }
  })
}
export default routes
