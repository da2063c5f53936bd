import { nextTick, ref, watch, type ShallowRef } from 'vue'
import { useEventListener } from '@vueuse/core'
import { useRoute } from 'vue-router'
import { mobileOverlayHistory } from '@/core/overlay/overlayHistory'
import { isVisible } from './menuButton'

/** Opens and closes the phone's menu sheet, and keeps the focus inside `bar` while it is open. */
export function useAllMenu(
  bar: Readonly<ShallowRef<HTMLElement | null>>,
  toggle: Readonly<ShallowRef<HTMLElement | null>>,
) {
  const route = useRoute()
  const isOpen = ref(false)

  watch(() => route.fullPath, close)
  watch(isOpen, (open, _before, onCleanup) => {
    if (!open) return
    document.body.dataset.mobileNavExpanded = 'true'
    onCleanup(() => delete document.body.dataset.mobileNavExpanded)
    onCleanup(mobileOverlayHistory.register())
  })
  useEventListener(window, 'keydown', onKey)
  return { isOpen, close, closeAndReturn }

  function close() {
    isOpen.value = false
  }
  async function closeAndReturn() {
    close()
    await nextTick()
    toggle.value?.focus({ preventScroll: true })
  }

  function onKey(event: KeyboardEvent) {
    if (!isOpen.value || event.defaultPrevented) return
    if (event.key === 'Escape') {
      event.preventDefault()
      void closeAndReturn()
    } else if (event.key === 'Tab') turnAround(event)
  }
  function turnAround(event: KeyboardEvent) {
    const stops = [...(bar.value?.querySelectorAll<HTMLElement>('a[href], button:enabled') ?? [])].filter(
      canHaveFocus,
    )
    const [from, to] = event.shiftKey ? [stops[0], stops.at(-1)] : [stops.at(-1), stops[0]]
    if (!from || document.activeElement !== from) return
    event.preventDefault()
    to?.focus()
  }
}

const canHaveFocus = (element: HTMLElement) =>
  element.tabIndex >= 0 &&
  isVisible(element) &&
  getComputedStyle(element).visibility === 'visible' &&
  !element.closest('[inert]')
