import { computed, onScopeDispose, ref, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { useEventListener } from '@vueuse/core'
import { getDeviceClass } from '../device/deviceClass'
import { guardInput } from '../session/unsavedInput'
import { Z_INDEX } from './layers'
import { mobileOverlayHistory } from './overlayHistory'

export * from './controlPresets'
export * from '../device/deviceClass'
export * from './layers'

type Presentation = 'dialog' | 'page' | 'sheet'

interface OverlayPresentationOptions {
  open: MaybeRefOrGetter<boolean>
  /** "page": as wide as a page, and full height on phones. "sheet": a panel at the bottom edge. */
  presentation: Presentation
  confirm?: MaybeRefOrGetter<boolean>
  /** `false`: the phone's Back button doesn't close this dialog. */
  history?: MaybeRefOrGetter<boolean | undefined>
  /** Number of dialogs below this one. */
  layer?: 0 | 1 | 2
  /** Element that gets the focus after closing. Without one, it returns to the element that had it before opening. */
  returnFocus?: MaybeRefOrGetter<HTMLElement | null | undefined>
  /** False: a click outside does nothing. */
  dismissOutside?: MaybeRefOrGetter<boolean>
}

const DOUBLE_CLICK_MS = 500

// Complete class names: Tailwind doesn't find names that are put together in code.
const BACKDROPS = ['z-[12000]', 'z-[12011]', 'z-[12013]'] as const
const CONFIRM_BACKDROP = 'z-[13000]'
const CALM = 'motion-reduce:animate-none'
const FULL_HEIGHT = {
  content:
    'top-(--free-top) bottom-auto h-(--free-height) max-w-none ps-(--safe-left) pe-(--safe-right) overflow-hidden rounded-none data-[state=open]:animate-[slide-in-from-right_200ms_var(--ease-out)] data-[state=closed]:animate-[slide-out-to-right_200ms_var(--ease-out)]',
  header: 'pt-(--app-safe-top)',
  // Aligns the title with the close button.
  wrapper: 'pt-2.5',
  footer: 'pb-(--app-safe-bottom)',
  close: 'top-(--app-safe-top) me-(--safe-right) touch:top-(--app-safe-top)',
}

let openings = 0
/**
 * Returns a number that changes whenever a dialog opens. Pass it as `owner` of `useWrite` to load data before a
 * dialog opens: if another dialog is opened meanwhile, the first one then stays closed.
 */
export const latestOpening = () => openings

/**
 * Properties for a dialog's size and layer, and its behaviour with the keyboard, the focus and the phone's
 * Back button.
 */
export function useOverlayPresentation(options: OverlayPresentationOptions) {
  const { presentation, layer = 0 } = options
  const isMobile = ref(getDeviceClass().isMobile)
  const isOpen = computed(() => Boolean(toValue(options.open)))
  const isConfirm = computed(() => Boolean(toValue(options.confirm)))
  const fullscreen = computed(() => isMobile.value && presentation === 'page' && !isConfirm.value)
  const opener = ref<HTMLElement | null>(null)
  // Whether people have typed into the dialog. If the session ends unexpectedly, such as in another tab, the
  // page then stays open, so that the input isn't lost.
  let isTyped = false
  onScopeDispose(guardInput({ isUnsaved: () => isOpen.value && isTyped, release: () => (isTyped = false) }))

  const backdrop = computed(() => `${isConfirm.value ? CONFIRM_BACKDROP : BACKDROPS[layer]} ${CALM}`)
  const content = computed(() => ({
    disableOutsidePointerEvents: true,
    'data-app-overlay': presentation,
    'aria-modal': true,
    // Ignore a second click or Enter while the panel is closing: it would save or send again.
    inert: !isOpen.value,
    style: { zIndex: isConfirm.value ? Z_INDEX.confirm.content : Z_INDEX.modal.content + 2 * layer },
    onOpenAutoFocus: presentation === 'sheet' ? focusCloseButton : undefined,
    onCloseAutoFocus: returnFocus,
    onPointerDownOutside: refuseClosing,
    onKeydownCapture: ignoreHeldEnter,
    onInput: () => (isTyped = true),
  }))
  const ui = computed(() => ({
    overlay: backdrop.value,
    content: [CALM, fullscreen.value ? FULL_HEIGHT.content : presentation === 'page' ? 'max-w-3xl' : ''].join(
      ' ',
    ),
    header: `shrink-0 ${fullscreen.value ? FULL_HEIGHT.header : ''}`,
    wrapper: `min-w-0 flex-1 pe-8 ${fullscreen.value ? FULL_HEIGHT.wrapper : ''}`,
    body: 'min-h-0 overscroll-contain',
    footer: `shrink-0 flex-wrap justify-end ${fullscreen.value ? FULL_HEIGHT.footer : ''}`,
    close: fullscreen.value ? FULL_HEIGHT.close : '',
  }))
  const drawerUi = computed(() => ({
    overlay: `${backdrop.value} app-sheet-overlay`,
    // Places the panel on top of an open phone keyboard.
    content:
      'bottom-[calc(100dvh-var(--free-top)-var(--free-height))] max-h-(--free-height) ps-(--safe-left) pe-(--safe-right)',
    container: 'min-h-0 overscroll-contain pb-(--app-safe-bottom)',
    footer: 'shrink-0 flex-row flex-wrap',
  }))

  useEventListener(window, 'resize', () => (isMobile.value = getDeviceClass().isMobile))
  watch(
    isOpen,
    (open, before, onCleanup) => {
      isTyped = false
      const target = before && returnTarget()
      if (target) awaited = new WeakRef(target)
      if (!open) return
      openings++
      opener.value = findOpener()
      onCleanup(ignoreSecondClick())
    },
    { immediate: true, flush: 'sync' },
  )
  watch(
    () => isOpen.value && isMobile.value && toValue(options.history) !== false,
    (owns, _before, onCleanup) => {
      if (owns) onCleanup(mobileOverlayHistory.register())
    },
    { immediate: true, flush: 'post' },
  )
  return { fullscreen, content, ui, drawerUi }

  function refuseClosing(event: Event) {
    if (toValue(options.dismissOutside) === false) event.preventDefault()
  }

  function returnFocus(event: Event) {
    event.preventDefault()
    awaited = undefined
    const target = returnTarget()
    if (target?.isConnected) target.focus({ preventScroll: true })
  }

  function returnTarget() {
    return toValue(options.returnFocus) ?? opener.value
  }
}

/** Ignores the Enter that opened a panel while it is held down: it would press a button in the panel. */
function ignoreHeldEnter(event: KeyboardEvent) {
  const target = event.target as HTMLElement
  const isWriting = target.isContentEditable || target.matches('textarea')
  if (event.key === 'Enter' && event.repeat && !isWriting) event.preventDefault()
}

/** Ignores the second click of the double click that opened a panel: it falls outside and would close the panel. */
function ignoreSecondClick() {
  const ignore = (event: Event) => {
    if (!(event.target as Element).closest?.('[data-app-overlay]')) event.stopPropagation()
  }
  const stop = () => window.removeEventListener('pointerdown', ignore, true)
  window.addEventListener('pointerdown', ignore, true)
  setTimeout(stop, DOUBLE_CLICK_MS)
  return stop
}

function focusCloseButton(event: Event) {
  event.preventDefault()
  const sheet = event.currentTarget as HTMLElement
  const close = sheet.querySelector<HTMLElement>('[data-slot="close"]:not(:disabled)')
  ;(close ?? sheet).focus({ preventScroll: true })
}

/**
 * Element that gets the focus when the closing dialog is gone. A dialog that opens before that returns the
 * focus to the same element.
 */
let awaited: WeakRef<HTMLElement> | undefined

/**
 * Returns the element that gets the focus when a dialog that opens now has closed. For a dialog opened from a
 * menu, whose entry disappears, that is the button that opened the menu.
 */
export function findOpener(): HTMLElement | null {
  const focused = document.activeElement
  const isFree = !(focused instanceof HTMLElement) || focused === document.body
  const next = awaited?.deref()
  if (next?.isConnected && (isFree || focused.closest('[inert]'))) return next
  if (isFree) return null
  let opener = focused
  for (;;) {
    const menu = opener.closest('[data-side][id]')
    const trigger = menu && document.querySelector<HTMLElement>(`[aria-controls="${menu.id}"]`)
    if (!trigger || menu.contains(trigger)) return opener
    opener = trigger
  }
}
