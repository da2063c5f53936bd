import { computed, reactive, ref } from 'vue'
import { useToolTable } from '@/composables/useToolTable'
import { useMemberTitleText } from '@/core/center/memberTitle'
import type { TableColumn } from '@/core/tableTypes'
import { gradeManagementApi as api } from './api'
import { formatGradeScore } from './grades'
import { GRADE_ENTRY_STATE_LABELS, type GradeEntry, type GradeSubject } from './records'

export type GradeFilters = { search: string; state: string; missing: string; member: string }

/** How the entries of one exam are listed: what narrows them, their page, and the columns of their results. */
export function useEntryList(code: string, id: string, member: string, subjects: () => GradeSubject[]) {
  const memberText = useMemberTitleText()
  const page = ref(1)
  const filters = reactive<GradeFilters>({ search: '', state: '', missing: '', member })
  const query = () => ({
    search: filters.search.trim(),
    state: filters.state,
    missing: filters.missing || undefined,
    member: filters.member,
  })
  const fetchPage = (params: Record<string, unknown>, signal: AbortSignal) =>
    api.entries(code, id, params, signal)

  const columns = computed<TableColumn<GradeEntry>[]>(() => [
    { accessorKey: 'select', header: '선택', export: false },
    { accessorKey: 'member_name', header: memberText('회원') },
    {
      accessorKey: 'scores',
      header: '성적',
      exportValue: ({ answers }) =>
        subjects()
          .map((subject) => `${subject.name} ${formatGradeScore(subject, answers[subject.id])}`)
          .join(' · '),
    },
    { accessorKey: 'state', header: '진행', exportValue: ({ state }) => GRADE_ENTRY_STATE_LABELS[state] },
    {
      accessorKey: 'published',
      header: '공개 상태',
      exportValue: ({ published_at, needs_publish }) =>
        published_at ? (needs_publish ? '수정 후 미공개' : '공개') : '비공개',
    },
  ])
  const table = useToolTable(columns, {
    page,
    sortKeys: ['member_name', 'state', 'published'],
    defaultSortLabel: '번호순',
    export: { fetchPage, query, filename: '성적 결과 목록.xlsx' },
  })

  return { page, filters, query, fetchPage, table }
}
