import { onScopeDispose, ref, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { onPageReturn } from '@/core/pageReturn'
import { momentOf } from '@/utils/dates'
import type { FormRequest, FormRequestPage } from './records'
import { requestDeadline } from './requestStatus'
import { createServerClock } from './serverClock'

/** Behind the deadline, so that it has passed when the page looks. */
const BEHIND_MS = 10
const LONGEST_TIMER_MS = 2 ** 31 - 1

export type RequestExpiryClock = ReturnType<typeof useRequestExpiryClock>

/**
 * Says which of the requests on screen have run out by now, by the server's time, and reads their list anew when the server has
 * let others run out. It wakes only for the next deadline, and when somebody comes back to the page.
 */
export function useRequestExpiryClock(list: {
  rows: MaybeRefOrGetter<readonly FormRequest[]>
  loading: MaybeRefOrGetter<boolean>
  reload: () => unknown
}) {
  const clock = createServerClock(
    () => Date.now(),
    () => performance.now(),
  )
  const now = ref(clock.now())
  let nextListExpiry: number | undefined
  /** The request beside the list that was read last: it may stand on another page of it. */
  let opened: FormRequest | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let isReloadDue = false
  /** Once for each time that the clocks have moved apart. */
  let hasAskedForTime = false
  let isDisposed = false

  watch(() => toValue(list.rows), tick)
  watch(
    () => toValue(list.loading),
    (isLoading) => {
      if (!isLoading && isReloadDue) reload()
    },
  )
  onPageReturn(tick)
  onScopeDispose(() => {
    isDisposed = true
    clearTimeout(timer)
  })

  return { now, updateNow, receiveList, syncClock, hasDrifted: clock.hasDrifted }

  function updateNow() {
    now.value = clock.now()
  }

  function receiveList({ next_expiry, server_time }: Pick<FormRequestPage, 'next_expiry' | 'server_time'>) {
    const next = next_expiry ? momentOf(next_expiry) : NaN
    nextListExpiry = Number.isNaN(next) ? undefined : next
    takeTime(server_time)
  }

  function syncClock(request: FormRequest) {
    opened = request
    takeTime(request.server_time)
  }

  function takeTime(text: string | undefined) {
    if (isDisposed) return
    clock.sync(text)
    hasAskedForTime = false
    updateNow()
    schedule()
  }

  function tick() {
    if (isDisposed) return
    updateNow()
    const isDue = nextListExpiry !== undefined && nextListExpiry <= now.value
    if (isDue) nextListExpiry = undefined
    const asksForTime = clock.hasDrifted() && !hasAskedForTime
    hasAskedForTime ||= asksForTime
    if (isDue || asksForTime) reload()
    schedule()
  }

  /** Never beside another reading. */
  function reload() {
    isReloadDue = toValue(list.loading)
    if (!isReloadDue && !isDisposed) void list.reload()
  }

  function schedule() {
    clearTimeout(timer)
    const requests = [...toValue(list.rows), ...(opened ? [opened] : [])]
    const ahead = [nextListExpiry, ...requests.map(requestDeadline)].filter(
      (time): time is number => time !== undefined && time > clock.now(),
    )
    if (!ahead.length) return
    const wait = Math.min(...ahead) - clock.now() + BEHIND_MS
    timer = setTimeout(tick, Math.min(LONGEST_TIMER_MS, Math.max(1, wait)))
  }
}
