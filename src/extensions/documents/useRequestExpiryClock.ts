import { onScopeDispose, ref, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { onPageReturn } from '@/core/pageReturn'
import { timestampOf } from '@/utils/dates'
import type { FormRequest, FormRequestPage } from './records'
import { requestDeadline } from './requestStatus'
import { createServerClock } from './serverClock'

/** Added to the timer, so that the deadline has certainly passed when it fires. */
const BEHIND_MS = 10
const LONGEST_TIMER_MS = 2 ** 31 - 1

export type RequestExpiryClock = ReturnType<typeof useRequestExpiryClock>

/**
 * Keeps track of which form requests on screen have expired, by the server's time, and reloads the list when others expire. Uses
 * a single timer, for the next deadline, and checks again when the user returns to the page.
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
  /** The last opened form request, which may be on another page of the list. */
  let opened: FormRequest | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let isReloadDue = false
  /** Whether the server has already been asked for the time since the device was asleep or its clock was changed. */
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
    const next = next_expiry ? timestampOf(next_expiry) : NaN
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

  /** Reloads the list, after the current load if there is one. */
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
