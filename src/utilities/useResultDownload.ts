import { ref } from 'vue'

/** Downloads of a result that has an object address already, and what the page tells about them. */
export function useResultDownload(failure: string) {
  const isRequested = ref(false)
  const error = ref('')
  return { isRequested, error, download, clear }

  function download({ url, filename }: { url: string; filename: string }) {
    const link = document.createElement('a')
    link.href = url
    link.download = filename
    link.hidden = true
    try {
      document.body.append(link)
      link.click()
      isRequested.value = true
      error.value = ''
    } catch {
      error.value = failure
    } finally {
      link.remove()
    }
  }

  function clear() {
    isRequested.value = false
    error.value = ''
  }
}
