import { expect, it, vi } from 'vitest'
import { mountApp } from '../../../tests/mountApp'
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
