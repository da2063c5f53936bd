/*
 * Runs downloads in a simulated phone app and checks the notice, repeated requests and clearing.
 */
import { expect, it } from 'vitest'
import { mountApp } from '../../tests/mountApp'
import { says } from '../../tests/page'
import { enterPhoneApp } from '../../tests/phoneApp'
import DownloadNotice from './DownloadNotice.vue'
import { useResultDownload } from './useResultDownload'

it("shows the saved file's name on phones, unless the result has changed meanwhile", async () => {
  const documents = enterPhoneApp('QR.png')
  const download = useResultDownload('실패')
  const file = { url: 'blob:qr', filename: 'QR.png' }
  await mountApp(DownloadNotice, { download, file, openLabel: '직접 열기' }, '/')
  const png = new Blob(['x'])
  const saving = download.download(png, 'QR.png')
  // The second call passes the same blob while the first is still being saved, so it returns
  // without saving again.
  await Promise.all([saving, download.download(png, 'QR.png')])
  await says('파일이 Documents 폴더에 저장되었습니다: QR (1).png')
  expect(documents).toHaveLength(2)

  const late = download.download(png, 'QR.png')
  // Forgets the current blob before the save ends, so the late result is dropped and `isRequested`
  // stays false.
  download.clear()
  await late
  expect(download.isRequested.value).toBe(false)
})
