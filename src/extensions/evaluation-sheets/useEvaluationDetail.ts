import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { useListFilters } from '@/composables/table/useListFilters'
import { useMemberTitle, useMemberTitleText } from '@/core/center/memberTitle'
import { isCancelled } from '@/core/errors'
import type { TableColumn } from '@/core/tableTypes'
import { ClientError } from '@/utils/clientError'
import { createLatestReads } from '@/utils/latestReads'
import { extensionErrorText } from '../shared/extensionClient'
import { useMemberInUrl } from '../shared/useMemberInUrl'
import { useRecordMembers } from '../shared/useRecordMembers'
import { evaluationSheetsApi as api } from './api'
import { EVALUATION_STATE_LABELS, toPerson, type EvaluationEntry, type EvaluationEntryRow } from './records'

type Tab = 'write' | 'results'
const STATES = (['waiting', 'draft', 'completed', 'skipped'] as const).map((value) => ({
  value,
  label: EVALUATION_STATE_LABELS[value],
}))
export type EvaluationDetailState = ReturnType<typeof useEvaluationDetail>

/** Logic of an evaluation's page: its members, the open entry and the selected results. */
export function useEvaluationDetail(
  code: string,
  id: string,
  /** Whether the open entry has unsaved input or is being saved. It must not be replaced then. */
  isInUse: () => boolean,
) {
  const memberName = useMemberTitle('명')
  const memberText = useMemberTitleText()
  const tab = ref<Tab>('write')
  const status = ref('')
  const problem = ref('')

  const filters = useListFilters('evaluation-entry-filters', {
    state: {
      label: '작성 상태',
      ariaLabel: () => memberText('회원 평가 상태'),
      choices: [{ value: '', label: '전체 상태' }, ...STATES],
    },
  })
  const columns = computed<TableColumn<EvaluationEntryRow>[]>(() => [
    { accessorKey: 'select', header: '선택', cellType: 'select' },
    { accessorKey: 'member_name', header: memberName.value },
    { accessorKey: 'evaluator_name', header: '담당자' },
    {
      accessorKey: 'state',
      header: '상태',
      cellType: 'status',
      exportValue: ({ state }) => EVALUATION_STATE_LABELS[state],
    },
    { accessorKey: 'score', header: '합계', exportValue: scoreOf },
    { accessorKey: 'published', header: '공개 여부', exportValue: publicationOf },
  ])
  const page = useRecordMembers({
    settings: (signal) => api.settings(code, signal),
    record: (signal) => api.evaluation(code, id, signal),
    failure: '평가를 불러오지 못했습니다. 다시 시도해 주세요.',
    members: {
      columns,
      toPerson,
      fetchPage: (params, signal) => api.entries(code, id, params, signal),
      filters,
      sortKeys: ['member_name', 'evaluator_name', 'state', 'published'],
      defaultSortLabel: '등록 순서',
      filename: '평가 대상 목록.xlsx',
    },
    choice: {
      all: (query) => ({ ...query, state: 'completed' }),
      isAllowed: ({ state }) => state === 'completed',
    },
  })
  const { base, record: evaluation } = page
  const { records } = page.list

  const entry = shallowRef<EvaluationEntry>()
  const openId = ref<number>()
  const isOpening = ref(false)
  const reads = createLatestReads()
  onScopeDispose(reads.dispose)

  const member = useMemberInUrl().member.value
  const wanted = member ? quietly(() => api.entries(code, id, { member })) : undefined
  // Open the first entry as soon as the evaluation and its members have loaded, but only once.
  const stopWaiting = watch(
    () => !!evaluation.value && !records.loading && !records.error,
    async (isReady) => {
      if (!isReady) return
      stopWaiting()
      const first = await firstEntry()
      if (first && tab.value === 'write' && openId.value === undefined) await open(first.id)
    },
  )

  return {
    ...page,
    code,
    id,
    tab,
    status,
    problem,
    evaluation,
    scoreOf,
    entry,
    openId,
    isOpening,
    open,
    showTab,
    saved,
    refresh,
    discard,
  }

  function scoreOf({ state, calculation }: EvaluationEntryRow): string {
    return evaluation.value?.snapshot.show_total && state !== 'skipped' && calculation?.total != null
      ? `${calculation.total} / ${calculation.maximum}`
      : ''
  }

  async function firstEntry() {
    const found = await wanted
    const isOpen = (row: EvaluationEntryRow) => row.can_edit && ['waiting', 'draft'].includes(row.state)
    return found?.results[0] || records.rows.find(isOpen) || records.rows[0]
  }

  async function open(entryId: number) {
    const signal = reads.start()
    openId.value = entryId
    entry.value = undefined
    problem.value = ''
    isOpening.value = true
    const found = await quietly(() => api.entry(code, id, entryId, signal), signal)
    if (signal.aborted) return
    entry.value = found
    isOpening.value = false
  }

  function showTab(next: Tab) {
    reads.cancelAll()
    tab.value = next
    entry.value = openId.value = undefined
    isOpening.value = false
    status.value = ''
    const first = records.rows[0]
    if (next === 'write' && first) void open(first.id)
  }

  /**
   * Loads everything again and clears the selection. The open entry stays on screen until its latest version
   * has loaded, and isn't replaced while it is in use.
   */
  async function refresh() {
    await page.refresh()
    const asked = openId.value
    if (tab.value !== 'write' || asked === undefined || isInUse()) return
    if (entry.value?.id !== asked) return open(asked)
    const signal = reads.start()
    const found = await quietly(() => api.entry(code, id, asked, signal), signal)
    if (found && !signal.aborted && !isInUse()) entry.value = found
  }

  /** Discards unsaved input. */
  function discard() {
    if (entry.value) entry.value = { ...entry.value }
  }

  /** Handles a saved entry. Opens the next member, unless the user is already editing this one again. */
  async function saved(answer: EvaluationEntry, isFinished: boolean) {
    entry.value = answer
    status.value = ''
    try {
      const [next] = await Promise.all([
        isFinished ? nextEntry(answer.id) : undefined,
        base.reload(),
        records.reload(),
      ])
      const failure = base.error.value || records.error
      if (failure) throw new ClientError(failure)
      if (!isFinished || openId.value !== answer.id || tab.value !== 'write' || isInUse()) return
      if (next) await open(next.id)
      else status.value = '저장했습니다. 현재 조회 범위에 다음 미작성 평가가 없습니다.'
    } catch (cause) {
      if (!isCancelled(cause))
        problem.value = `평가는 저장했습니다. 목록을 다시 불러오지 못했습니다. ${await extensionErrorText(cause)}`
    }
  }

  async function nextEntry(done: number) {
    for (const state of ['waiting', 'draft']) {
      const { results } = await api.entries(code, id, { state, editable: 'true', page_size: 1 })
      const next = results.find((row) => row.can_edit && row.id !== done)
      if (next) return next
    }
    return undefined
  }

  async function quietly<Answer>(read: () => Promise<Answer>, signal?: AbortSignal) {
    try {
      return await read()
    } catch (cause) {
      const text = isCancelled(cause) ? '' : await extensionErrorText(cause)
      if (!signal?.aborted) problem.value = text
      return undefined
    }
  }
}

export function publicationOf({ needs_publish, published_at }: EvaluationEntryRow) {
  if (needs_publish) return '수정 후 미공개'
  return published_at ? '공개' : '비공개'
}
