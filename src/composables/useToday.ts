import { computed, ref, toValue, type MaybeRefOrGetter, type Ref } from 'vue'
import { useIntervalFn } from '@vueuse/core'
import { onPageReturn } from '@/core/pageReturn'
import { todayInSeoul } from '@/utils/dates'

const MINUTE = 60_000

/** The day in Korea, also on a page that stays open overnight. While `isInUse`, as by a half-written form, the next day waits. */
export function useToday(isInUse: MaybeRefOrGetter<boolean> = false) {
  const today = ref(todayInSeoul())
  const look = () => void (toValue(isInUse) || (today.value = todayInSeoul()))
  useIntervalFn(look, MINUTE)
  onPageReturn(look)
  return today
}

/** "2026-03" */
export function useThisMonth() {
  const today = useToday()
  return computed(() => today.value.slice(0, 'YYYY-MM'.length))
}

/**
 * The day or month on screen: who looks at the present one does so on the next, too. A list's view remembers `other`, which is
 * empty for the present one.
 */
export function useShownTime(present: Readonly<Ref<string>>) {
  const other = ref('')
  const shown = computed({
    get: () => other.value || present.value,
    set: (time) => (other.value = time === present.value ? '' : time),
  })
  return { shown, other }
}
