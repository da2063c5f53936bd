import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { mountApp } from '../../../tests/mountApp'
import { buttons, press } from '../../../tests/page'
import { todayInSeoul } from '@/utils/dates'
import DashboardBirthdayWidget from './DashboardBirthdayWidget.vue'
import DashboardTodayScheduleWidget from './DashboardTodayScheduleWidget.vue'

const events = (count: number) =>
  Array.from({ length: count }, (_, i) => ({ id: i + 1, title: `일정 ${i + 1}`, start: '2026-03-04T09:00' }))

it("shows four events per page, and opens a clicked one in the centre's calendar", async () => {
  const items = ref([...events(9), null as never])
  const Card = defineComponent({
    render: () => h(DashboardTodayScheduleWidget, { items: items.value }),
  })
  const { wrapper, router } = await mountApp(Card, {}, '/center/A1/dashboard')
  expect(wrapper.text()).toContain('9건')
  await press('다음')
  await press('다음')
  expect(wrapper.findAll('li')).toHaveLength(1)
  await press(/일정 9/)
  expect(router.currentRoute.value).toMatchObject({ path: '/center/A1/schedule', query: { event: '9' } })

  items.value = events(4)
  await flushPromises()
  expect([wrapper.findAll('li').length, buttons('다음')]).toEqual([4, []])
  items.value = []
  await flushPromises()
  await press(/^오늘 일정 없음/)
  expect(router.currentRoute.value.query).toEqual({})
})

it.each([
  [5, '2 / 3'],
  [undefined, '1 / 3'],
])("opens the page with today's birthdays if person %s has one", async (today, page) => {
  const items = Array.from({ length: 7 }, (_, i) => ({
    id: i + 1,
    name: `사람 ${i + 1}`,
    birth: i + 1 === today ? `2000${todayInSeoul().slice(4)}` : null,
  }))
  const { wrapper } = await mountApp(DashboardBirthdayWidget, { items })
  expect(wrapper.text()).toContain(page)
})
