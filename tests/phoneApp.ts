import { onTestFinished, vi } from 'vitest'

/** Replaces happy-dom's FileReader, which can't read Node's files. */
class Reader {
  result = ''
  onload = () => {}
  async readAsDataURL(file: Blob) {
    this.result = `data:;base64,${Buffer.from(await file.arrayBuffer()).toString('base64')}`
    this.onload()
  }
}

/** Runs the rest of the test in the phone app. Returns the names of the files in its documents folder. */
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
