import { computed, ref, shallowRef } from 'vue'
import { useListFilters } from '@/composables/table/useListFilters'
import { useToolRecords } from '@/composables/useToolRecords'
import { useToolTable } from '@/composables/useToolTable'
import type { TableColumn } from '@/core/tableTypes'
import { toLabelOptions } from '@/utils/labelIn'
import { gradeManagementApi as api } from './api'
import {
  GRADE_EXAM_KIND_LABELS,
  GRADE_EXAM_STATE_LABELS,
  type GradeExam,
  type GradeSettings,
} from './records'

export type ExamList = ReturnType<typeof useExamList>

const COLUMNS: TableColumn<GradeExam>[] = [
  { accessorKey: 'title', header: '시험명' },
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
    cellType: 'plain',
    exportValue: ({ state }) => GRADE_EXAM_STATE_LABELS[state],
  },
]

/** The exams of the centre or of a lesson, a page at a time. The settings come along, so that both tell of the same moment. */
export function useExamList(code: string) {
  const settings = shallowRef<GradeSettings>()
  const search = ref('')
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
  const page = ref(1)
  const query = () => ({ ...filters.query.value, search: search.value.trim() })
  const fetchPage = (params: object, signal?: AbortSignal) => api.exams(code, params, signal)
  const table = useToolTable(COLUMNS, {
    page,
    sortKeys: ['title', 'date', 'state'],
    defaultSort: 'date|desc',
    defaultSortLabel: '최근 시험일순',
    viewPreferenceKey: 'grade-exams',
    export: { fetchPage, query, filename: '성적 목록.xlsx' },
  })
  table.remember({ search })
  const records = useToolRecords<GradeExam>(table, { page, fetchPage: read, query, tellsReason: true })

  return {
    settings,
    search,
    filters,
    table,
    records,
    columns: COLUMNS,
    isFiltered: computed(() => !!search.value.trim() || filters.chips.value.length > 0),
  }

  async function read(params: object, signal: AbortSignal) {
    const [answer, exams] = await Promise.all([api.settings(code, signal), fetchPage(params, signal)])
    if (!signal.aborted) settings.value = answer
    return exams
  }
}
