import { computed, onScopeDispose, reactive, ref, watch } from 'vue'
import { cancelRide, recordRide, type DayPlan, type TransportKey } from '@/api/transport'
import { askWhomToInclude } from '@/composables/askWhomToInclude'
import { useFormLeaveGuard } from '@/composables/useFormLeaveGuard'
import { useLatestNotice } from '@/composables/useLatestNotice'
import { useToday } from '@/composables/useToday'
import { useWrite } from '@/composables/useWrite'
import { isAsking, useAsk } from '@/core/overlay/ask'
import { keepFocus } from '@/core/overlay/keepFocus'
import { useNotifications } from '@/core/overlay/notifications'
import { warnOfWrongNotice } from '@/core/overlay/wrongNotice'
import { briefNames } from '@/utils/briefNames'
import { groupByReason, reasonText } from '@/utils/rowsByReason'
import { DIRECTION_LABELS } from '@/utils/rideDirections'
import { isDone, riderTexts } from './transportDay'
import type { RideDay } from './useRideDay'

const NOT_RECORDED = '승하차를 처리하지 못했습니다. 현재 승하차 상태를 확인해 주세요.'
const NOT_CANCELLED = '승하차 기록을 취소하지 못했습니다. 현재 승하차 상태를 확인해 주세요.'
const NOT_ALL = '일부 승하차를 처리하지 못했습니다. 명단에서 각 대상의 처리 상태를 확인해 주세요.'
const ALREADY = '이미 처리되어 있습니다.'
const STOP_RECORDING = {
  title: '처리를 멈추고 나갈까요?',
  message: '남은 대상은 처리되지 않습니다.',
  cancelText: '계속 처리',
}

interface Recorded {
  count: number
  /** Riders who had been removed from the list or moved to another run meanwhile. */
  gone: readonly DayPlan[]
}
interface GroupWork {
  /** Value of `running` while the group is recorded. */
  key: string
  title: string
  message: string
  plans: readonly DayPlan[]
  session: TransportKey | null
  said: string
}

export type RideWork = ReturnType<typeof useRideWork>
/**
 * Records and cancels rides one after the other. After each attempt the day is loaded again before anything
 * else can be pressed: a request without a response may have succeeded.
 */
export function useRideWork(center: string, day: RideDay) {
  const notify = useNotifications()
  /** Shows only the latest notice: several would cover the next riders. */
  const outcome = useLatestNotice()
  /** Key of the rider or group that is being recorded. */
  const running = ref<TransportKey>()
  const askNow = useAsk()
  /** Message if the running request fails. It replaces the server's message and tells where to look. */
  let failure = ''
  const write = useWrite(() => failure, { tell: () => notify.error(failure) })
  /** Leaving the screen ends the recording of a group, so the user is asked first. */
  const isRecordingAll = ref(false)
  useFormLeaveGuard({ dirty: isRecordingAll, question: () => STOP_RECORDING })
  let isOnScreen = true
  onScopeDispose(() => (isOnScreen = false))

  const isBusy = computed(() => running.value !== undefined || isAsking())
  const isLocked = computed(() => isBusy.value || day.loading || day.isOutdated || !day.isToday)
  // A list that shows today moves on to the next day at midnight.
  watch(useToday(isBusy), (now, before) => day.date === before && day.beginDay(now))

  return reactive({
    running,
    isBusy,
    isLocked,
    distinctName,
    record,
    recordAll,
    cancel,
  })

  /** Returns a rider's name, with the place if another rider has the same name. */
  function distinctName(plan: DayPlan) {
    const { name, place } = riderTexts(plan, day.direction)
    const isShared = day.plans.some(({ id, member }) => id !== plan.id && member.name === name)
    return isShared && place !== '-' ? `${name}(${place})` : name
  }

  function record(plan: DayPlan, session: TransportKey | null, said: string) {
    return keepFocus(() => run(plan.id, () => send([plan], session), said, NOT_RECORDED))
  }

  function recordAll({ key, plans, session, said, ...question }: GroupWork) {
    if (!plans.length) return
    void ask(
      () => askForWhom(question, plans),
      (riders) => run(key, () => sendAll(riders, session), said, NOT_ALL),
    )
  }
  function sendAll(riders: readonly DayPlan[], session: TransportKey | null) {
    isRecordingAll.value = true
    return send(riders, session, true).finally(() => (isRecordingAll.value = false))
  }

  /** Asks for confirmation. The question names riders who were probably included by mistake, and offers to leave them out. */
  async function askForWhom(
    { title, message }: Pick<GroupWork, 'title' | 'message'>,
    plans: readonly DayPlan[],
  ) {
    const doubts = groupByReason(plans, day.doubtAbout).map((group) => reasonText(group, distinctName))
    const named = doubts.length ? doubts : [briefNames(plans.map(distinctName))]
    const question = { title, message: [message, ...named].join('\n'), late: true }
    if (!doubts.length) return (await askNow(question)) && plans
    const meant = plans.filter((plan) => !day.doubtAbout(plan))
    const whom = await askWhomToInclude(askNow, meant.length, {
      ...question,
      only: `나머지 ${meant.length}명만 처리`,
      all: '모두 처리',
    })
    return whom && (whom === 'all' ? plans : meant)
  }

  function cancel(plan: DayPlan, said: string) {
    const { direction } = day
    const word = DIRECTION_LABELS[direction]
    const message = `${distinctName(plan)} 님의 ${word} 기록을 취소할까요?`
    void ask(
      () => askNow({ title: `${word} 취소`, message, late: true }),
      async () => {
        const isDropped = () => day.plans.some((one) => one.id === plan.id && !isDone(one, direction))
        const isCancelled = await run(
          plan.id,
          () => cancelRide(center, direction, plan.id).then(() => ({ count: 1, gone: [] })),
          said,
          NOT_CANCELLED,
        )
        // If the request got no response, the reloaded list shows whether the ride was cancelled.
        if (isCancelled || isDropped()) warnOfWrongNotice(word, [distinctName(plan)])
      },
    )
  }

  async function ask<Answer>(
    question: () => Promise<Answer | false | undefined>,
    work: (answer: Answer) => Promise<unknown>,
  ) {
    if (!canBegin()) return
    const opener = document.activeElement
    const { date } = day
    const answer = await question()
    void keepFocus(async () => answer && (await follow(date, () => work(answer))), opener)
  }

  /**
   * Runs `work` once the user has answered a question: waits for a running reload first, and does nothing if the list now shows
   * another day.
   */
  async function follow(date: string, work: () => Promise<unknown>) {
    if (day.loading) await day.reload()
    if (isOnScreen && date === day.date) await work()
  }

  function canBegin() {
    return day.judgeDay() && !isLocked.value
  }

  /** Returns whether the rides were recorded. */
  async function run(key: TransportKey, work: () => Promise<Recorded>, said: string, failed: string) {
    if (!canBegin()) return false
    running.value = key
    failure = failed
    const isRecorded = await write.run(work, (answer) => tell(answer, said))
    if (isOnScreen) await day.reload()
    running.value = undefined
    return isRecorded
  }

  function tell({ count, gone }: Recorded, said: string) {
    if (count) outcome.success(said)
    else if (!gone.length) outcome.info(ALREADY)
  }

  /** Records the riders one after the other. Stops at the first failure. */
  async function send(
    plans: readonly DayPlan[],
    session: TransportKey | null,
    isBulk = false,
  ): Promise<Recorded> {
    const { direction } = day
    const { pending, gone } = await day.stillPending(plans, isBulk)
    // Show it even if a request fails, and until it is closed: these riders may be aboard, but have left this run's list.
    if (gone.length && isOnScreen)
      notify.warning(`그사이 명단이 바뀌어 처리하지 않았습니다: ${briefNames(gone.map(distinctName))}`, {
        timeout: false,
      })
    for (const { id } of pending) {
      if (!isOnScreen) break
      if (!day.judgeDay()) throw new Error('The day is over')
      await recordRide(center, direction, id, session)
    }
    return { count: pending.length, gone }
  }
}
