import { shallowRef } from 'vue'
import { useListFilters } from '@/composables/table/useListFilters'
import { useToolList } from '@/composables/useToolList'
import type { TableColumn } from '@/core/tableTypes'
import { toLabelOptions } from '@/utils/labelIn'
import { gradeManagementApi as api } from './api'
import {
  GRADE_EXAM_KIND_LABELS,
  GRADE_EXAM_STATE_LABELS,
  type GradeExam,
  type GradeSettings,
} from './records'

const COLUMNS: TableColumn<GradeExam>[] = [
  { accessorKey: 'title', header: '시험명', cellType: 'title' },
  { accessorKey: 'date', header: '시험일' },
  {
    accessorKey: 'subjects',
    header: '과목',
    exportValue: ({ subjects }) => subjects.map(({ name }) => name).join(', '),
  },
  {
    accessorKey: 'progress',
    header: '입력 진행',
    exportValue: ({ counts: { confirmed, total, missing } }) =>
      `확정 ${confirmed} / ${total}명 · 미입력 ${missing}명`,
  },
  { accessorKey: 'published', header: '공개', exportValue: ({ counts }) => counts.published },
  {
    accessorKey: 'state',
    header: '상태',
    cellType: 'status',
    exportValue: ({ state }) => GRADE_EXAM_STATE_LABELS[state],
  },
]

/** The exams of the centre or of a lesson, one page at a time. The settings are loaded together with them. */
export function useExamList(code: string) {
  const settings = shallowRef<GradeSettings>()
  const filters = useListFilters('grade-exam-filters', {
    state: {
      label: '진행 상태',
      choices: [{ value: '', label: '전체 상태' }, ...toLabelOptions(GRADE_EXAM_STATE_LABELS)],
    },
    kind: {
      label: '시험 유형',
      choices: [{ value: '', label: '전체 유형' }, ...toLabelOptions(GRADE_EXAM_KIND_LABELS)],
    },
    subject: {
      label: '과목',
      choices: () => [
        { value: '', label: '전체 과목' },
        ...(settings.value?.subjects ?? []).map(({ id, name }) => ({ value: id, label: name })),
      ],
    },
    owner_id: {
      label: '담당자',
      searchable: true,
      choices: () => [
        { value: '', label: '전체 담당자' },
        ...(settings.value?.staff ?? []).map(({ id, name }) => ({ value: String(id), label: name })),
      ],
    },
    date_from: { label: '시작일' },
    date_to: { label: '종료일' },
  })
  const list = useToolList<GradeExam>({
    columns: COLUMNS,
    fetchPage: (params, signal) => api.exams(code, params, signal),
    readExtra: async (signal) => (settings.value = await api.settings(code, signal)),
    filters,
    sortKeys: ['title', 'date', 'state'],
    defaultSort: 'date|desc',
    defaultSortLabel: '최근 시험일순',
    viewPreferenceKey: 'grade-exams',
    filename: '성적 목록.xlsx',
  })
  return { settings, list }
}
