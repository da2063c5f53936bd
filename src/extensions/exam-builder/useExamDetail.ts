import { computed, ref } from 'vue'
import { useListFilters } from '@/composables/table/useListFilters'
import { useLoad } from '@/composables/useLoad'
import { useToolRecords } from '@/composables/useToolRecords'
import { useToolTable } from '@/composables/useToolTable'
import { useMemberTitle, useMemberTitleText } from '@/core/center/memberTitle'
import type { TableColumn } from '@/core/tableTypes'
import { toLabelOptions } from '@/utils/labelIn'
import { useChosenRows } from '../shared/useChosenRows'
import { useToolFile } from '../shared/useToolFile'
import { examBuilderApi as api } from './api'
import { PARTICIPANT_STATUS_LABELS, type ExamParticipant } from './records'

export type ExamDetailState = ReturnType<typeof useExamDetail>

/** One exam as it is conducted: its participants, those that were chosen, and its files. */
export function useExamDetail(code: string, id: string) {
  const memberTitle = useMemberTitle()
  const memberText = useMemberTitleText()

  const base = useLoad({
    key: id,
    read: async (examId, signal) => {
      const [settings, exam] = await Promise.all([api.settings(code, signal), api.exam(code, examId, signal)])
      return { settings, exam }
    },
    failure: '시험을 불러오지 못했습니다. 다시 시도해 주세요.',
    tellsReason: true,
  })
  const exam = computed(() => base.data.value?.exam)

  const search = ref('')
  const filters = useListFilters('participant-filters', {
    state: {
      label: '응시 상태',
      choices: [{ value: '', label: '전체 상태' }, ...toLabelOptions(PARTICIPANT_STATUS_LABELS)],
    },
    pending: { label: '미채점 답안만', tick: true },
  })
  const page = ref(1)
  const scoreOf = ({ state, score }: ExamParticipant) => {
    if (score !== null) return `${score} / ${exam.value?.maximum}`
    return state === 'submitted' ? '채점 대기' : '—'
  }
  const columns = computed<TableColumn<ExamParticipant>[]>(() => [
    { accessorKey: 'selected', header: '선택', export: false },
    { accessorKey: 'name', header: memberTitle.value, exportValue: ({ member_name }) => member_name },
    {
      accessorKey: 'state',
      header: '응시 상태',
      cellType: 'plain',
      exportValue: ({ state }) => PARTICIPANT_STATUS_LABELS[state],
    },
    { accessorKey: 'score', header: '점수', exportValue: scoreOf },
    { accessorKey: 'published', header: '공개·반영', exportValue: publicationOf },
    { accessorKey: 'actions', header: '관리', export: false },
  ])
  const source = {
    fetchPage: (params: object, signal: AbortSignal) => api.participants(code, id, params, signal),
    query: () => ({ ...filters.query.value, search: search.value.trim() }),
  }
  const table = useToolTable(columns, {
    page,
    sortKeys: ['name', 'state', 'published'],
    defaultSortLabel: '번호순',
    export: { ...source, filename: '시험 응시 내역.xlsx' },
  })
  table.remember({ search })
  const records = useToolRecords<ExamParticipant>(table, { page, ...source, tellsReason: true })
  const choice = useChosenRows<ExamParticipant>({
    fetchPage: source.fetchPage,
    scope: source.query,
    all: source.query,
    most: Infinity,
  })

  const file = useToolFile()

  return {
    code,
    base,
    exam,
    settings: computed(() => base.data.value?.settings),
    search,
    filters,
    table,
    records,
    choice,
    scoreOf,
    isGradable: ({ state, can_edit }: ExamParticipant) => state === 'submitted' && can_edit,
    file,
    saveMembersPaper: () => save({ key: false }, '문제지'),
    saveTeachersPaper: () => save({ key: true }, '정답'),
    saveResult: (row: ExamParticipant) => save({ participant_id: row.id }, exam.value!.title, row.name),
    refresh,
    memberText,
  }

  /** What was chosen is no longer what the server has. */
  async function refresh() {
    choice.clear()
    file.reset()
    await Promise.all([base.reload(), records.reload()])
  }

  function save(body: Parameters<typeof api.export>[2], kind: string, of = exam.value!.title) {
    return file.save(() => api.export(code, id, body), `${of}-${kind}.pdf`)
  }
}

export const publicationOf = ({ published_at, needs_publish, needs_transfer }: ExamParticipant) =>
  [
    published_at ? '공개' : '비공개',
    ...(needs_publish ? ['재공개 필요'] : []),
    ...(needs_transfer ? ['성적 재반영 필요'] : []),
  ].join(' · ')
