import { afterEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import * as download from '@/utils/download'
import { usePdfWindow } from './usePdfWindow'

afterEach(() => vi.useRealTimers())

it('keeps a shown file for the given lifetime, and saves it if no window opens', async () => {
  vi.useFakeTimers()
  URL.createObjectURL = () => 'blob:certificate'
  const revoke = (URL.revokeObjectURL = vi.fn())
  const save = vi.spyOn(download, 'saveFile').mockResolvedValue(undefined)
  const opened = { opener: {}, closed: false, close: vi.fn(), location: { replace: vi.fn() } }
  vi.spyOn(window, 'open')
    .mockReturnValueOnce(opened as never)
    .mockReturnValueOnce(null)
  const scope = effectScope()
  const target = scope.run(() => usePdfWindow({ lifetime: 5000 }))!

  target.open()
  await target.show(new Blob(['%PDF']), '상장.pdf')
  scope.stop()
  vi.advanceTimersByTime(4999)
  expect([opened.location.replace.mock.lastCall, revoke.mock.calls.length]).toEqual([['blob:certificate'], 0])
  vi.advanceTimersByTime(1)
  expect([revoke.mock.calls.length, opened.close.mock.calls.length]).toEqual([1, 0])

  target.open()
  await target.show(new Blob(['%PDF']), '상장.pdf')
  expect(save.mock.calls.map(([, name]) => name)).toEqual(['상장.pdf'])
})
