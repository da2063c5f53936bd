import { ref } from 'vue'
import { saveFile } from '@/utils/download'

/** Downloads a result and provides its status for the page. */
export function useResultDownload(failure: string) {
  const isRequested = ref(false)
  /** Name of the saved file in the phone's documents. Set in the phone app only. */
  const savedName = ref<string>()
  const error = ref('')
  /** The file that is being saved, which can take a while on phones. */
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
