import { onTestFinished, vi } from 'vitest'

/** In place of happy-dom's own, which can't read the platform's files. */
class Reader {
  result = ''
  onload = () => {}
  async readAsDataURL(file: Blob) {
    this.result = `data:;base64,${Buffer.from(await file.arrayBuffer()).toString('base64')}`
    this.onload()
  }
}

/** From here on the test runs in the phone app. Answers the names of the files in its documents. */
export function enterPhoneApp(...documents: string[]) {
  vi.stubGlobal('Capacitor', { isNativePlatform: () => true, getPlatform: () => 'android' })
  vi.stubGlobal('FileReader', Reader)
  const Filesystem = {
    async stat({ path }: { path: string }) {
      if (!documents.includes(path)) throw new Error('Entry does not exist.')
    },
    async writeFile({ path }: { path: string }) {
      documents.push(path)
    },
  }
  vi.doMock('@capacitor/filesystem', () => ({ Directory: { Documents: 'DOCUMENTS' }, Filesystem }))
  onTestFinished(() => void vi.doUnmock('@capacitor/filesystem'))
  return documents
}
