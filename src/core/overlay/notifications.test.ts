import { DOMWrapper, flushPromises } from '@vue/test-utils'
import { h } from 'vue'
import { expect, it, vi } from 'vitest'
import { mountApp } from '../../../tests/mountApp'
import { keepNoticesFromGuests, useNotifications } from './notifications'

const page = new DOMWrapper(document.body)
const shown = () => page.findAll('[data-slot=description]').map((notice) => notice.text())

it('shows the last three notices, and one without a timeout until it is clicked', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  await mountApp(() => h('main'))
  const notify = useNotifications()
  notify.success('하나', { timeout: 3_000 })
  notify.error('둘', { timeout: false })
  notify.info('셋', { timeout: 3_000 })
  notify.warning('넷', { timeout: 3_000 })
  await vi.dynamicImportSettled()
  await flushPromises()
  expect(shown()).toEqual(['둘', '셋', '넷'])
  await vi.advanceTimersByTimeAsync(3_500)
  expect(shown()).toEqual(['둘'])
  await page.get('[data-slot=description]').trigger('click')
  await vi.advanceTimersByTimeAsync(500)
  expect(shown()).toEqual([])
})

it('hides a notice while guests use the device, and never shows it to the next account', async () => {
  const { router } = await mountApp(() => h('main'), {}, '/center/A1/lesson')
  keepNoticesFromGuests(router)
  const [notify, NAMES] = [useNotifications(), '보호자에게 다시 알려 주세요: 송나윤']
  const after = async (run: () => unknown) => {
    await run()
    await vi.dynamicImportSettled()
    await flushPromises()
    return shown()
  }
  const kiosk = () => router.push('/center/A1/lesson/2/attendance/user')
  expect(await after(() => notify.warning(NAMES))).toEqual([NAMES])
  expect(await after(kiosk)).toEqual([])
  expect(await after(() => notify.info('창을 닫아 주세요.'))).toEqual(['창을 닫아 주세요.'])
  expect(await after(() => router.push('/center/A1/lesson'))).toContain(NAMES)
  await after(kiosk)
  window.dispatchEvent(new Event('orvena:session-ended'))
  expect(await after(() => router.push('/login'))).toEqual([])
})
