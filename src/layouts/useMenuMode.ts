import { computed, nextTick, onBeforeUnmount, onMounted, ref, type Ref } from 'vue'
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

  const sizes = new ResizeObserver(evaluate)
  const removeHook = useRouter().afterEach(close)
  onMounted(() => {
    evaluate()
    window.addEventListener('resize', evaluate)
    if (probe.value) sizes.observe(probe.value)
  })
  onBeforeUnmount(() => {
    window.removeEventListener('resize', evaluate)
    sizes.disconnect()
    removeHook()
  })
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
