import { computed, ref, watch } from 'vue'
import { lessonDateLabel } from '@/api/lessonApplicationHelpers'
import { useToday } from '@/composables/useToday'
import { useAsk } from '@/core/overlay/ask'
import { todayInSeoul, weekdayOf } from '@/utils/dates'

/** Asks for confirmation before an arrival is recorded for a future day. */
export async function mayComeLater(ask: ReturnType<typeof useAsk>, date: string) {
  return (
    date <= todayInSeoul() ||
    ask({
      title: `${lessonDateLabel(date)} 기록을 미리 저장할까요?`,
      message: '아직 오지 않은 날짜입니다.',
      confirmText: '미리 저장',
      type: 'warning',
    })
  )
}

/**
 * Switches a roster that was left open overnight to the new day. If it is in use, it stays on the old day: `isBehind` is then
 * true, and a save asks which day is meant.
 */
export function useNewDay(roster: { date: string }, isInUse: () => boolean) {
  const ask = useAsk()
  const today = useToday()
  /** Whether the roster showed the current day, and not a day chosen by the user. */
  const wasToday = ref(roster.date === today.value)
  const isMeant = ref(false)
  watch(
    () => roster.date,
    (date) => {
      wasToday.value = date === todayInSeoul()
      isMeant.value = false
    },
    { flush: 'sync' },
  )
  watch(today, (now) => {
    if (wasToday.value && !isInUse()) roster.date = now
  })

  return {
    isBehind: computed(() => wasToday.value && roster.date !== today.value),
    mayRecord,
  }

  /**
   * Returns whether the roster can be saved for its day, after asking if necessary. `comes`: the save records arrivals;
   * absences can be recorded in advance without asking.
   */
  async function mayRecord(comes = true) {
    const { date } = roster
    const now = todayInSeoul()
    const day = lessonDateLabel(date)
    if (isMeant.value || date === now) return true
    if (wasToday.value)
      isMeant.value = await ask({
        title: `${day} 기록으로 저장할까요?`,
        message: `그사이 날짜가 바뀌었습니다. 오늘은 ${lessonDateLabel(now)}입니다.`,
        confirmText: `${weekdayOf(date)}요일로 저장`,
        type: 'warning',
      })
    else if (comes) isMeant.value = await mayComeLater(ask, date)
    else return true
    return isMeant.value
  }
}
