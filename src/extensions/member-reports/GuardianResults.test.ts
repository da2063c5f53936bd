/*
 * Checks which report a signed-in member sees at a given address, and what becomes of a PDF
 * request when that address changes. Each test mounts the page on the local server, then moves on
 * by a click or through the router, so the address carries the chosen child and report.
 */
import { expect, it, vi } from 'vitest'
import { uuidOf } from '../../../local-server/core/uuid'
import * as download from '@/utils/download'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { press, says } from '../../../tests/page'
import GuardianResults from './GuardianResults.vue'

const server = useLocalServer()
const page = async (address: string) => {
  await server.signIn('member')
  return mountApp(GuardianResults, {}, `/center/A1/member-reports${address}`)
}

it('opens a report from one child’s list, and keeps the child in the address', async () => {
  const { router } = await page('?member=12')
  await says('정하린')
  expect(document.querySelector('tbody')!.textContent).not.toContain('정도윤')
  document.querySelector<HTMLElement>('tbody .record-link')!.click()
  await vi.waitFor(() =>
    expect(router.currentRoute.value.fullPath).toMatch(/member-reports\/.{36}\?member=12/),
  )
  await says('선생님 총평')
})

it('closes the waiting window and saves no file after another child is chosen', async () => {
  const opened = { opener: {}, closed: false, close: vi.fn(), location: { replace: vi.fn() } }
  vi.spyOn(window, 'open').mockReturnValue(opened as never)
  const save = vi.spyOn(download, 'saveFile').mockResolvedValue(undefined)
  const { router } = await page(`/${uuidOf(2012)}`)
  await says('선생님 총평')
  // Keeps the answer back, so that the child changes while the PDF is still on its way.
  const answer = server.hold('GET /member-reports/results/{id}/')
  await press('PDF 열기·인쇄')
  await router.push('/center/A1/member-reports?member=15')
  expect(opened.close).toHaveBeenCalledOnce()
  answer.release()
  await says('정도윤')
  // Gives the late answer time to take effect. Without this wait, the two checks below could pass
  // before it had arrived.
  await settled()
  expect(opened.location.replace).not.toHaveBeenCalled()
  expect(save).not.toHaveBeenCalled()
})
