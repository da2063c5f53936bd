import { computed } from 'vue'
import { listFilters, type ListFilters } from '@/composables/table/useListFilters'
import { useMemberTitleText } from '@/core/center/memberTitle'
import type { TableColumn } from '@/core/tableTypes'
import { toLabelOptions } from '@/utils/labelIn'
import { useRecordMembers } from '../shared/useRecordMembers'
import { gradeManagementApi as api } from './api'
import { formatGradeScore } from './grades'
import { GRADE_ENTRY_STATE_LABELS, toPerson, type GradeEntry, type GradeSubject } from './records'

/** Loads an exam and the list of its entries. Asks about unsaved scores before the list shows other entries. */
export function useEntryList(
  code: string,
  id: string,
  member: string,
  { subjects, mayLeave }: { subjects: () => GradeSubject[]; mayLeave: () => Promise<boolean> },
) {
  const memberText = useMemberTitleText()
  const filters: ListFilters = listFilters({
    state: {
      label: '진행 상태',
      choices: [{ value: '', label: '전체 상태' }, ...toLabelOptions(GRADE_ENTRY_STATE_LABELS)],
    },
    missing: { label: '미입력만 보기', tick: true },
    member: { label: memberText('선택한 회원'), tick: true, visible: () => !!filters.values.member },
  })
  filters.change({ member })

  const columns = computed<TableColumn<GradeEntry>[]>(() => [
    { accessorKey: 'select', header: '선택', cellType: 'select' },
    { accessorKey: 'member_name', header: memberText('회원') },
    {
      accessorKey: 'scores',
      header: '성적',
      exportValue: ({ answers }) =>
        subjects()
          .map((subject) => `${subject.name} ${formatGradeScore(subject, answers[subject.id])}`)
          .join(' · '),
    },
    {
      accessorKey: 'state',
      header: '진행',
      cellType: 'status',
      exportValue: ({ state }) => GRADE_ENTRY_STATE_LABELS[state],
    },
    {
      accessorKey: 'published',
      header: '공개 상태',
      exportValue: ({ published_at, needs_publish }) =>
        published_at ? (needs_publish ? '수정 후 미공개' : '공개') : '비공개',
    },
  ])
  return useRecordMembers({
    settings: (signal) => api.settings(code, signal),
    record: (signal) => api.exam(code, id, signal),
    failure: '성적을 불러오지 못했습니다. 다시 시도해 주세요.',
    members: {
      columns,
      fetchPage: (params, signal) => api.entries(code, id, params, signal),
      filters,
      forgetsViewState: true,
      toPerson,
      mayLeave,
      sortKeys: ['member_name', 'state', 'published'],
      defaultSortLabel: '번호순',
      filename: '성적 결과 목록.xlsx',
    },
    choice: {
      most: 1000,
      tooMany: '검색 조건을 좁혀 1,000명 이하로 선택해 주세요.',
      changed: '검색 조건이 바뀌었습니다. 다시 선택해 주세요.',
    },
  })
}
export type EntryList = ReturnType<typeof useEntryList>
