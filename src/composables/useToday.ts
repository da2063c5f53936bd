import { ref } from 'vue'
import { useIntervalFn } from '@vueuse/core'
import { onPageReturn } from '@/core/pageReturn'
import { todayInSeoul } from '@/utils/dates'

const MINUTE = 60_000

/** The day in Korea, also on a page that stays open overnight. */
export function useToday() {
  const today = ref(todayInSeoul())
  const look = () => (today.value = todayInSeoul())
  useIntervalFn(look, MINUTE)
  onPageReturn(look)
  return today
}
