import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { defineComponent, ref } from 'vue'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { apiClient } from '../apiClient'
import {
  colorSkinOptions,
  normalizeColorSkin,
  readCenterColorSkin,
  useCenterAppearance,
  useCenterSettingStore,
  type CenterAppearance,
} from './centerAppearance'

/** Requests in the order in which they were sent. Each test decides when they get a response. */
let requests: {
  center: string
  answer: (appearance: CenterAppearance) => void
  fail: (status?: number) => void
}[]
beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  setActivePinia(createPinia())
  requests = []
  vi.spyOn(apiClient, 'get').mockImplementation((_path, options) => {
    return new Promise((resolve, reject) =>
      requests.push({
        center: options!.headers!['X-Center-Code'] as string,
        answer: (data) => resolve({ data }),
        fail: (status) => reject(status ? { response: { status } } : new Error('offline')),
      }),
    )
  })
})

function show(code: string) {
  const center = ref(code)
  const screen = mount(
    defineComponent({
      setup: () => {
        useCenterAppearance(center)
        return () => null
      },
    }),
  )
  onTestFinished(() => screen.unmount())
  return { center, screen }
}
const shownSkin = () => document.documentElement.dataset.colorSkin

it.each([
  ['coral', 'coral', 8],
  ['green', 'green', 7],
  ['#ff0000', 'default', 7],
  [undefined, 'default', 7],
])('takes the skin %s as %s and offers %i', (id, skin, offered) => {
  expect([normalizeColorSkin(id), colorSkinOptions(String(id)).length]).toEqual([skin, offered])
})

it('shows a centre as last seen until the server responds, and never with the look of another centre', async () => {
  localStorage.setItem('orvena-center-color-v1:B2', 'coral')
  const { center, screen } = show('A1')
  center.value = 'B2'
  await flushPromises()
  expect(shownSkin()).toBe('coral')
  requests[1]!.answer({ member_title: '수강생', color_skin: 'green', attendance_card_format: 'qr' })
  requests[0]!.answer({ member_title: '관원', color_skin: 'red', attendance_card_format: 'BARCODE' })
  await flushPromises()
  expect(useCenterSettingStore().$state).toMatchObject({
    centerCode: 'B2',
    memberTitle: '수강생',
    colorSkin: 'green',
    attendanceCardFormat: 'qr',
  })
  expect([shownSkin(), readCenterColorSkin('B2'), readCenterColorSkin('A1')]).toEqual([
    'green',
    'green',
    'default',
  ])
  screen.unmount()
  expect([shownSkin(), useCenterSettingStore().centerCode]).toEqual(['default', ''])
})

it('lets the screen that opened last control the centre', async () => {
  const first = show('A1')
  show('A1')
  requests[0]!.answer({ color_skin: 'red' })
  requests[1]!.answer({ color_skin: 'blue' })
  await flushPromises()
  first.screen.unmount()
  expect([shownSkin(), useCenterSettingStore().centerCode]).toEqual(['blue', 'A1'])
})

it('loads again twice when the server cannot answer, and not when it refuses', async () => {
  show('A1')
  for (const pause of [3_000, 6_000, 60_000]) {
    requests.at(-1)!.fail(503)
    await vi.advanceTimersByTimeAsync(pause - 1)
    const before = requests.length
    await vi.advanceTimersByTimeAsync(1)
    expect(requests.length - before).toBe(pause < 60_000 ? 1 : 0)
  }
  show('B2')
  requests.at(-1)!.fail(403)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(requests.map(({ center }) => center)).toEqual(['A1', 'A1', 'A1', 'B2'])
})

it('sends one request for a burst of events, and another after the user was away', async () => {
  show('A1')
  const tell = (name: string) => window.dispatchEvent(new Event(name))
  tell('online')
  requests[0]!.answer({ color_skin: 'red' })
  await flushPromises()
  tell('focus')
  expect(requests).toHaveLength(1)
  tell('blur')
  tell('focus')
  tell('blur')
  tell('focus')
  expect(requests).toHaveLength(3)
  requests[1]!.answer({ color_skin: 'yellow' })
  await flushPromises()
  expect(shownSkin()).toBe('red')
})
