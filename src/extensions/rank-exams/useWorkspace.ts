import { computed, ref, shallowRef, watch } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { useDistinctNames } from '@/composables/useDistinctNames'
import { useStaffAccess } from '@/core/center/staffAccess'
import { readIfPossible } from '@/core/readIfPossible'
import { rankExamsApi as api } from './api'
import type { RankExam, RankExamEntry, RankExamRubric, RankExamSettings } from './records'
import { toPerson } from './candidates'
import { nextResultAction, rankExamStage, resultActionGroups, type RankExamStage } from './stages'

export type Workspace = ReturnType<typeof useWorkspace>

/** State of an exam's page: its stage, its candidates, and the one who is being scored. */
export function useWorkspace(given: {
  code: string
  examId: string
  settings: () => RankExamSettings
  rubrics: () => RankExamRubric[]
}) {
  const { code, examId, settings, rubrics } = given
  const isAdmin = computed(() => settings().is_admin)
  const stage = ref<RankExamStage>(isAdmin.value ? 'prepare' : 'score')
  const access = useStaffAccess(code)

  const {
    data: loaded,
    loading,
    error,
    reload,
  } = useLoad({
    key: examId,
    read: (id, signal) => api.exam(code, id, signal),
    failure: '심사를 불러오지 못했습니다. 다시 시도해 주세요.',
    showsServerReason: true,
  })
  const exam = shallowRef<RankExam>()
  watch(
    loaded,
    (now) => {
      exam.value = now
      const next = now && rankExamStage(now, isAdmin.value)
      if (next && next !== stage.value) goTo(next)
    },
    { flush: 'sync' },
  )

  const entries = computed(() => exam.value?.entries ?? [])
  const distinctName = useDistinctNames(entries, toPerson)
  const selectedIds = ref<(string | number)[]>([])
  const groups = computed(() => resultActionGroups(entries.value, selectedIds.value))
  const unscored = computed(() =>
    entries.value.filter(({ submitted_at, finalized_at }) => !submitted_at && !finalized_at),
  )
  const open = computed(() => entries.value.filter(({ finalized_at }) => !finalized_at))

  const scoredId = ref<number>()
  const isCorrecting = ref(false)
  /** A candidate is being opened. */
  const isOpening = ref(false)
  const scored = computed(() => entries.value.find(({ id }) => id === scoredId.value))

  return {
    code,
    settings,
    rubrics,
    isAdmin,
    canManage: computed(() => access.can('rank-exam', 'manage')),
    isEnabled: computed(() => settings().enabled),
    /** Whether the exam can start: there is a rubric and, for a promotion, a grade track. */
    isReady: computed(
      () => rubrics().length > 0 && (exam.value?.kind !== 'promotion' || settings().tracks.length > 0),
    ),
    exam,
    loading,
    error,
    reload,
    loadAgain,
    take,
    takeEntry,
    stage,
    goTo,
    entries,
    distinctName,
    unscored,
    selectedIds,
    selected: computed(() => {
      const ids = new Set(selectedIds.value.map(String))
      return entries.value.filter(({ id }) => ids.has(String(id)))
    }),
    groups,
    nextAction: computed(() => nextResultAction(groups.value)),
    scored,
    isCorrecting,
    isOpening,
    hasNext: computed(() => unscored.value.some(({ id }) => id !== scoredId.value)),
    hasPrevious: computed(() => placeOfScored() > 0),
    score,
    scoreNext,
    scorePrevious,
    endScoring,
  }

  /** Shows the exam that a request has returned, without changing the stage. */
  function take(now: RankExam) {
    exam.value = now
  }
  function takeEntry(entry: RankExamEntry) {
    take({ ...exam.value!, entries: entries.value.map((one) => (one.id === entry.id ? entry : one)) })
  }

  function goTo(name: RankExamStage) {
    stage.value = name
    selectedIds.value = []
  }

  function placeOfScored() {
    return open.value.findIndex(({ id }) => id === scoredId.value)
  }
  async function score({ id }: RankExamEntry, corrects = false) {
    await loadAgain()
    const isFinal = !!entries.value.find((entry) => entry.id === id)?.finalized_at
    if (isFinal !== corrects) return
    scoredId.value = id
    isCorrecting.value = corrects
  }
  /** Opens the next unscored candidate in the list, or else the first one that was skipped. */
  async function scoreNext() {
    await loadAgain()
    const next = open.value.slice(placeOfScored() + 1).find(({ submitted_at }) => !submitted_at)
    scoredId.value = (next ?? unscored.value[0])?.id
    if (!scoredId.value && isAdmin.value) goTo('results')
  }
  async function scorePrevious() {
    await loadAgain()
    scoredId.value = open.value[placeOfScored() - 1]?.id
  }
  /** Loads the latest data, since several people may be scoring at once. If that fails, the current data is kept. */
  async function loadAgain() {
    const known = exam.value
    isOpening.value = true
    const latest = await readIfPossible((signal) => api.exam(code, examId, signal))
    isOpening.value = false
    if (latest && exam.value === known) take(latest)
  }
  function endScoring() {
    scoredId.value = undefined
    isCorrecting.value = false
  }
}
