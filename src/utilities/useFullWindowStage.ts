import { nextTick, onBeforeUnmount, ref, watch, type Ref } from 'vue'
import { useEventListener } from '@vueuse/core'
import { getDeviceClass } from '@/core/device/deviceClass'
import { mobileOverlayHistory } from '@/core/overlay/overlayHistory'
import { usePresentationOrientation } from './usePresentationOrientation'

const FOCUSABLE = 'button, input, textarea, summary, a[href], select'

/** Returns the elements that Tab reaches inside `element`, in order. */
export const tabStops = (element: HTMLElement) =>
  [...element.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (one) =>
      !(one as HTMLButtonElement).disabled &&
      one.tabIndex >= 0 &&
      !one.closest('[inert]') &&
      one.getClientRects().length > 0,
  )

/**
 * Lets an element fill the window for an audience, in the browser's full screen if allowed. The caller moves the element to
 * the end of the body while `isOpen`.
 */
export function useFullWindowStage({
  element,
  focusAfterClose,
  holdsEscape = () => false,
  onClose = () => {},
  inertShell = false,
}: {
  element: Readonly<Ref<HTMLElement | null | undefined>>
  focusAfterClose: () => HTMLElement | null | undefined
  /** Returns true while a confirmation is open or its answer is being processed: Escape then doesn't close the stage. */
  holdsEscape?: () => boolean
  onClose?: () => unknown
  /** Makes the application behind the stage inert. */
  inertShell?: boolean
}) {
  const isOpen = ref(false)
  let ownsFullScreen = false
  let bodyOverflow = ''
  let isGone = false
  let shell: HTMLElement | null = null
  usePresentationOrientation(isOpen)

  // The phone's Back button closes the stage, not the page: leaving the page would lose the match or draw.
  watch(isOpen, (open, _before, onCleanup) => {
    if (open && getDeviceClass().isMobile) onCleanup(mobileOverlayHistory.register())
  })
  useEventListener(window, 'keydown', onKey)
  useEventListener(document, 'fullscreenchange', onFullScreenChange)
  onBeforeUnmount(() => {
    isGone = true
    close()
  })

  return { isOpen, open, close }

  async function open(focusFirst: () => unknown) {
    if (isOpen.value) return
    isOpen.value = true
    bodyOverflow = document.body.style.overflow
    document.body.style.overflow = 'hidden'
    shell = inertShell ? document.querySelector<HTMLElement>('.app-shell:not([inert])') : null
    shell?.setAttribute('inert', '')
    await nextTick()
    focusFirst()
    await enterFullScreen()
  }

  /** Requests full screen. If the browser refuses, the stage still covers the window. */
  async function enterFullScreen() {
    if (document.fullscreenElement || !document.documentElement.requestFullscreen) return
    try {
      await document.documentElement.requestFullscreen()
    } catch {
      return
    }
    ownsFullScreen = true
    if (!isOpen.value) leaveFullScreen()
  }

  function leaveFullScreen() {
    if (ownsFullScreen && document.fullscreenElement) document.exitFullscreen().catch(() => {})
    ownsFullScreen = false
  }

  function close() {
    if (!isOpen.value) return
    isOpen.value = false
    document.body.style.overflow = bodyOverflow
    leaveFullScreen()
    shell?.removeAttribute('inert')
    onClose()
    if (!isGone) void nextTick(() => focusAfterClose()?.focus())
  }

  function onFullScreenChange() {
    if (document.fullscreenElement || !ownsFullScreen) return
    ownsFullScreen = false
    close()
  }

  function onKey(event: KeyboardEvent) {
    if (!isOpen.value || event.defaultPrevented) return
    if (event.target instanceof Element && event.target.closest('[data-app-overlay]')) return
    if (event.key === 'Escape' && !holdsEscape()) close()
    else if (event.key === 'Tab') keepFocusInside(event)
  }

  function keepFocusInside(event: KeyboardEvent) {
    const stops = element.value ? tabStops(element.value) : []
    const [first, last] = [stops[0], stops.at(-1)]
    const focused = document.activeElement
    const isInside = element.value?.contains(focused) && focused !== element.value
    const next = event.shiftKey
      ? (!isInside || focused === first) && last
      : (!isInside || focused === last) && first
    if (!next) return
    event.preventDefault()
    next.focus()
  }
}
