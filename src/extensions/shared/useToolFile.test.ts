import { expect, it, vi } from 'vitest'
import { mountApp } from '../../../tests/mountApp'
import * as download from '@/utils/download'
import { useToolFile } from './useToolFile'

it("shows an error if the device can't save the file", async () => {
  let file!: ReturnType<typeof useToolFile>
  await mountApp({ setup: () => ((file = useToolFile()), () => null) })
  vi.spyOn(URL, 'createObjectURL').mockImplementationOnce(() => {
    throw new Error('No space left')
  })
  await file.save(async () => new Blob(['%PDF']), '평가표.pdf')
  expect(file.error.value).toBe('파일을 만들지 못했습니다. 다시 시도해 주세요.')
})

it.each([
  ['평가표.pdf', 'text/html', 0, '파일을 만들지 못했습니다. 다시 시도해 주세요.'],
  ['과제.html', 'text/html', 1, ''],
  ['명단.xls', 'application/vnd.ms-excel', 1, ''],
])('saves no maintenance page: "%s" of type %s', async (name, type, times, error) => {
  const saved = vi.spyOn(download, 'saveFile').mockResolvedValue(undefined)
  let file!: ReturnType<typeof useToolFile>
  await mountApp({ setup: () => ((file = useToolFile()), () => null) })
  await file.save(async () => new Blob(['<!DOCTYPE html>\n<title>점검 중</title>'], { type }), name)
  expect([saved.mock.calls.length, file.error.value]).toEqual([times, error])
})
