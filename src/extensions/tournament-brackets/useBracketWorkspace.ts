import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { useFormLeaveGuard } from '@/composables/useFormLeaveGuard'
import { useLoad } from '@/composables/useLoad'
import { usePolling } from '@/composables/usePolling'
import { useWrite } from '@/composables/useWrite'
import { UNCERTAIN_BUT_REPEATABLE } from '@/core/errors'
import { createSavesInOrder } from '@/composables/savesInOrder'
import { useToolAction } from '@/composables/useToolAction'
import { bracketsApi as api } from './api'
import { createBracketSteps } from './bracketSteps'
import { validateBracketDraft } from './participants'
import { toBracketDraft, type BracketDraft, type TournamentBracket } from './records'

const PAUSE = 900
const LOOK_EVERY = 5_000
const LONGEST_LOOK = 20_000

/**
 * State of one bracket's page. While it is being prepared, edits are saved automatically. All other steps are done by the server,
 * and the page shows the bracket it returns.
 */
export function useBracketWorkspace(code: string, id: string, canManage: () => boolean) {
  const source = useLoad({
    key: id,
    read: (key, signal) => api.get(code, key, { signal }),
    failure: '대진표를 불러오지 못했습니다. 다시 시도해 주세요.',
    showsServerReason: true,
  })
  const bracket = shallowRef<TournamentBracket>()
  const draft = ref<BracketDraft>()
  const savedText = ref('')
  const isEntering = ref(false)
  /** The text box has names that haven't been added to the list yet. */
  const isPending = ref(false)
  const isUnsaved = computed(() => !!draft.value && JSON.stringify(draft.value) !== savedText.value)
  /** There are edits that haven't been saved. */
  const hasEdits = computed(() => isUnsaved.value || isPending.value)
  const problem = computed(() => (draft.value ? validateBracketDraft(draft.value) : ''))

  const saving = useWrite('저장하지 못했습니다. 다시 시도해 주세요.', { uncertain: UNCERTAIN_BUT_REPEATABLE })
  const acting = useToolAction()
  const isMaking = ref(false)
  const isConflict = computed(() => [saving, acting].some((write) => write.problem.value === 'conflict'))
  const error = computed(() => saving.error.value || acting.error.value || source.error.value)
  const saves = createSavesInOrder({
    // No progress bar: edits are saved in the background.
    send: (body: BracketDraft & { revision: number }) =>
      api.save(code, id, { ...body, date: body.date || null }, { skipProgress: true }),
    read: () => api.get(code, id),
    follow: ({ revision }) => void (bracket.value = { ...bracket.value!, revision }),
  })
  const step = createBracketSteps(code, () => bracket.value!)
  /** The save in progress. It never rejects. */
  let underWay: Promise<unknown> | undefined

  watch(source.data, (latest) => {
    if (!latest) return
    apply(latest)
    isEntering.value = !latest.slots.length
    isPending.value = false
  })
  let timer: ReturnType<typeof setTimeout> | undefined
  watch(draft, saveSoon, { deep: true })
  onScopeDispose(() => clearTimeout(timer))

  usePolling({
    shown: () => bracket.value?.revision,
    read: look,
    isDue: () => !!bracket.value && !isInUse(),
    every: LOOK_EVERY,
    longest: LONGEST_LOOK,
  })
  useFormLeaveGuard({
    dirty: () => hasEdits.value || saving.busy.value,
    busy: acting.busy,
  })

  return {
    source,
    bracket,
    draft,
    isEntering,
    isPending,
    problem,
    isMaking,
    isConflict,
    error,
    isSaving: saving.busy,
    isActing: acting.busy,
    hasEdits,
    take,
    make,
    retry: () => (isUnsaved.value ? save() : reload()),
    reload,
  }

  /** Replaces everything on the page with the server's bracket. */
  function apply(latest: TournamentBracket) {
    bracket.value = latest
    draft.value = toBracketDraft(latest)
    savedText.value = JSON.stringify(draft.value)
    saves.forget()
    saving.reset()
    acting.reset()
  }

  /** Shows the bracket that an action has returned. `entersNext`: opens the form for the participants. */
  function take(latest: TournamentBracket, entersNext = false) {
    apply(latest)
    isEntering.value = entersNext
  }

  /** Whether reloading could disturb the user. This includes the whole preparation, when participants are edited. */
  function isInUse() {
    const isPreparing = canManage() && bracket.value?.state === 'draft'
    return isPreparing || hasEdits.value || isMaking.value || saving.busy.value || acting.busy.value
  }

  /** Loads results from other devices: several people enter them, and a screen in the hall may show the board. */
  async function look() {
    const latest = await api.get(code, id, { skipProgress: true }).catch(() => undefined)
    if (latest && !isInUse() && latest.revision > bracket.value!.revision) take(latest, !latest.slots.length)
  }

  async function reload() {
    clearTimeout(timer)
    saving.reset()
    acting.reset()
    await source.reload()
  }

  function saveSoon() {
    clearTimeout(timer)
    const isReady = canManage() && bracket.value?.state === 'draft' && isUnsaved.value
    if (isReady && !problem.value && !isConflict.value) timer = setTimeout(save, PAUSE)
  }

  async function save(): Promise<boolean> {
    clearTimeout(timer)
    if (!canManage()) return false
    if (!isUnsaved.value) return true
    if (saving.busy.value || acting.busy.value || isConflict.value || problem.value) return false
    let sent = ''
    const run = saving.run(
      () =>
        saves.save(() => {
          sent = JSON.stringify(draft.value)
          return { ...draft.value!, revision: bracket.value!.revision }
        }),
      (answer) => {
        bracket.value = answer
        savedText.value = sent
      },
    )
    underWay = run
    const isDone = await run
    // Save edits that were made during this save. After a failure, wait for the next edit or a click on the retry button.
    if (isDone) saveSoon()
    return isDone
  }

  /** Saves all edits, then has the server place the participants in the bracket. */
  async function make() {
    if (isMaking.value) return
    isMaking.value = true
    try {
      await underWay
      if (!(await save())) return
      const { revision } = bracket.value!
      await acting.act(
        () => step({ name: 'draw' }),
        (answer) => take(answer),
      )
      // The server may have placed them. Remember that, so that the next save doesn't mistake it for a colleague's change.
      if (acting.problem.value === 'uncertain') saves.doubt({ ...draft.value!, revision })
    } finally {
      isMaking.value = false
    }
  }
}
