/*
 * Serves exam results over time, with the change in score since the previous exam of the same
 * series. Both list routes pick grade entries, pass them through historyRows for sorting and
 * comparison, and then through historyPage for filtering and paging. One route shows the current
 * results of a single member, while the others read the stored published copy of the caller's own
 * members. Comparison comes before paging, so the earlier result may lie on another page.
 */
import type { GradeHistoryRow } from '../../src/extensions/grade-management/records'
import { found } from '../core/errors'
import type { Call, Subsystem } from '../core/server'
import { Table } from '../core/store'
import { uuidOf } from '../core/uuid'
import { ownChildren, ownMembers, pdf } from '../tables/extensions'
import { examFilters, gradeEntries, gradeExams, shownGradeEntry, type GradeEntryRow } from '../tables/grades'

/**
 * Follows family_exam_id back until no exam matches and returns that first exam's id as the series
 * key. If exam 7 points to 5 and 5 points to 2, all three give "2". The references must not form a
 * loop, because nothing else ends the recursion.
 */
const familyOfExam = (call: Call, exam: { id: number; family_exam_id: string }): string => {
  const earlier =
    exam.family_exam_id && call.rows(gradeExams).rows.find(({ id }) => String(id) === exam.family_exam_id)
  return earlier ? familyOfExam(call, earlier) : String(exam.id)
}

/** Returns members' results, newest first, each with the previous result of the same exam series. */
function historyRows(call: Call, entries: GradeEntryRow[], isPublic: boolean): GradeHistoryRow[] {
  const show = shownGradeEntry(call)
  const rows = entries.map((entry) => {
    const exam = call.rows(gradeExams).get(entry.exam)
    // The public branch relies on the caller having filtered out entries without a published
    // result.
    const result = isPublic ? entry.published! : show(entry).result
    const family = familyOfExam(call, exam)
    return { entry, result: { ...result, exam_id: String(exam.id), family } }
  })
  // The search below depends on this order: the first match after a row is its latest earlier
  // result.
  rows.sort((a, b) => b.result.date.localeCompare(a.result.date))
  return rows.map(({ entry, result }, at) => {
    const earlier = rows.slice(at + 1).find((other) => {
      const isSameMember = other.entry.member_id === entry.member_id
      return isSameMember && other.result.family === result.family
    })
    // A missing answer, another status or an empty score gives null, so it is not mistaken for
    // zero points.
    const scoreOf = (answers: GradeEntryRow['answers'] | undefined, id: string) =>
      answers?.[id]?.status === 'scored' && answers[id].score ? Number(answers[id].score) : null
    return {
      id: uuidOf(entry.id),
      revision: entry.revision,
      result,
      comparison: result.subjects.map(({ id }) => {
        // Scores of 85 now and 78 before give a delta of 7. If either is null, the delta is null
        // too.
        const [now, before] = [scoreOf(result.answers, id), scoreOf(earlier?.result.answers, id)]
        return {
          subject_id: id,
          delta: now === null || before === null ? null : now - before,
          previous_title: earlier?.result.title ?? '',
        }
      }),
    }
  })
}
function historyPage(call: Call, rows: GradeHistoryRow[]) {
  // The result's fields are lifted to the top level so that the table filters can reach them, and
  // the full row travels along to be unpacked afterwards.
  const listed = rows.map((row) => ({ ...row.result, row }))
  const page = new Table(listed as never[]).page(call.query, { filters: examFilters })
  return { ...page, results: page.results.map(({ row }) => row) }
}

const published = (call: Call) => {
  const own = ownMembers(call)
  return call
    .rows(gradeEntries)
    .rows.filter(
      (row) =>
        row.published && own.has(row.member_id) && call.rows(gradeExams).get(row.exam).state !== 'cancelled',
    )
}

/** Lists members' results over time: all for employees, only published ones for families. */
export default ((on) => {
  const root = '/grade-management/'
  on(`GET ${root}history/`, (call) => {
    const own = call
      .rows(gradeEntries)
      .rows.filter(({ member_id }) => String(member_id) === call.query.get('member'))
    return historyPage(call, historyRows(call, own, false))
  })
  on(`GET ${root}results/`, (call) => {
    const member = call.query.get('member')
    // Without a member in the query, the results of all the caller's own members are listed.
    const own = published(call).filter(({ member_id }) => !member || String(member_id) === member)
    return { ...historyPage(call, historyRows(call, own, true)), members: ownChildren(call).slice(0, 30) }
  })
  on(`GET ${root}results/{entry}/`, (call) => {
    // The search runs within published(call), so an entry that is unpublished, cancelled or of
    // someone else's member is not matched.
    const row = found(published(call).find(({ id }) => uuidOf(id) === call.param('entry')))
    if (call.query.get('download') === 'pdf') return pdf(`Report card ${row.id}`)
    return { ...row.published, id: uuidOf(row.id), member_id: row.member_id }
  })
}) satisfies Subsystem
