import { onMounted, shallowRef } from 'vue'
import { useEventListener } from '@vueuse/core'

const read = ({ type = '' } = {}) => {
  const style = getComputedStyle(document.documentElement)
  const color = (name: string, otherwise: string) => style.getPropertyValue(name).trim() || otherwise
  return {
    text: color('--ui-text-toned', '#475569'),
    grid: color('--ui-border', '#e2e8f0'),
    surface: color('--ui-bg', '#ffffff'),
    // No animation for printing: paper would show its first frame.
    animation:
      type === 'beforeprint' || window.matchMedia('(prefers-reduced-motion: reduce)').matches
        ? (false as const)
        : { duration: 320, easing: 'easeOutQuart' as const },
    transitions: { resize: { animation: { duration: 160 } } },
  }
}

/** Returns colours and animation for all charts; a new object whenever the theme changes. */
export function useStatisticsChartTheme() {
  const theme = shallowRef(read())
  const renew = (event?: Event) => (theme.value = read(event))
  const motion = window.matchMedia('(prefers-reduced-motion: reduce)')
  onMounted(() => renew())
  useEventListener(window, ['theme-changed', 'beforeprint', 'afterprint'], renew)
  useEventListener(motion, 'change', renew)
  return theme
}
