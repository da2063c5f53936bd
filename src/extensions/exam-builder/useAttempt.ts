import { computed, onMounted, onScopeDispose, ref, shallowReactive, watch } from 'vue'
import { useEventListener } from '@vueuse/core'
import { clearExamAnswerDrafts, examAnswerDraftKey } from '@/core/session/examDrafts'
import { isOnTheWayOut } from '@/core/session/session'
import { useToolFile } from '../shared/useToolFile'
import { useToolLeaveGuard } from '../shared/useToolLeaveGuard'
import { examBuilderApi as api } from './api'
import { createAttempt } from './attempt'
import { secondsLeft, startObstacle } from './attemptRules'
import { newAttemptState } from './attemptState'

const POLL_MS = 15_000
/** Confirmation before the page is left with unsent answers. They stay on the device. */
const KEPT_ANSWERS = {
  title: '시험 화면을 나갈까요?',
  message: '아직 전송하지 않은 답안은 이 기기에 보관되며, 시험을 다시 열면 이어서 저장합니다.',
}
export type AttemptScreen = ReturnType<typeof useAttempt>

/**
 * Logic of a member's exam page. Timer and updates continue while the window is hidden, because the exam
 * does.
 */
export function useAttempt(center: string, participant: string) {
  const state = shallowReactive(newAttemptState())
  const keyOf = (account: number) => examAnswerDraftKey(center, account, participant)
  const attempt = createAttempt(
    {
      client: {
        read: () => api.attempt(center, participant),
        start: () => api.start(center, participant),
        save: (body) => api.saveAttempt(center, participant, body),
      },
      drafts: {
        read: (account) => localStorage.getItem(keyOf(account)),
        write: (account, draft) => localStorage.setItem(keyOf(account), draft),
        remove: (account) => localStorage.removeItem(keyOf(account)),
        removeOthers: clearExamAnswerDrafts,
      },
      clock: {
        // A clock that isn't affected by changing the device's time.
        now: () => performance.timeOrigin + performance.now(),
        after(milliseconds, run) {
          const timer = setTimeout(run, milliseconds)
          return () => clearTimeout(timer)
        },
      },
    },
    state,
  )

  const seconds = computed(() => (state.record ? secondsLeft(state.record, state.time) : Infinity))
  const isAskingToSubmit = ref(false)
  watch(
    () => state.record?.state,
    () => (isAskingToSubmit.value = false),
  )
  const file = useToolFile()
  useToolLeaveGuard(
    () => state.record?.state === 'active' && state.status !== '저장 완료' && !hasAgreedToLeave(),
    () => state.isBusy,
    { question: () => (state.storageWarning ? undefined : KEPT_ANSWERS) },
  )

  /** Whether the user is signing out and has already been asked about the unsent answers. */
  const hasAgreedToLeave = () => isOnTheWayOut() && !state.storageWarning

  onMounted(attempt.load)
  const timers = [setInterval(attempt.tick, 1000), setInterval(() => void attempt.poll(), POLL_MS)]
  // A locked phone may suspend the page immediately and doesn't send `focus` when it is unlocked.
  // `visibilitychange` covers both.
  useEventListener(window, ['focus', 'online', 'app-resumed', 'visibilitychange'], attempt.wake)
  onScopeDispose(() => {
    timers.forEach(clearInterval)
    attempt.dispose()
  })

  return {
    ...attempt,
    seconds,
    obstacle: computed(() => (state.record ? startObstacle(state.record, state.time) : '')),
    /** Whether answering is disabled. */
    isLocked: computed(() => state.isBusy || state.hasConflict || seconds.value === 0),
    isAskingToSubmit,
    isPreparing: file.busy,
    fileError: file.error,
    savePdf,
  }

  function savePdf() {
    const { name, title } = state.record!
    return file.save(() => api.attemptPdf(center, participant), `${name}-${title}.pdf`)
  }
}
