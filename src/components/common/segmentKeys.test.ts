import { CalendarDateTime } from '@internationalized/date'
import { expect, it } from 'vitest'
import { nextTick } from 'vue'
import UInputDate from '@nuxt/ui/components/InputDate.vue'
import { mountApp } from '../../../tests/mountApp'

const options = { bubbles: true, cancelable: true }
const key = (name: string, ctrlKey = false) =>
  new KeyboardEvent('keydown', { ...options, key: name, ctrlKey })

// If one fails after an update of Nuxt UI, its correction in segmentKeys.ts is no longer needed.
it.each([
  ['turns 31 April into the 1st', 'day', [key('3'), key('1')], '1'],
  ['turns 24:00 into 23:00', 'hour', [key('2'), key('4')], '23'],
  [
    'ignores digits that come as text',
    'day',
    [new InputEvent('beforeinput', { ...options, data: '7' })],
    '3',
  ],
  ['blocks shortcuts', 'day', [key('v', true)], '3'],
  ['blocks Escape', 'day', [key('Escape')], '3'],
])('is needed because Nuxt UI %s', async (_fault, part, events, shown) => {
  const defaultValue = new CalendarDateTime(2027, 4, 3, 9, 30)
  const { wrapper } = await mountApp(UInputDate, { defaultValue, hourCycle: 24 })
  const segment = wrapper.get(`[data-segment="${part}"]`)
  for (const event of events) {
    segment.element.dispatchEvent(event)
    await nextTick()
  }
  expect([segment.text(), events.at(-1)!.defaultPrevented]).toEqual([shown, true])
})
