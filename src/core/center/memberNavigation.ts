import { computed, shallowReactive, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { useEventListener } from '@vueuse/core'
import { apiClient } from '../apiClient'
import { authSession, currentAccount } from '../session/authSession'
import { isCancelled } from '../errors'
import '../events'
import { onPageReturn } from '../pageReturn'
import { useUserStore } from '../session/userStore'

const FLAGS = [
  'can_apply_lessons',
  'has_lesson_applications',
  'can_reserve_lessons',
  'has_lesson_reservations',
  'can_view_assignments',
] as const
/** Lesson functions that the centre offers to a member; they decide which entries the member's menu has. */
export type MemberNavigation = Record<(typeof FLAGS)[number], boolean>
const NOTHING = Object.fromEntries(FLAGS.map((flag) => [flag, false])) as MemberNavigation

const FRESH_MS = 30_000
const MOST_CENTERS = 16

interface Entry {
  data: MemberNavigation
  /** Kept after a failed load. If no load has succeeded, there may be reservations. */
  mayHaveReservations?: boolean
  loading: boolean
  error: unknown
  /** Time of the last load in milliseconds; 0 if there was none or its data is outdated. */
  fetchedAt: number
  /** Incremented by each load, so that responses to earlier requests are dropped. */
  generation: number
  pending?: Promise<void>
  controller?: AbortController
}
/** One entry for each centre, the oldest first. */
const entries = shallowReactive(new Map<string, Entry>())
let servedScope = ''

// Registered here, before any menu listens to the same event: the old data is gone when a menu loads again.
window.addEventListener('member-navigation-changed', ({ detail }) => {
  for (const [center, entry] of entries)
    if (!detail?.code || detail.code === center) {
      drop(entry)
      Object.assign(entry, { data: NOTHING, pending: undefined, fetchedAt: 0, loading: false })
      entry.mayHaveReservations = undefined
    }
})

export function useMemberNavigation(center: MaybeRefOrGetter<string | undefined>) {
  const user = useUserStore()
  const code = computed(() => toValue(center) ?? '')
  const isServed = computed(() => user.role === 'member' && !!user.accessToken && !!code.value)
  const data = computed(() => (isServed.value && entries.get(code.value)?.data) || NOTHING)
  const showLessons = computed(() =>
    FLAGS.some((flag) => flag !== 'can_view_assignments' && data.value[flag]),
  )
  const showAssignments = computed(() => data.value.can_view_assignments)
  const mayHaveReservations = computed(
    () => isServed.value && entries.get(code.value)?.mayHaveReservations === true,
  )
  const lessonLabel = computed(() => {
    if (data.value.can_apply_lessons) return '수업 신청'
    if (data.value.has_lesson_applications) return '신청 내역'
    return data.value.can_reserve_lessons ? '수업 예약' : '예약 내역'
  })

  watch([() => code.value, () => user.role, () => user.accessToken], () => refresh(), { immediate: true })
  useEventListener(window, 'member-navigation-changed', changed)
  onPageReturn(refresh)
  return { data, showLessons, showAssignments, lessonLabel, mayHaveReservations, refresh }

  async function refresh({ force = false } = {}) {
    const entry = entryOf(code.value)
    if (!isServed.value) return
    if (!entry.pending && (force || Date.now() - entry.fetchedAt >= FRESH_MS))
      entry.pending = load(entry, code.value)
    await entry.pending
  }
  function changed({ detail }: WindowEventMap['member-navigation-changed']) {
    if (!detail?.code || detail.code === code.value) void refresh({ force: true })
  }
}

function entryOf(center: string): Entry {
  const scope = currentScope()
  if (scope !== servedScope) {
    for (const entry of entries.values()) drop(entry)
    entries.clear()
    servedScope = scope
  }
  let entry = entries.get(center)
  if (!entry) {
    const [oldest] = entries
    if (oldest && entries.size >= MOST_CENTERS) {
      drop(oldest[1])
      entries.delete(oldest[0])
    }
    entry = shallowReactive<Entry>({
      data: NOTHING,
      loading: false,
      error: undefined,
      fetchedAt: 0,
      generation: 0,
    })
    entries.set(center, entry)
  }
  return entry
}
function currentScope() {
  const user = useUserStore()
  return JSON.stringify([authSession.version, currentAccount(), user.role, !!user.accessToken])
}
function drop(entry: Entry) {
  entry.generation++
  entry.controller?.abort()
}

async function load(entry: Entry, center: string) {
  const generation = ++entry.generation
  const scope = currentScope()
  const isCurrent = () => entry.generation === generation && currentScope() === scope
  const { signal } = (entry.controller = new AbortController())
  entry.loading = true
  entry.error = undefined
  try {
    const headers = { 'X-Center-Code': center }
    const { data } = await apiClient.get('/lesson/member-navigation/', { headers, signal })
    if (!isCurrent()) return
    if (FLAGS.some((flag) => typeof data?.[flag] !== 'boolean'))
      throw new Error('Incomplete member navigation')
    entry.data = Object.fromEntries(FLAGS.map((flag) => [flag, data[flag]])) as MemberNavigation
    entry.mayHaveReservations = data.can_reserve_lessons || data.has_lesson_reservations
    entry.fetchedAt = Date.now()
  } catch (error) {
    if (!isCurrent() || isCancelled(error)) return
    Object.assign(entry, { data: NOTHING, error, fetchedAt: 0 })
    entry.mayHaveReservations ??= true
  } finally {
    if (entry.generation === generation) Object.assign(entry, { pending: undefined, loading: false })
  }
}
