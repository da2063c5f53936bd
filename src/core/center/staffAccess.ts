import { computed, shallowReactive, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { useEventListener } from '@vueuse/core'
import { apiClient } from '../apiClient'
import { authSession, currentAccount } from '../session/authSession'
import { isForbidden } from '../errors'
import { readRefusal } from '../refusal'
import '../events'
import { onPageReturn } from '../pageReturn'
import { EMPLOYEE_ROLES } from '../session/roles'
import { canStaffAccess, hasExtensionAccess, mayOpen, type StaffAccess } from './staffAccessRules'
import { useUserStore } from '../session/userStore'

export * from './staffAccessRules'

const FRESH_MS = 30_000
const REFOCUS_MS = 1_000
const MOST_CENTERS = 16
const FAILURE = '사용 권한을 확인하지 못했습니다. 다시 시도해 주세요.'

interface Entry {
  data?: StaffAccess
  /** The last known permissions, kept while they can't be loaded. */
  latest?: StaffAccess
  loading: boolean
  error: string
  /** The server has refused to return any permissions: the account may do nothing here. */
  isRefused?: boolean
  /** Incremented by each load, so that responses to earlier requests are dropped. */
  generation: number
  /** Time of the last load in milliseconds; 0 if there was none or its data is outdated. */
  fetchedAt: number
  pending?: Promise<StaffAccess | undefined>
}

/** One entry for each combination of session, account, role and centre, the oldest first. */
const entries = shallowReactive(new Map<string, Entry>())
let servedScope = ''

// Registered here, before any screen listens to the same event: the old permissions are gone when a screen
// loads them again.
window.addEventListener('staff-access-updated', ({ detail }) => invalidateStaffAccess(detail?.code))

export function invalidateStaffAccess(center?: string) {
  for (const [key, entry] of entries)
    if (!center || key.endsWith(`:${center}`)) {
      entry.generation++
      Object.assign(entry, { data: undefined, pending: undefined, fetchedAt: 0, loading: false })
    }
}

function currentScope(user = useUserStore()) {
  return [authSession.version, currentAccount(), user.role || user.activeRole].join(':')
}

function entryOf(center: string): Entry {
  const scope = currentScope()
  if (scope !== servedScope) {
    for (const entry of entries.values()) entry.generation++
    entries.clear()
    servedScope = scope
  }
  const key = `${scope}:${center}`
  let entry = entries.get(key)
  if (!entry) {
    if (entries.size >= MOST_CENTERS) entries.delete(entries.keys().next().value!)
    entry = shallowReactive<Entry>({ loading: false, error: '', generation: 0, fetchedAt: 0 })
    entries.set(key, entry)
  }
  return entry
}

/** Returns the employee's permissions in a centre; `undefined` if they couldn't be loaded. */
export async function fetchStaffAccess(
  center: string | undefined,
  { force = false } = {},
): Promise<StaffAccess | undefined> {
  if (!center || !authSession.getAccess()) return undefined
  const entry = entryOf(center)
  if (entry.pending) return entry.pending
  if (!force && entry.data && Date.now() - entry.fetchedAt < FRESH_MS) return entry.data
  return (entry.pending = load(entry, center))
}

/** Like `fetchStaffAccess`, but returns outdated permissions at once, while they load again. */
export async function knownStaffAccess(center: string): Promise<StaffAccess | undefined> {
  const latest = fetchStaffAccess(center)
  return entryOf(center).data ?? latest
}

async function load(entry: Entry, center: string): Promise<StaffAccess | undefined> {
  const generation = ++entry.generation
  const { version } = authSession
  const current = () => entry.generation === generation && authSession.version === version
  entry.loading = true
  entry.error = ''
  try {
    const headers = { 'X-Center-Code': center }
    const { data } = await apiClient.get<StaffAccess>('/staff/access/', { headers })
    if (!current()) return undefined
    if (!Array.isArray(data?.resources)) throw new Error('No resources')
    // Equal permissions keep their object, so that no screen is drawn again.
    if (JSON.stringify(data) !== JSON.stringify(entry.latest)) entry.latest = data
    entry.data = entry.latest
    entry.fetchedAt = Date.now()
    entry.isRefused = false
    return entry.data
  } catch (error) {
    const isRefused = isForbidden(error)
    const text = isRefused ? (await readRefusal(error, FAILURE)).text : FAILURE
    if (!current()) return undefined
    // After a lost connection the permissions known so far stay in force.
    if (isRefused) entry.data = entry.latest = undefined
    entry.isRefused = isRefused
    entry.error = text
    return undefined
  } finally {
    if (entry.generation === generation) {
      entry.loading = false
      entry.pending = undefined
    }
  }
}

/**
 * Permissions of the signed-in account in a centre. Administrators may do everything, employees what their
 * permissions grant, everyone else nothing.
 */
export function useStaffAccess(center: MaybeRefOrGetter<string | undefined>) {
  const user = useUserStore()
  const role = computed(() => user.role || user.activeRole)
  const admin = computed(() => role.value === 'admin')
  const employee = computed(() => EMPLOYEE_ROLES.includes(role.value))
  const entry = computed(() =>
    employee.value && user.accessToken ? entries.get(`${currentScope(user)}:${toValue(center)}`) : undefined,
  )
  const data = computed(() => entry.value?.data)
  const loading = computed(() => !!entry.value?.loading)
  const error = computed(() => entry.value?.error ?? '')
  const isRefused = computed(() => !!entry.value?.isRefused)
  const ready = computed(() => admin.value || !!data.value)
  const hasAnyExtension = computed(() => admin.value || hasExtensionAccess(entry.value?.latest))

  watch([() => toValue(center), () => role.value, () => user.accessToken], () => refresh(false), {
    immediate: true,
  })
  useEventListener(window, 'staff-access-updated', updated)
  onPageReturn(refocused)
  return {
    employee,
    data,
    loading,
    error,
    isRefused,
    ready,
    can,
    scope,
    hasAnyExtension,
    mayOpen: (route: Parameters<typeof mayOpen>[0]) => mayOpen(route, role.value, entry.value?.latest),
    refresh,
  }

  /** Uses the last known permissions: if loading them again fails, screens keep their input and selections. */
  function can(key: string, action = 'view') {
    return admin.value || canStaffAccess(entry.value?.latest, key, action)
  }

  function scope(key: string): 'all' | 'assigned' | undefined {
    return admin.value
      ? 'all'
      : entry.value?.latest?.resources.find((resource) => resource.key === key)?.scope
  }

  async function refresh(force = true) {
    if (employee.value) await fetchStaffAccess(toValue(center), { force })
  }

  function updated({ detail }: WindowEventMap['staff-access-updated']) {
    if (!detail?.code || detail.code === toValue(center)) void refresh()
  }

  function refocused() {
    if (Date.now() - (entry.value?.fetchedAt ?? 0) > REFOCUS_MS) void refresh()
  }
}
