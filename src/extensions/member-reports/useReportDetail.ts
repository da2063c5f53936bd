/*
 * Loads a batch of reports with its paged member list, and keeps track of which report is being
 * edited. Opening a row records its id and its place in the list; after a save, the list is loaded
 * again and compared with the rows from before to pick the next report. If this page has none
 * left, later pages are turned one by one until a writable report is found or the list ends.
 */
import { nextTick, ref, shallowRef, watch } from 'vue'
import { until } from '@vueuse/core'
import { useListFilters } from '@/composables/table/useListFilters'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { toLabelOptions } from '@/utils/labelIn'
import { useMemberInUrl } from '../shared/useMemberInUrl'
import { useRecordMembers } from '../shared/useRecordMembers'
import { memberReportsApi as api } from './api'
import { isWritable, nextEntry } from './nextEntry'
import { ENTRY_STATE_LABELS, toPerson, type MemberReportEntry, type ReportEntryRow } from './records'

export type ReportDetailState = ReturnType<typeof useReportDetail>

/** State of the page for one set of reports: its members, the selection, and moving to the next report. */
export function useReportDetail(code: string, id: string) {
  const memberText = useMemberTitleText()
  const { member } = useMemberInUrl()
  const notice = ref('')

  const page = useRecordMembers({
    settings: (signal) => api.settings(code, signal),
    record: (signal) => api.batch(code, id, signal),
    failure: '리포트를 불러오지 못했습니다. 다시 시도해 주세요.',
    members: {
      columns: [
        { accessorKey: 'selected', header: '선택', cellType: 'select' },
        { accessorKey: 'member_name', header: memberText('회원명') },
        { accessorKey: 'member_number', header: memberText('회원번호') },
        { accessorKey: 'state', header: '작성 상태', cellType: 'status', exportValue: stateOf },
        { accessorKey: 'published', header: '공개 상태', exportValue: publicationOf },
        { accessorKey: 'actions', header: '작업', cellType: 'actions' },
      ],
      fetchPage: (params, signal) => api.entries(code, id, params, signal),
      filters: useListFilters('report-entry-filters', {
        state: {
          label: '작성 상태',
          choices: [{ value: '', label: '전체 상태' }, ...toLabelOptions(ENTRY_STATE_LABELS)],
        },
      }),
      toPerson,
      query: () => ({ member: member.value }),
      sortKeys: ['member_name', 'member_number', 'state', 'published'],
      defaultSort: 'member_number|asc',
      defaultSortLabel: '번호순',
      filename: '리포트 대상 목록.xlsx',
    },
  })
  const { records } = page.list

  const opened = shallowRef<{ id: string; place: number }>()
  const isEditing = ref(false)
  // Another member in the address narrows the list through the query below, so an editor that is
  // still open is closed.
  watch(member, () => (isEditing.value = false))

  return { ...page, batch: page.record, notice, opened, isEditing, open, saved }

  function open(row: ReportEntryRow) {
    notice.value = ''
    // The place is kept because the row may be gone from the list by the time its save is handled.
    opened.value = { id: row.id, place: records.rows.findIndex((one) => one.id === row.id) }
    isEditing.value = true
  }

  /** Called after a report was saved and its editor has closed. `goesOn`: open the next one. */
  async function saved(entry: MemberReportEntry, goesOn: boolean) {
    // Both values are read before the refresh, which brings in the list as it stands after the
    // save.
    const openedAt = opened.value?.place ?? 0
    const before = records.rows
    notice.value = '작성 내용을 저장했습니다.'
    await page.refresh()
    // Stop if another report was opened meanwhile, or the list couldn't be loaded.
    if (!goesOn || isEditing.value || records.error) return
    // A report on this page has priority; the pages after it are tried only if nextEntry finds
    // none here.
    const next = nextEntry({
      saved: entry.id,
      openedAt,
      before,
      after: records.rows,
      hasMorePages: hasMorePages(),
    })
    if (typeof next === 'object') return open(next.row)
    // The result 'end' skips the loop. Otherwise a page with only colleagues' reports leads on to
    // the next one, and running out of pages leads to the closing notice.
    for (let hasNext = next === 'next page'; hasNext; hasNext = hasMorePages()) {
      await turnPage()
      // The user may have opened a report while the page was loading, and that choice must not be
      // replaced.
      if (isEditing.value || records.error) return
      const row = records.rows.find(isWritable)
      if (row) return open(row)
    }
    notice.value = memberText('현재 목록의 마지막 회원까지 저장했습니다.')
  }

  function hasMorePages() {
    // Pages count from 1: page 2 of 20 rows covers 40, so a count of 41 leaves another page and a
    // count of 40 doesn't.
    return records.page * records.pageSize < records.count
  }

  async function turnPage() {
    records.page++
    // Gives the list a tick to react to the new page number. Without it, loading could still be
    // false and the wait below would end at once, with the old rows.
    await nextTick()
    await until(() => records.loading).toBe(false)
  }
}

export const stateOf = ({ state }: ReportEntryRow) =>
  state === 'completed' ? ENTRY_STATE_LABELS.completed : ENTRY_STATE_LABELS.draft
export function publicationOf({ published_at, needs_publish }: ReportEntryRow) {
  // This comes first, so a report without a publication date counts as unpublished whatever
  // needs_publish says.
  if (!published_at) return '미공개'
  return needs_publish ? '수정본 미공개' : '공개'
}
