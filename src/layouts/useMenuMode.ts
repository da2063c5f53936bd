import { computed, nextTick, onBeforeUnmount, onMounted, ref, type Ref } from 'vue'
import { useEventListener, useResizeObserver } from '@vueuse/core'
import { useRouter } from 'vue-router'
import { getDeviceClass, isCompactLayout } from '@/core/overlay/overlay'
import { focusMenuButton } from './menuButton'

/**
 * Returns whether the side menu is open, and whether it lies beside or over the page. Larger text leaves
 * less room for it, so this depends on the size of `probe`, an element of one rem, as well as on the
 * window.
 */
export function useMenuMode(probe: Ref<HTMLElement | null>, menuHasFocus: () => boolean) {
  const isDocked = ref(true)
  const isDrawerOpen = ref(false)
  const isOverlay = ref(isCompactLayout())
  const isPhone = ref(getDeviceClass().isMobile)
  const isOpen = computed(() => (isOverlay.value ? isDrawerOpen.value : isDocked.value))

  onMounted(evaluate)
  onBeforeUnmount(useRouter().afterEach(close))
  useEventListener(window, 'resize', evaluate)
  useResizeObserver(probe, evaluate)
  return { isOpen, isOverlay, isPhone, toggle, close }

  function toggle() {
    const state = isOverlay.value ? isDrawerOpen : isDocked
    state.value = !state.value
  }
  function close() {
    isDrawerOpen.value = false
  }
  async function evaluate() {
    isPhone.value = getDeviceClass().isMobile
    const overlay = isCompactLayout()
    if (overlay === isOverlay.value) return
    const losesFocus = overlay && menuHasFocus()
    close()
    isOverlay.value = overlay
    if (!losesFocus) return
    await nextTick()
    focusMenuButton()
  }
}
