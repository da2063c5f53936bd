/*
 * Controls the operator's dialogs: task dialogs, chosen by kind, and yes-or-no questions. open
 * pauses the clock and fills the fields from the match, confirm hands them to the board, and
 * closed ends the cycle once the dialog has gone. Both sorts check isBusy first, so neither starts
 * while the other is in progress. The caller must report closed, or isBusy stays true and nothing
 * opens again.
 */
import { computed, nextTick, reactive, ref } from 'vue'
import { isAsking } from '@/core/overlay/ask'
import { ClientError } from '@/utils/clientError'
import { useAskWithFocusReturn } from '../useAskWithFocusReturn'
import type { MatchWinner, ScoreboardResult } from './engine'
import type { ScoreboardSettingsForm } from './settings'
import type { useScoreboard } from './useScoreboard'

type TaskDialog = 'help' | 'settings' | 'time' | 'finish'

const QUESTIONS = {
  reset: {
    title: '새 경기를 시작할까요?',
    message: '현재 경기 내용이 사라지고 새 경기를 준비합니다.',
    confirmText: '새 경기',
  },
  end_round: {
    title: '라운드를 종료할까요?',
    message: '시간을 멈추고 현재 라운드를 종료합니다.',
    confirmText: '라운드 종료',
  },
}

/** Opens one dialog at a time. If an action fails, the dialog stays open and shows the error. */
export function useScoreboardDialogs(
  board: ReturnType<typeof useScoreboard>,
  screen: { focusStage: () => unknown; clearCopy: () => unknown },
) {
  const { match } = board
  const kind = ref<TaskDialog>('help')
  const isOpen = ref(false)
  const isClosing = ref(false)
  const message = ref('')
  const settings = ref<ScoreboardSettingsForm>({ ...board.form.value })
  const time = reactive({ minutes: '0', seconds: '0' })
  const result = reactive<{ winner: MatchWinner; reason: ScoreboardResult['reason'] }>({
    winner: 'draw',
    reason: 'played',
  })
  const question = useAskWithFocusReturn()
  const isBusy = computed(() => isOpen.value || isClosing.value || isAsking())

  return { kind, isOpen, message, settings, time, result, isBusy, open, confirm, closed, ask }

  function open(wanted: TaskDialog) {
    if (isBusy.value || !match.value) return
    // Pausing comes before fill, so that the time field starts from the stopped clock and not from
    // one that runs on.
    if (match.value.clock.running) board.act('pause')
    fill(match.value)
    screen.focusStage()
    message.value = ''
    kind.value = wanted
    // isClosing is set on opening already and cleared only by closed. That covers the gap between
    // isOpen turning false and the dialog being gone.
    isOpen.value = isClosing.value = true
  }

  function fill({ participants, clock, scores }: NonNullable<typeof match.value>) {
    const [blue, red] = participants.map(({ name }) => name) as [string, string]
    settings.value = { ...board.form.value, blue, red }
    // Rounds up to whole seconds: 61,200 ms left give 62 seconds, shown as 1 minute and 2 seconds.
    const left = Math.ceil(clock.remaining_ms / 1000)
    Object.assign(time, { minutes: String(Math.floor(left / 60)), seconds: String(left % 60) })
    // Suggests the leader, with "1" for blue and "2" for red: 5 to 3 gives "1". A tie is replaced
    // by "draw" below.
    const leader: MatchWinner = scores[0] > scores[1] ? '1' : '2'
    Object.assign(result, { winner: scores[0] === scores[1] ? 'draw' : leader, reason: 'played' })
  }

  function confirm() {
    if (!isOpen.value) return
    try {
      // Uses attempt and not act, because act catches the error and shows it above the board,
      // while here it must reach the dialog. "help" matches no branch and just closes.
      if (kind.value === 'settings') board.applySettings(settings.value)
      else if (kind.value === 'time') board.attempt('time', { seconds: readTime() })
      else if (kind.value === 'finish') board.attempt('finish', { ...result })
    } catch (cause) {
      if (!(cause instanceof ClientError)) throw cause
      message.value = cause.message
      return
    }
    screen.clearCopy()
    isOpen.value = false
  }

  // Blank fields become NaN and are refused, not read as zero. 3 and 05 give 185 seconds.
  function readTime() {
    const [minutes, seconds] = [time.minutes, time.seconds].map((text) =>
      text.trim() ? Number(text) : NaN,
    ) as [number, number]
    if (
      !Number.isInteger(minutes) ||
      !Number.isInteger(seconds) ||
      minutes < 0 ||
      seconds < 0 ||
      seconds > 59
    )
      throw new ClientError('분과 초를 확인해 주세요. 초는 0~59로 입력해 주세요.')
    return minutes * 60 + seconds
  }

  function closed() {
    isClosing.value = false
    screen.focusStage()
  }

  async function ask(wanted: 'reset' | 'end_round') {
    if (isBusy.value) return
    screen.focusStage()
    if (await question.ask(QUESTIONS[wanted])) {
      screen.clearCopy()
      if (wanted === 'reset') board.startAnew()
      else board.act('end_round')
    }
    // Vue updates the page asynchronously, so the focus is set once the effects of the answer are
    // rendered.
    await nextTick()
    screen.focusStage()
  }
}
