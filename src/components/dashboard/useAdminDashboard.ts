import { watch } from 'vue'
import { readDashboardMemberStats } from '@/api/members'
import { readNotificationBalance } from '@/api/messages'
import { listPaymentTargets } from '@/api/payments'
import { listEvents } from '@/api/schedule'
import { eventsOn } from '@/api/schedulePresentation'
import { useToday } from '@/composables/useToday'
import { workAssistantActionCount } from '@/core/overlay/workAssistant'
import { timestampOf, todayInSeoul } from '@/utils/dates'
import { pointFigures } from './pointFigures'
import { useCardLoad } from './useCardLoad'

const DAY = 86_400_000

/** Loads today's events, including those that began on an earlier day. */
async function listTodaysEvents(center: string, signal: AbortSignal) {
  const today = todayInSeoul()
  const midnight = timestampOf(today)
  const [from, to] = [midnight - DAY, midnight + DAY - 1].map((time) => new Date(time).toISOString())
  return eventsOn(today, await listEvents(center, from!, to!, signal))
}

/**
 * Loads the data of the administrator's cards in parallel; each card appears as soon as its own data has
 * loaded.
 */
export function useAdminDashboard(center: string) {
  // All cards depend on the date and load again on the next day.
  const today = useToday()
  const source = <Data>(area: string, read: (center: string, signal: AbortSignal) => Promise<Data>) =>
    useCardLoad({
      key: () => [center, today.value],
      read: ([of], signal) => read(of, signal),
      failure: '불러오지 못했습니다.',
      area,
    })

  const stats = source('회원 통계 불러오기 실패', readDashboardMemberStats)
  const payments = source('납부 대상자 불러오기 실패', listPaymentTargets)
  const schedule = source('오늘 일정 불러오기 실패', listTodaysEvents)
  const balance = source('잔액 조회 실패', async (of, signal) =>
    pointFigures(await readNotificationBalance(of, signal)),
  )
  // The work assistant may have changed the members.
  watch(workAssistantActionCount, () => void stats.reload())
  return { stats, payments, schedule, balance }
}
