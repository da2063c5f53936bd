import { computed, nextTick, ref, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { useListFilters } from '@/composables/table/useListFilters'
import { useCenter } from '@/composables/useCenter'
import { useListViewState } from '@/composables/useListViewState'
import { useToday } from '@/composables/useToday'
import { useToolList } from '@/composables/useToolList'
import type { TableColumn } from '@/core/tableTypes'
import { toLabelOptions } from '@/utils/labelIn'
import { useMemberInUrl } from '../shared/useMemberInUrl'
import { examBuilderApi as api } from './api'
import { examStateText } from './questions'
import { EXAM_STATUS_LABELS, type ExamRow, type ExamSettings } from './records'

export type ExamTab = 'exams' | 'questions' | 'review'

const columns: TableColumn<ExamRow>[] = [
  { accessorKey: 'title', header: '시험명', cellType: 'title' },
  { accessorKey: 'date', header: '시험일' },
  { accessorKey: 'subject_name', header: '과목' },
  {
    accessorKey: 'progress',
    header: '진행',
    exportValue: ({ counts: { submitted, total, pending } }) =>
      `제출 ${submitted} / ${total}명 · 채점 대기 ${pending}명`,
  },
  { accessorKey: 'state', header: '상태', cellType: 'status', exportValue: examStateText },
]

/**
 * Logic of the list of exams, of the whole centre or one member. Each load also updates the user's rights.
 */
export function useExamList() {
  const code = useCenter()
  const settings = shallowRef<ExamSettings>()
  const { member, memberQuery } = useMemberInUrl()
  const filters = useListFilters('exam-filters', {
    archived: { label: '보관한 시험', tick: true },
    state: {
      label: '진행 상태',
      choices: [{ value: '', label: '전체 상태' }, ...toLabelOptions(EXAM_STATUS_LABELS)],
    },
  })
  const list = useToolList<ExamRow>({
    columns,
    fetchPage: (params, signal) => api.exams(code, params, signal),
    readExtra: async (signal) => (settings.value = await api.settings(code, signal)),
    filters,
    query: () => ({ archived: !!filters.values.archived, member: member.value }),
    sortKeys: ['title', 'date', 'subject_name', 'state'],
    defaultSort: 'date|desc',
    defaultSortLabel: '최근 시험일순',
    viewPreferenceKey: 'exam-builder-exams',
    filename: '시험 목록.xlsx',
  })
  // Load the list again on a new day: the settings that come with it contain the server's date.
  watch(useToday(), () => list.records.reload())
  return { code, settings, memberQuery, list, ...useExamTab(settings) }
}

/**
 * Returns the open tab. `review` is in the address, because other pages link to it; the other tabs are
 * remembered on the device.
 */
function useExamTab(settings: { value?: ExamSettings }) {
  const route = useRoute()
  const router = useRouter()
  const listTab = ref<ExamTab>('exams')
  useListViewState('exam-view', { tab: listTab })
  const canWrite = computed(() => settings.value?.permissions.write === true)
  const tab = computed<ExamTab>(() => {
    if (route.query.tab === 'review') return 'review'
    return canWrite.value ? listTab.value : 'exams'
  })

  async function showTab(name: ExamTab) {
    const { tab: _tab, ...query } = route.query
    const isReview = name === 'review'
    if (isReview !== (tab.value === 'review'))
      await router.replace({ query: isReview ? { ...query, tab: name } : query, hash: route.hash })
    // Wait until the changed address has been applied, which may restore a remembered tab.
    await nextTick()
    if (!isReview) listTab.value = name
  }
  return { tab, showTab, canWrite }
}
