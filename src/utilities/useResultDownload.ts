import { ref } from 'vue'
import { saveFile } from '@/utils/download'

/** Downloads of a result, and what the page tells about them. */
export function useResultDownload(failure: string) {
  const isRequested = ref(false)
  /** In the phone app: what the file is called in its documents. */
  const savedName = ref<string>()
  const error = ref('')
  /** Being saved; a phone takes its time for it. */
  let current: Blob | undefined
  return { isRequested, savedName, error, download, clear }

  async function download(file: Blob, filename: string) {
    if (current === file) return
    current = file
    try {
      const name = await saveFile(file, filename)
      if (current !== file) return
      savedName.value = name
      isRequested.value = true
      error.value = ''
    } catch {
      if (current === file) error.value = failure
    } finally {
      if (current === file) current = undefined
    }
  }

  function clear() {
    current = undefined
    isRequested.value = false
    error.value = ''
  }
}
