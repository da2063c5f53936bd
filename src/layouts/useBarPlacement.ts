import { computed, onMounted, ref, shallowRef, type CSSProperties, type ShallowRef } from 'vue'
import { useEventListener, useResizeObserver } from '@vueuse/core'

const HEIGHT_BEFORE_MEASURING = 76
const LARGEST_SCALE_IN_PLACE = 1.01

/**
 * Returns the position of the phone's bar: at the bottom of the frame or, while the page is zoomed with two
 * fingers, at the bottom of the visible part. `controls` is the part of the bar that is always shown.
 */
export function useBarPlacement(controls: Readonly<ShallowRef<HTMLElement | null>>) {
  const height = ref(HEIGHT_BEFORE_MEASURING)
  const visiblePart = shallowRef<CSSProperties>()
  const isZoomed = computed(() => !!visiblePart.value)

  const viewport = window.visualViewport
  onMounted(follow)
  useEventListener(viewport, ['resize', 'scroll'], follow)
  useEventListener(window, 'resize', follow)
  useResizeObserver(controls, measure)
  return { height, isZoomed, visiblePart }

  /** Keeps the last height while the bar is hidden and has none. */
  function measure() {
    height.value = controls.value?.offsetHeight || height.value
  }
  function follow() {
    const { scale = 1, width = 0, height: visible = 0, offsetLeft = 0, offsetTop = 0 } = viewport ?? {}
    visiblePart.value =
      scale > LARGEST_SCALE_IN_PLACE && width && visible
        ? {
            position: 'fixed',
            left: `${offsetLeft}px`,
            width: `${width}px`,
            bottom: `${Math.max(0, window.innerHeight - offsetTop - visible)}px`,
            '--nm-navigation-height': `${visible}px`,
          }
        : undefined
  }
}
