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
   * False until the record has loaded; each time it becomes true the present input becomes the saved state, unless something had been
   * typed before that nobody has given up.
   */
  ready?: MaybeRefOrGetter<boolean>
  /** Saving or deleting: nobody leaves. */
  busy?: MaybeRefOrGetter<boolean>
  /** The question opens also while busy, and can be answered afterwards; otherwise leaving is refused without one. */
  asksWhileBusy?: boolean
  active?: MaybeRefOrGetter<boolean>
  /** Whether a route change that stays on this screen is guarded; by default when the path changes. */
  guardUpdate?: (to: RouteLocationNormalized, from: RouteLocationNormalized) => boolean
  routes?: boolean
  /** Told whenever leaving is refused because of `busy`. */
  onBlocked?: () => void
  /** Where leaving loses something else than unsaved words: what is asked then. */
  question?: () => Partial<Question> | undefined
}

/** What people are asked before typed words are lost. */
export const DISCARD = {
  title: '저장하지 않고 나갈까요?',
  message: '저장하지 않은 내용이 사라집니다.',
  cancelText: '계속 작성',
  confirmText: '나가기',
  type: 'error',
  overlayHistory: false,
} satisfies Question

/** Navigations the user has agreed to. Shared by all guards, so that one navigation asks once, also after a redirect. */
const confirmedTargets = new WeakSet<object>()

/** Asks before unsaved input is lost by a route change, a closing dialog or a closing window. */
export function useFormLeaveGuard(options: FormLeaveGuardOptions) {
  const ask = useAsk()
  let asked: Promise<boolean> | undefined
  const takeSnapshot = createSnapshots()
  const isReady = ref(false)
  const baseline = ref('')
  const savedAs = ref<string>()
  /** Typed before the record was read again: its saved state isn't known any more. */
  const isKept = ref(false)
  let isGivenUp = false
  const snapshot = computed(() => (options.dirty === undefined ? takeSnapshot(toValue(options.source)) : ''))
  const dirty = computed(() =>
    options.dirty === undefined
      ? isKept.value || (isReady.value && snapshot.value !== baseline.value)
      : Boolean(toValue(options.dirty)),
  )
  let isReleased = false
  const passes = () => isReleased || !toValue(options.active ?? true) || savedAs.value === snapshot.value
  const isBusy = () => Boolean(toValue(options.busy)) && !isLeadingOn()

  if (options.dirty === undefined)
    watch(() => toValue(options.ready ?? true), followReady, { immediate: true, flush: 'sync' })
  if (options.routes ?? true) guardRoutes(guardRoute, options.guardUpdate)
  whileShown(() => {
    const isUnsaved = () => !passes() && (dirty.value || isBusy())
    const stops = [guardWindow(isUnsaved), guardInput({ isUnsaved, release: () => (isReleased = true) })]
    return () => stops.forEach((stop) => stop())
  })

  return { canLeave, dirty, reset, markSaved }

  function canLeave(): boolean | Promise<boolean> {
    return verdict() ?? askOnce()
  }

  /** True: leave and lose the input. While the question is open, a second caller gets the same answer. */
  function askOnce() {
    return (asked ??= ask({ ...DISCARD, isLocked: isBusy, ...options.question?.() })
      .then((isLeft) => (isGivenUp = isLeft))
      .finally(() => (asked = undefined)))
  }

  /** Yes or no; nothing when the user has to decide. */
  function verdict() {
    if (passes()) return true
    // The page lies covered until its account signs in again: nobody would see the question.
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
    const leaves = await askOnce()
    if (leaves) confirmedTargets.add(to)
    return leaves
  }

  /** Fields may still complete a loaded record while they are drawn; what they add is no edit. */
  async function followReady(ready: boolean) {
    if (!ready) isKept.value = dirty.value && !passes() && !isGivenUp
    isReady.value = false
    if (!ready) return
    await nextTick()
    if (!toValue(options.ready ?? true)) return
    if (isKept.value) isReady.value = true
    else reset()
  }

  function reset() {
    baseline.value = snapshot.value
    isReady.value = true
    isKept.value = isGivenUp = false
    savedAs.value = undefined
  }

  /** Called just before navigating away after a successful save: everything passes until the input changes again. */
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

/** Files have no JSON of their own: each counts by its identity, so that another file is a change whatever its name. */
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

/** Asks before every route change away from this screen, and before those on it that `guardUpdate` names. */
export function guardRoutes(
  guard: (to: RouteLocationNormalized) => Promise<boolean>,
  guardUpdate = changesPath,
) {
  const update: NavigationGuard = (to, from) => !guardUpdate(to, from) || guard(to)
  if (inject(matchedRouteKey, undefined)?.value) {
    onBeforeRouteLeave((to) => guard(to))
    onBeforeRouteUpdate(update)
  } else {
    // Dialogs opened from code stand outside every route's screen.
    onScopeDispose(useRouter().beforeEach(update))
  }
}
const changesPath = (to: RouteLocationNormalized, from: RouteLocationNormalized) => to.path !== from.path

function guardWindow(needsConfirmation: () => boolean) {
  const ask = (event: BeforeUnloadEvent) => {
    if (!needsConfirmation()) return
    event.preventDefault()
    // Chromium before 119 asks only for this.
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
