import { computed, ref, toValue, type MaybeRefOrGetter, type Ref } from 'vue'
import { useIntervalFn } from '@vueuse/core'
import { onPageReturn } from '@/core/pageReturn'
import { todayInSeoul } from '@/utils/dates'

const MINUTE = 60_000

/**
 * Returns today's date in Korea, also on a page that stays open overnight. It doesn't change while `isInUse`, for example by a
 * half-filled form.
 */
export function useToday(isInUse: MaybeRefOrGetter<boolean> = false) {
  const today = ref(todayInSeoul())
  const look = () => void (toValue(isInUse) || (today.value = todayInSeoul()))
  useIntervalFn(look, MINUTE)
  onPageReturn(look)
  return today
}

/** Returns the current month, such as "2026-03". */
export function useThisMonth() {
  const today = useToday()
  return computed(() => today.value.slice(0, 'YYYY-MM'.length))
}

/**
 * Returns the day or month that a page shows. While it is the current one, it changes at midnight. To remember the selection, pass
 * `other` to `useListViewState`: it is empty for the current day or month.
 */
export function useShownTime(present: Readonly<Ref<string>>) {
  const other = ref('')
  const shown = computed({
    get: () => other.value || present.value,
    set: (time) => (other.value = time === present.value ? '' : time),
  })
  return { shown, other }
}
