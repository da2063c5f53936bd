import {
  inject,
  nextTick,
  onScopeDispose,
  provide,
  toValue,
  watch,
  type InjectionKey,
  type MaybeRefOrGetter,
  type Ref,
} from 'vue'
import { useRouter, type RouteLocationNormalizedLoaded, type RouteLocationRaw, type Router } from 'vue-router'
import { isHelpOnlyChange } from '@/core/navigation/routeRules'
import { followContent } from '@/utils/followContent'
import { copyOf } from '@/utils/copyOf'

const MOST_ADDRESSES = 30
/** Query parameters that open something over a page or beside its list, but don't change the list. */
const PASSING_QUERIES = [
  'help',
  'toast',
  'saved',
  'member_id',
  'notice',
  'consultation',
  'request',
  'compose',
  'prospect',
  'contract',
]

/** Addresses of empty forms. People leave these at their end, where the save button is, and begin the next one at its top. */
const NEW_RECORD = /\/(create|new|send|issue)$/

interface ListViewEntry {
  parts: Map<string, Record<string, unknown>>
  scroll: number
}
type Address = Pick<RouteLocationNormalizedLoaded, 'path' | 'query'>
interface ListViewStore {
  /** Returns the remembered state of the current address; creates it if missing. */
  entry: () => ListViewEntry
  drop: (address: Address) => void
}
export const LIST_VIEW_STATE_KEY: InjectionKey<ListViewStore> = Symbol('list-view-state')

/**
 * Remembers the list state and scroll position of the screens below, per address and until the page is closed. Everything is
 * forgotten when `scope` changes, for example to another account.
 */
export function useListScrollRestoration(
  router: Router,
  route: RouteLocationNormalizedLoaded,
  container: MaybeRefOrGetter<HTMLElement | null | undefined>,
  scope: () => unknown,
) {
  const entries = new Map<string, ListViewEntry>()
  let stopFollowing = () => {}

  provide(LIST_VIEW_STATE_KEY, {
    entry: () => entryOf(route),
    drop: (address) => entries.delete(keyOf(address)),
  })
  const removeHook = router.beforeResolve((to, from) => {
    if (isHelpOnlyChange(to, from)) return
    stopFollowing()
    entryOf(from).scroll = toValue(container)?.scrollTop ?? 0
  })
  watch(router.currentRoute, async (to, from) => {
    if (to.fullPath === from.fullPath || isHelpOnlyChange(to, from)) return
    stopFollowing()
    const isNewForm = to.path !== from.path && NEW_RECORD.test(to.path)
    const offset = isNewForm ? 0 : (entries.get(keyOf(to))?.scroll ?? 0)
    await nextTick()
    const element = toValue(container)
    // Scrolling forces a layout: skip it if both pages are at the top.
    const mustScroll = offset || entryOf(from).scroll
    if (mustScroll && element && router.currentRoute.value === to) restore(element, offset)
  })
  watch(() => JSON.stringify(scope()), forget, { flush: 'sync' })
  onScopeDispose(() => {
    removeHook()
    forget()
  })

  function entryOf(address: RouteLocationNormalizedLoaded) {
    const key = keyOf(address)
    let entry = entries.get(key)
    if (!entry) {
      if (entries.size >= MOST_ADDRESSES) entries.delete(entries.keys().next().value!)
      entries.set(key, (entry = { parts: new Map(), scroll: 0 }))
    }
    return entry
  }

  function restore(element: HTMLElement, offset: number) {
    const scroll = () => element.scrollTo({ top: offset, left: 0, behavior: 'instant' })
    scroll()
    if (offset) stopFollowing = followContent(element, scroll)
  }

  function forget() {
    stopFollowing()
    entries.clear()
  }
}

function keyOf({ path, query }: Address) {
  const pairs = Object.entries(query)
    .filter(([name]) => !PASSING_QUERIES.includes(name))
    .flatMap(([name, value]) => [value].flat().map((single) => [name, single]))
  return JSON.stringify([path, pairs.map((pair) => JSON.stringify(pair)).sort()])
}

/** Remembers the given refs under the current address. Does nothing outside of a layout with `useListScrollRestoration`. */
export function useListViewState(part: MaybeRefOrGetter<string>, fields: Record<string, Ref>) {
  const store = inject(LIST_VIEW_STATE_KEY, undefined)
  if (!store) return
  let entry: ListViewEntry

  watch(store.entry, take, { immediate: true })
  // Synchronous, because a table also resets synchronously when its key changes.
  watch(
    () => toValue(part),
    () => take(entry),
    { flush: 'sync' },
  )
  watch(() => Object.values(fields).map((field) => field.value), write, { deep: true, flush: 'post' })
  onScopeDispose(write)

  function take(current: ListViewEntry) {
    entry = current
    const remembered = entry.parts.get(toValue(part)) ?? {}
    for (const [name, field] of Object.entries(fields))
      if (name in remembered) field.value = copyOf(remembered[name])
    write()
  }

  function write() {
    // Skip this if the address has changed already: the values belong to the previous one.
    if (store!.entry() !== entry) return
    entry.parts.set(
      toValue(part),
      copyOf(Object.fromEntries(Object.entries(fields).map(([k, f]) => [k, f.value]))),
    )
  }
}

/**
 * Returns a function that forgets the remembered state of an address. Call it before navigating there, so that the address itself
 * or the current screen decides what is shown.
 */
export function useListViewReset() {
  const store = inject(LIST_VIEW_STATE_KEY, undefined)
  const router = useRouter()
  return (address: RouteLocationRaw) => store?.drop(router.resolve(address))
}
