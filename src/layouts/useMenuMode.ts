import { computed, nextTick, onBeforeUnmount, onMounted, ref, type Ref } from 'vue'
import { useEventListener, useResizeObserver } from '@vueuse/core'
import { useRouter } from 'vue-router'
import { getDeviceClass, isCompactLayout } from '@/core/overlay/overlay'
import { focusMenuButton } from './menuButton'

/**
 * Where the side menu stands. Larger text leaves less room for it, so the mode follows the size of `probe`, an element of
 * one rem, as well as the window.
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
