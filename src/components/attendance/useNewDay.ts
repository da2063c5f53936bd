import { watch } from 'vue'
import { useToday } from '@/composables/useToday'

/** Whoever left today's roster open overnight records on the new day, unless something was begun on the old one. */
export function useNewDay(roster: { date: string }, isInUse: () => boolean) {
  watch(useToday(isInUse), (now, before) => {
    if (roster.date === before) roster.date = now
  })
}
