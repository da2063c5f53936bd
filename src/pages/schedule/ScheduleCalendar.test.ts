import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { defineComponent, h, nextTick, ref, type Component } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { lessonReservationsApi } from '@/api/lessonReservations'
import type { ScheduleEvent } from '@/api/schedule'
import { useListScrollRestoration } from '@/composables/useListViewState'
import { bookings } from '../../../local-server/tables/reservations'
import { events } from '../../../local-server/tables/schedule'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, press, says } from '../../../tests/page'
import ScheduleCalendar from './ScheduleCalendar.vue'

const server = useLocalServer()
const kept = () => server.world.rows(events, 'A1').rows
const event = (id: number, start: string, more: Partial<ScheduleEvent> = {}): ScheduleEvent => ({
  id,
  created_by: 1,
  title: `행사 ${id}`,
  start,
  end: null,
  visibility: 'internal',
  ...more,
})
const SAMPLE = [
  event(1, '2026-03-04T10:00', { group: 'training' }),
  event(2, '2026-03-11T10:00', { group: 'training', visibility: 'public' }),
  event(3, '2026-04-08T10:00', { group: 'training' }),
  event(4, '2026-03-04T09:00', { visibility: 'private' }),
]
async function open(address: string, account = 'owner', screen: Component = ScheduleCalendar) {
  await server.signIn(account)
  kept().splice(0, Infinity, ...structuredClone(SAMPLE))
  const { router } = await mountApp(screen, {}, `/center/A1/schedule${address}`)
  await settled()
  return router
}

it('opens the event that the address names, and then removes it from the address', async () => {
  const router = await open('?date=2026-03-01&event=2')
  await says('2026-03-11 10:00')
  expect(router.currentRoute.value.query).toEqual({ date: '2026-03-01' })
  await press('닫기')
  await router.push({ query: { date: '2026-03-01', event: '3' } })
  await settled()
  expect(document.querySelector('[role=dialog]')).toBeNull()
})

it('stays on today overnight, open or left, so that nothing new is registered for yesterday', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-03T22:00+09:00') })
  const isOpen = ref(true)
  const Layout = defineComponent(() => {
    useListScrollRestoration(useRouter(), useRoute(), null, () => 'A1')
    return () => isOpen.value && h(ScheduleCalendar)
  })
  const router = await open('', 'owner', Layout)
  vi.setSystemTime('2026-03-04T09:00+09:00')
  window.dispatchEvent(new Event('focus'))
  await says('행사 4')
  isOpen.value = false
  await nextTick()
  vi.setSystemTime('2026-03-11T09:00+09:00')
  isOpen.value = true
  await says('행사 2')
  await press('일정 등록')
  expect(router.currentRoute.value.query.date).toBe('2026-03-11')
})

it('shows another month, and ignores a late response for the previous one', async () => {
  await open('?date=2026-03-04')
  expect(buttons(/행사 [14]/)).toHaveLength(2)
  const april = server.hold('GET /schedule/')
  await press('다음 달')
  await press('이전 달')
  await press(/2026년 3월 11일/)
  await settled()
  april.release()
  await settled()
  expect(button(/행사 2/).textContent).toContain('반복')
  expect(buttons(/행사 3/)).toEqual([])
})

it('marks events also on the days shown of the next month, but lists only the month, without loading again', async () => {
  await open('?date=2026-02-27')
  await says('2026년 3월 4일 수요일, 일정 2개')
  const reading = server.hold('GET /schedule/')
  await press('목록')
  await says('일정 없음')
  reading.release()
})

it.each([
  ['이 일정만', 'deletes one day of a repetition', [2, 3, 4]],
  ['반복 전체', 'deletes the whole repetition', [4]],
])('%s %s', async (scope, _what, left) => {
  await open('?date=2026-03-04')
  await press(/행사 1/)
  await press('삭제')
  await says('1개의 일정을 삭제합니다.')
  await press(scope, document.querySelector('[role=radiogroup]')!)
  button('삭제').click()
  button('삭제').click()
  await says('삭제 완료')
  await settled()
  expect(kept().map(({ id }) => id)).toEqual(left)
})

it('reports an unknown result of a deletion, and loads the calendar again', async () => {
  await open('?date=2026-03-04')
  await press(/행사 4/)
  await press('삭제')
  server.world.faults.push({ route: 'POST /schedule/bulk-delete/', lost: true })
  await press('삭제')
  await says('삭제 결과를 확인하지 못했습니다.')
  await settled()
  expect(buttons(/행사 4/)).toEqual([])
})

it('lists a period, and deletes what was selected in it', async () => {
  const router = await open('?date=2026-03-04&view=list')
  await says('총 3개')
  for (const box of document.querySelectorAll<HTMLInputElement>('tbody input')) {
    box.click()
    await flushPromises()
  }
  await says('3개 선택')
  await press('일괄 처리')
  await press('삭제')
  await says('3개의 일정을 삭제합니다.')
  expect(document.querySelector('[role=radiogroup]')).toBeNull()
  await press('삭제')
  await vi.waitFor(() => expect(kept().map(({ id }) => id)).toEqual([3]))
  await press('일정 등록')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('ScheduleCreate'))
  expect(router.currentRoute.value.query).toEqual({ date: '2026-03-04', view: 'list' })
  expect(router.options.history.state.scheduleReturn).toEqual({
    code: 'A1',
    query: { date: '2026-03-04', view: 'list' },
  })
})

it('shows members the events for them, and allows no changes', async () => {
  await open('?date=2026-03-11', 'member')
  expect(buttons(/행사 [14]/)).toEqual([])
  await press(/행사 2/)
  await says('기관 전체')
  expect([buttons('수정'), buttons('삭제'), buttons('일정 등록')]).toEqual([[], [], []])
})

it('shows families their bookings, with links for changing them', async () => {
  const router = await open(`?date=${server.world.today}`, 'member')
  await press(/개인 레슨 예약/)
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('LessonReservations'))
  expect(router.currentRoute.value.query).toEqual({ date: server.world.today })
})

it('loads two weeks of bookings again for families who come back after some minutes, not at every return', async () => {
  await open(`?date=${server.world.today}`, 'member')
  await says('개인 레슨 예약')
  const booked = server.world.rows(bookings, 'A1')
  for (const { id } of booked.rows) booked.change(id, { status: 'cancelled' })
  const load = vi.spyOn(lessonReservationsApi, 'booked')
  const comeBack = async () => {
    window.dispatchEvent(new Event('focus'))
    await settled()
  }
  await comeBack()
  expect(load).not.toHaveBeenCalled()
  const now = Date.now()
  vi.spyOn(Date, 'now').mockImplementation(() => now + 5 * 60_000)
  await comeBack()
  expect(load).toHaveBeenCalled()
  expect(buttons(/개인 레슨 예약/)).toEqual([])
})
