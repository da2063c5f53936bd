import {
  computed,
  inject,
  nextTick,
  onActivated,
  onDeactivated,
  onMounted,
  onScopeDispose,
  ref,
  toValue,
  watch,
  type MaybeRefOrGetter,
  type Ref,
} from 'vue'
import {
  matchedRouteKey,
  onBeforeRouteLeave,
  onBeforeRouteUpdate,
  useRouter,
  type NavigationGuard,
  type RouteLocationNormalized,
} from 'vue-router'
import { useAsk, type Question } from '@/core/overlay/ask'
import { isPageCovered } from '@/core/session/sessionPause'
import { guardInput } from '@/core/session/unsavedInput'
import { isLeadingOn } from './useWrite'

export interface FormLeaveGuardOptions {
  /** The input to guard, compared by its JSON text. */
  source?: unknown
  /** When given, it alone decides whether there are unsaved changes. */
  dirty?: MaybeRefOrGetter<boolean>
  /**
   * `false` until the record has loaded. When it becomes `true`, the current input counts as saved, unless it already contained
   * unsaved edits.
   */
  ready?: MaybeRefOrGetter<boolean>
  /** True while saving or deleting: leaving is blocked. */
  busy?: MaybeRefOrGetter<boolean>
  /**
   * Asks even while `busy`; the question can be answered once the write has ended. By default leaving is refused without asking.
   */
  asksWhileBusy?: boolean
  active?: MaybeRefOrGetter<boolean>
  /** Whether a route change that stays on this screen is guarded; by default when the path changes. */
  guardUpdate?: (to: RouteLocationNormalized, from: RouteLocationNormalized) => boolean
  /** Called whenever leaving is refused because of `busy`. */
  onBlocked?: () => void
  /** Returns replacements for parts of the question, if leaving loses something other than typed text. */
  question?: () => Partial<Question> | undefined
  /** Replaces the question, for input that can be saved before leaving. Resolves to whether leaving is allowed. */
  saveOrAsk?: () => Promise<boolean>
}

/** The question before unsaved input is discarded. */
export const DISCARD = {
  title: '저장하지 않고 나갈까요?',
  message: '저장하지 않은 내용이 사라집니다.',
  cancelText: '계속 작성',
  confirmText: '나가기',
  type: 'error',
  overlayHistory: false,
} satisfies Question

/** Shown when the user tries to leave while something is being saved or sent. */
export const BLOCKED = '처리 중입니다. 결과를 확인한 뒤 이동해 주세요.'

/** Navigations the user has agreed to. Shared by all guards, so that one navigation asks once, also after a redirect. */
const confirmedTargets = new WeakSet<object>()

/** Asks before unsaved input is lost by a route change, a closing dialog or a closing window. */
export function useFormLeaveGuard(options: FormLeaveGuardOptions) {
  const ask = useAsk()
  let asked: Promise<boolean> | undefined
  const takeSnapshot = createSnapshots()
  /** The input that counts as saved. Undefined until the record has loaded. */
  const baseline = ref<string>()
  const savedAs = ref<string>()
  /** The input was edited before the record was loaded again, so it can't be compared with the saved state. */
  const isKept = ref(false)
  let isGivenUp = false
  const snapshot = computed(() => (options.dirty === undefined ? takeSnapshot(toValue(options.source)) : ''))
  const dirty = computed(() =>
    options.dirty === undefined
      ? isKept.value || (baseline.value !== undefined && snapshot.value !== baseline.value)
      : Boolean(toValue(options.dirty)),
  )
  let isReleased = false
  const passes = () => isReleased || !toValue(options.active ?? true) || savedAs.value === snapshot.value
  const isBusy = () => Boolean(toValue(options.busy)) && !isLeadingOn()

  if (options.dirty === undefined)
    watch(() => toValue(options.ready ?? true), followReady, { immediate: true, flush: 'sync' })
  guardRoutes(guardRoute, options.guardUpdate)
  whileShown(() => {
    const isUnsaved = () => !passes() && (dirty.value || isBusy())
    const stops = [guardWindow(isUnsaved), guardInput({ isUnsaved, release: () => (isReleased = true) })]
    return () => stops.forEach((stop) => stop())
  })

  return { canLeave, dirty, reset, markSaved }

  function canLeave(): boolean | Promise<boolean> {
    return verdict() ?? askOnce()
  }

  /**
   * Resolves to `true` if the user agrees to lose the input. While the question is open, a second caller gets the same answer.
   */
  function askOnce() {
    const askToDiscard = () => ask({ ...DISCARD, isLocked: isBusy, ...options.question?.() })
    return (asked ??= (options.saveOrAsk ?? askToDiscard)()
      .then((isLeft) => (isGivenUp = isLeft))
      .finally(() => (asked = undefined)))
  }

  /** Returns whether leaving is allowed, or `undefined` if the user has to decide. */
  function verdict() {
    if (passes()) return true
    // The page is covered until its account signs in again: nobody would see the question.
    if (isPageCovered()) return false
    if (isBusy() && !options.asksWhileBusy) {
      options.onBlocked?.()
      return false
    }
    return dirty.value ? undefined : true
  }

  async function guardRoute(to: RouteLocationNormalized) {
    const decided = verdict()
    if (decided !== undefined) return decided
    if (confirmedTargets.has(to) || confirmedTargets.has(to.redirectedFrom ?? to)) return true
    // If the sign-in page has opened meanwhile, refusing would bring back this page's address.
    const leaves = (await askOnce()) || isReleased
    if (leaves) confirmedTargets.add(to)
    return leaves
  }

  /** Waits until the fields are drawn: they may complete a loaded record, which must not count as an edit. */
  async function followReady(ready: boolean) {
    if (!ready) isKept.value = dirty.value && !passes() && !isGivenUp
    baseline.value = undefined
    if (!ready) return
    await nextTick()
    if (!toValue(options.ready ?? true)) return
    if (!isKept.value) reset()
  }

  function reset() {
    baseline.value = snapshot.value
    isKept.value = isGivenUp = false
    savedAs.value = undefined
  }

  /** Call this after a successful save, just before navigating away: leaving is allowed until the input changes again. */
  function markSaved() {
    reset()
    savedAs.value = snapshot.value
  }
}

/** The same guard for a dialog: `model` is its open state, and closing asks first. Every opening starts unchanged. */
export function useModalLeaveGuard({
  open,
  ...options
}: Omit<FormLeaveGuardOptions, 'active'> & { open: Ref<boolean> }) {
  const guard = useFormLeaveGuard({
    ...options,
    active: open,
    ready: () => open.value && toValue(options.ready ?? true),
  })
  const model = computed({
    get: () => open.value,
    set: async (opens) => {
      const answer = opens || guard.canLeave()
      if (answer === true || (await answer)) open.value = opens
    },
  })
  return { ...guard, model }
}

/** Returns a function that turns input into comparable text. Files have no JSON form, so each counts by its identity. */
function createSnapshots() {
  const numbers = new WeakMap<Blob, number>()
  let last = 0
  return (source: unknown) =>
    JSON.stringify(source, (_key, value) => {
      if (!(value instanceof Blob)) return value
      if (!numbers.has(value)) numbers.set(value, ++last)
      return { file: numbers.get(value), size: value.size, type: value.type }
    }) ?? ''
}

/**
 * Calls `guard` before every route change away from this screen, and before those within it for which `guardUpdate` returns
 * `true`.
 */
export function guardRoutes(
  guard: (to: RouteLocationNormalized) => Promise<boolean>,
  guardUpdate = changesPath,
) {
  const update: NavigationGuard = (to, from) => !guardUpdate(to, from) || guard(to)
  if (inject(matchedRouteKey, undefined)?.value) {
    onBeforeRouteLeave((to) => guard(to))
    onBeforeRouteUpdate(update)
  } else {
    // Dialogs opened from code are outside of the router's views, where its component hooks don't work.
    onScopeDispose(useRouter().beforeEach(update))
  }
}
const changesPath = (to: RouteLocationNormalized, from: RouteLocationNormalized) => to.path !== from.path

function guardWindow(needsConfirmation: () => boolean) {
  const ask = (event: BeforeUnloadEvent) => {
    if (!needsConfirmation()) return
    event.preventDefault()
    // Chromium before 119 asks only if this is set.
    event.returnValue = true
  }
  window.addEventListener('beforeunload', ask)
  return () => window.removeEventListener('beforeunload', ask)
}

function whileShown(start: () => () => void) {
  let stop: (() => void) | undefined
  const end = () => {
    stop?.()
    stop = undefined
  }
  const begin = () => (stop ??= start())
  onMounted(begin)
  onActivated(begin)
  onDeactivated(end)
  onScopeDispose(end)
}
