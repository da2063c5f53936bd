import { computed, reactive, ref, shallowRef, toRefs } from 'vue'
import { useToolRecords } from '@/composables/useToolRecords'
import { useToolTable } from '@/composables/useToolTable'
import type { TableColumn } from '@/core/tableTypes'
import { gradeManagementApi as api } from './api'
import { GRADE_EXAM_STATE_LABELS, type GradeExam, type GradeSettings } from './records'

export type ExamList = ReturnType<typeof useExamList>

const NO_FILTERS = { state: '', kind: '', subject: '', owner: '', from: '', to: '' }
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
  const filters = reactive({ ...NO_FILTERS })
  const page = ref(1)
  const query = () => ({
    search: search.value.trim(),
    state: filters.state,
    kind: filters.kind,
    subject: filters.subject,
    owner_id: filters.owner,
    date_from: filters.from,
    date_to: filters.to,
  })
  const fetchPage = (params: object, signal?: AbortSignal) => api.exams(code, params, signal)
  const table = useToolTable(COLUMNS, {
    page,
    sortKeys: ['title', 'date', 'state'],
    defaultSort: 'date|desc',
    defaultSortLabel: '최근 시험일순',
    viewPreferenceKey: 'grade-exams',
    export: { fetchPage, query, filename: '성적 목록.xlsx' },
  })
  table.remember({ search, ...toRefs(filters) })
  const records = useToolRecords<GradeExam>(table, { page, fetchPage: read, query, tellsReason: true })

  return {
    settings,
    search,
    filters,
    table,
    records,
    columns: COLUMNS,
    isFiltered: computed(() => !!search.value.trim() || Object.values(filters).some(Boolean)),
    reset: () => Object.assign(filters, NO_FILTERS),
  }

  async function read(params: object, signal: AbortSignal) {
    const [answer, exams] = await Promise.all([api.settings(code, signal), fetchPage(params, signal)])
    if (!signal.aborted) settings.value = answer
    return exams
  }
}
