import { shallowRef, watch } from 'vue'
import { useListFilters } from '@/composables/table/useListFilters'
import { useListViewState } from '@/composables/useListViewState'
import { useToolList } from '@/composables/useToolList'
import type { TableColumn } from '@/core/tableTypes'
import { daysLater } from '@/utils/dates'
import { toLabelOptions } from '@/utils/labelIn'
import { plainText } from '@/utils/plainText'
import { useChosenRows } from '../shared/useChosenRows'
import { examBuilderApi as api } from './api'
import { MISTAKE_STATUS_LABELS, type ExamSettings, type MistakeRow, type MistakeSummary } from './records'

export type MistakesState = ReturnType<typeof useMistakes>
export interface ReviewedMember {
  id: number
  name: string
}

const STATUSES = [
  { value: 'pending', label: '다시 확인할 문제' },
  ...toLabelOptions(MISTAKE_STATUS_LABELS),
  { value: 'all', label: '전체 오답 이력' },
]
const DAYS = 90
const NO_UNIT = '__unclassified__'

export const unitOf = ({ unit }: { unit: string }) => unit || '미분류'
export const questionText = ({ question }: Pick<MistakeRow, 'question'>) =>
  plainText(question.body) || '이미지 문제'

/** Returns the first day of the default period, which ends today. */
export const reviewStart = (today: string) => daysLater(today, 1 - DAYS)

/** Logic of the list of questions that one member answered wrongly, and the selection for a new exam. */
export function useMistakes(code: string, settings: () => ExamSettings) {
  const { permissions, subjects } = settings()
  const columns: TableColumn<MistakeRow>[] = [
    ...(permissions.write ? [{ accessorKey: 'selected', header: '선택', cellType: 'select' as const }] : []),
    { accessorKey: 'title', header: '문제', cellType: 'title' },
    { accessorKey: 'subject_name', header: '과목' },
    { accessorKey: 'unit', header: '단원' },
    { accessorKey: 'status', header: '최근 결과', cellType: 'status' },
    { accessorKey: 'date', header: '시험일' },
  ]
  const member = shallowRef<ReviewedMember>()
  const summary = shallowRef<MistakeSummary>()
  const filters = useListFilters('mistake-filters', {
    start: {
      label: '시작일',
      get usual() {
        return reviewStart(settings().today)
      },
    },
    end: {
      label: '종료일',
      get usual() {
        return settings().today
      },
    },
    subject: {
      label: '과목',
      choices: [
        { value: '', label: '전체 과목' },
        ...subjects.map(({ id, name }) => ({ value: String(id), label: name })),
      ],
    },
    unit: { label: '단원', choices: () => [{ value: '', label: '전체 단원' }, ...units()] },
    status: { label: '결과', choices: STATUSES, usual: 'pending' },
  })
  const { values } = filters
  // If the page stays open overnight, move the default period to the new day.
  watch(
    () => settings().today,
    (today, before) => {
      if (values.end === before) values.end = today
      if (values.start === reviewStart(before)) values.start = reviewStart(today)
    },
    { flush: 'sync' },
  )
  const period = () => ({
    member: member.value?.id,
    start: values.start,
    end: values.end,
    subject: values.subject,
  })
  useListViewState('mistake-member', { member })
  watch(
    () => values.subject,
    () => (values.unit = ''),
    { flush: 'sync' },
  )
  const list = useToolList<MistakeRow>({
    columns,
    key: 'exam-review',
    filters,
    query: period,
    scope: () => member.value?.id,
    sortKeys: ['date', 'subject_name', 'unit', 'status'],
    defaultSort: 'date|desc',
    defaultSortLabel: '최근 시험일순',
    fetchPage,
  })
  const choice = useChosenRows<MistakeRow>({ fetchPage, scope: list.query, all: list.query })
  watch(
    () => member.value?.id,
    () => (summary.value = undefined),
    { flush: 'sync' },
  )

  return {
    member,
    filters,
    period,
    list,
    summary,
    choice,
  }

  async function fetchPage(params: Record<string, unknown>, signal: AbortSignal) {
    if (!member.value) return { results: [], count: 0 }
    const answer = await api.mistakes(code, params, signal)
    if (!signal.aborted) summary.value = answer
    return answer
  }

  function units() {
    const names = new Set(summary.value?.units.map(({ unit }) => unit))
    return [...names].map((unit) => ({ value: unit || NO_UNIT, label: unitOf({ unit }) }))
  }
}
