import { computed, ref, watch } from 'vue'
import { lessonDateLabel } from '@/api/lessonApplicationHelpers'
import { useToday } from '@/composables/useToday'
import { useAsk } from '@/core/overlay/ask'
import { todayInSeoul, weekdayOf } from '@/utils/dates'

/** Before somebody is said to have come on a day that is still to be. */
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
 * Whoever left today's roster open overnight records on the new day. Where something was begun on the old one, that roster stays:
 * then `isBehind` is told, and a save asks which day is meant.
 */
export function useNewDay(roster: { date: string }, isInUse: () => boolean) {
  const ask = useAsk()
  const today = useToday()
  /** Else somebody has chosen the day. */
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

  /** `comes`: somebody is recorded as having come; absences are told in advance. */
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
