import { computed } from 'vue'
import { useListFilters } from '@/composables/table/useListFilters'
import { useMemberTitle, useMemberTitleText } from '@/core/center/memberTitle'
import type { TableColumn } from '@/core/tableTypes'
import { useRecordMembers } from '../shared/useRecordMembers'
import { useToolFile } from '../shared/useToolFile'
import { examBuilderApi as api } from './api'
import { isExamOver, participantStateText } from './questions'
import { PARTICIPANT_STATUS_LABELS, toPerson, type ExamParticipant, type ParticipantState } from './records'

const STATES = Object.keys(PARTICIPANT_STATUS_LABELS) as ParticipantState[]
export type ExamDetailState = ReturnType<typeof useExamDetail>

/** Logic of an exam's page for staff: its participants, the selection and PDF files. */
export function useExamDetail(code: string, id: string) {
  const memberTitle = useMemberTitle()
  const memberText = useMemberTitleText()

  const filters = useListFilters('participant-filters', {
    state: {
      label: '응시 상태',
      choices: () => [
        { value: '', label: '전체 상태' },
        ...STATES.map((value) => ({ value, label: participantStateText(value, hasEnded()) })),
      ],
    },
    pending: { label: '미채점 답안만', tick: true },
  })
  const columns = computed<TableColumn<ExamParticipant>[]>(() => [
    { accessorKey: 'selected', header: '선택', cellType: 'select' },
    {
      accessorKey: 'name',
      header: memberTitle.value,
      cellType: 'name',
      exportValue: ({ member_name }) => member_name,
    },
    {
      accessorKey: 'state',
      header: '응시 상태',
      cellType: 'status',
      exportValue: stateOf,
    },
    { accessorKey: 'score', header: '점수', exportValue: scoreOf },
    { accessorKey: 'published', header: '공개·반영', exportValue: publicationOf },
    { accessorKey: 'actions', header: '관리', cellType: 'actions' },
  ])
  const page = useRecordMembers({
    settings: (signal) => api.settings(code, signal),
    record: (signal) => api.exam(code, id, signal),
    failure: '시험을 불러오지 못했습니다. 다시 시도해 주세요.',
    members: {
      columns,
      fetchPage: (params, signal) => api.participants(code, id, params, signal),
      filters,
      toPerson,
      sortKeys: ['name', 'state', 'published'],
      defaultSortLabel: '번호순',
      filename: '시험 응시 내역.xlsx',
    },
    choice: { most: Infinity },
  })
  const { record: exam } = page
  const file = useToolFile()

  return {
    ...page,
    code,
    exam,
    stateOf,
    scoreOf,
    isGradable: ({ state, can_edit }: ExamParticipant) => state === 'submitted' && can_edit,
    file,
    saveMembersPaper: () => save({ key: false }, '문제지'),
    saveTeachersPaper: () => save({ key: true }, '정답'),
    saveResult: (row: ExamParticipant) => save({ participant_id: row.id }, exam.value!.title, row.name),
    refresh,
    memberText,
  }

  function hasEnded(): boolean {
    return isExamOver(exam.value)
  }

  function stateOf({ state }: ExamParticipant): string {
    return participantStateText(state, hasEnded())
  }

  function scoreOf({ state, score }: ExamParticipant): string {
    if (score !== null) return `${score} / ${exam.value?.maximum}`
    return state === 'submitted' ? '채점 대기' : '—'
  }

  async function refresh() {
    file.reset()
    await page.refresh()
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
