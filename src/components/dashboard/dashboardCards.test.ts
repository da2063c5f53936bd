import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { mountApp } from '../../../tests/mountApp'
import DashboardTodayScheduleWidget from './DashboardTodayScheduleWidget.vue'

const events = (count: number) =>
  Array.from({ length: count }, (_, i) => ({ id: i + 1, title: `일정 ${i + 1}`, start: '2026-03-04T09:00' }))

it('leafs through the events by four, and opens the pressed one in the calendar of its centre', async () => {
  const items = ref([...events(9), null as never])
  const Card = defineComponent({
    render: () => h(DashboardTodayScheduleWidget, { items: items.value, centerCode: 'A1' }),
  })
  const { wrapper, router } = await mountApp(Card)
  const button = (text: string) => wrapper.findAll('button').find((one) => one.text().includes(text))
  expect(wrapper.text()).toContain('9건')
  await button('다음')!.trigger('click')
  await button('다음')!.trigger('click')
  expect(wrapper.findAll('li')).toHaveLength(1)
  await button('일정 9')!.trigger('click')
  await flushPromises()
  expect(router.currentRoute.value).toMatchObject({ path: '/center/A1/schedule', query: { event: '9' } })

  items.value = events(4)
  await flushPromises()
  expect([wrapper.findAll('li').length, button('다음')]).toEqual([4, undefined])
  items.value = []
  await flushPromises()
  await wrapper.get('[aria-label="일정 보기"]').trigger('click')
  await flushPromises()
  expect(router.currentRoute.value.query).toEqual({})
})
