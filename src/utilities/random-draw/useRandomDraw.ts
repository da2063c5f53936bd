/*
 * Runs the random draw screen in two stages: entering names or a number range, then drawing from
 * the prepared candidates. `prepare` fills the candidates, `draw` chooses winners and starts their
 * reveal, and `show`, handed to `useReveal`, adds them to the history. Excluded winners and the
 * remaining count are derived from that history, so clearing it makes everyone eligible again.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { isAsking } from '@/core/overlay/ask'
import { ClientError } from '@/utils/clientError'
import { parseNameList, type NameEntry } from '../nameList'
import { useReveal } from '../reveal'
import { useAskWithFocusReturn } from '../useAskWithFocusReturn'
import { drawWinners, parseNumberRange } from './draw'

const DEFAULT_RANGE = ['1', '30'] as const

/** Confirmations before candidates or results are discarded. */
const QUESTIONS = {
  edit: {
    title: '대상을 수정할까요?',
    message: '입력한 내용은 유지하고 기존 추첨 결과를 지웁니다.',
    confirmText: '수정하기',
  },
  reset: {
    title: '처음부터 다시 뽑을까요?',
    message: '대상은 그대로 유지하고 추첨 결과와 당첨 제외 기록을 지웁니다.',
    confirmText: '초기화하기',
  },
}

export function useRandomDraw(screen: {
  focusDraw: () => unknown
  focusInput: () => unknown
  closeStage: () => unknown
  clearCopy: () => unknown
}) {
  const mode = ref<'names' | 'numbers'>('names')
  const names = ref('')
  const start = ref<string>(DEFAULT_RANGE[0])
  const end = ref<string>(DEFAULT_RANGE[1])
  const candidates = shallowRef<NameEntry[]>([])
  const history = shallowRef<NameEntry[][]>([])
  const countPerDraw = ref('1')
  const excludesWinners = ref(true)
  const isCountedDown = ref(false)
  const error = ref('')

  // Empty while exclusion is off. Turning it on excludes all past winners, including those drawn
  // while it was off, and the set counts repeated winners once.
  const drawnIds = computed(
    () => new Set(excludesWinners.value ? history.value.flat().map(({ id }) => id) : []),
  )
  const remaining = computed(() => candidates.value.length - drawnIds.value.size)
  // Also true before any candidates are prepared, when both counts are 0.
  const isExhausted = computed(() => remaining.value === 0)
  // The untouched default range doesn't count as input.
  const holdsInput = computed(
    () =>
      candidates.value.length > 0 ||
      names.value.trim() !== '' ||
      [start.value, end.value].join() !== DEFAULT_RANGE.join(),
  )

  const { reveal, controller } = useReveal(show, () => holdsInput.value)
  const question = useAskWithFocusReturn()
  // Runs at the moment of the change. A delayed watcher could run after `showError` and erase a
  // message that had just been set.
  watch([mode, names, start, end, countPerDraw, excludesWinners], () => (error.value = ''), { flush: 'sync' })

  return reactive({
    mode,
    names,
    start,
    end,
    candidates,
    history,
    countPerDraw,
    excludesWinners,
    isCountedDown,
    error,
    reveal,
    unit: computed(() => (mode.value === 'names' ? '명' : '개')),
    remaining,
    lastDraw: computed(() => history.value.at(-1)),
    isExhausted,
    prepare,
    draw,
    edit,
    reset: () => discard('reset'),
  })

  function prepare() {
    if (isAsking()) return
    error.value = ''
    try {
      // Assigned only when parsing succeeds, so invalid input leaves the earlier candidates in
      // place.
      candidates.value =
        mode.value === 'names'
          ? parseNameList(names.value, '추첨할 이름을 한 줄에 한 명씩 입력해 주세요.')
          : parseNumberRange(start.value, end.value)
      screen.focusDraw()
    } catch (cause) {
      showError(cause)
    }
  }

  /** Draws the next winners, or shows the result at once during a countdown. */
  function draw() {
    if (reveal.value.busy) return controller.reveal()
    if (controller.locked || isAsking()) return
    error.value = ''
    try {
      // The winners are settled before any countdown, which only delays showing them.
      const winners = drawWinners(candidates.value, countPerDraw.value, drawnIds.value)
      controller.start(winners, isCountedDown.value)
    } catch (cause) {
      showError(cause)
    }
  }

  function show(winners: NameEntry[]) {
    screen.clearCopy()
    // A new array is needed because a shallow ref doesn't notice a push.
    history.value = [...history.value, winners]
    // `remaining` already includes this draw. With 10 candidates and 4 per draw, 2 are left after
    // the second draw, so the count drops to 2.
    if (excludesWinners.value && remaining.value > 0 && Number(countPerDraw.value) > remaining.value)
      countPerDraw.value = String(remaining.value)
  }

  function showError(cause: unknown) {
    error.value =
      cause instanceof ClientError ? cause.message : '추첨을 준비하지 못했습니다. 다시 시도해 주세요.'
  }

  function edit() {
    // Results would be lost, so the user is asked first. Without any, the candidates can be left
    // at once.
    if (history.value.length) return discard('edit')
    if (reveal.value.busy || isAsking()) return
    leaveCandidates()
  }

  async function discard(kind: 'edit' | 'reset') {
    if (reveal.value.busy || isAsking()) return
    // Declining changes nothing and only gives the focus back.
    if (!(await question.ask(QUESTIONS[kind]))) return void question.returnFocus()
    screen.clearCopy()
    history.value = []
    countPerDraw.value = '1'
    error.value = ''
    // Editing also drops the candidates, while a reset keeps them ready for the next draw.
    if (kind === 'edit') leaveCandidates()
    else if (!(await question.returnFocus())) screen.focusDraw()
  }

  function leaveCandidates() {
    screen.closeStage()
    // The typed names and range stay, so `prepare` can build the list again from them.
    candidates.value = []
    error.value = ''
    screen.focusInput()
  }
}
