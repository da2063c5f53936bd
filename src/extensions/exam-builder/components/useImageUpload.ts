import { computed, onScopeDispose, ref, shallowRef, watch, type Ref } from 'vue'
import { useNotifications } from '@/core/overlay/notifications'
import { extensionErrorText } from '../../shared/extensionClient'
import { validateExtensionImageFile } from '../../shared/extensionImage'
import { examBuilderApi as api } from '../api'
import type { ExamImage } from '../records'

const MOST_IMAGES = 3
const STOPPED = '이미지 업로드를 중지했습니다. 다시 시도할 수 있습니다.'

const MISSING = '이미지를 올리지 못했습니다. 추가하던 곳에서 다시 시도해 주세요.'

/**
 * Brings one picture at a time into a list. A file that did not arrive stays at hand for another try. `isSeen`: the list is on
 * screen; whoever works elsewhere by then would never learn that a picture is missing.
 */
export function useImageUpload(code: string, images: Ref<ExamImage[]>, isSeen: () => boolean) {
  const notify = useNotifications()
  const file = shallowRef<File>()
  const phase = ref<'preparing' | 'uploading'>()
  const error = ref('')
  const isFull = computed(() => images.value.length >= MOST_IMAGES)
  let running: AbortController | undefined
  // Another list has come from outside: what was on its way belonged to the one before.
  watch([images, () => images.value.map(({ id }) => id).join()], forget, { flush: 'sync' })
  onScopeDispose(forget)

  return { file, phase, error, isFull, choose, upload, stop: () => running?.abort() }

  function choose(chosen: File) {
    if (running || isFull.value) return
    error.value = ''
    file.value = undefined
    try {
      validateExtensionImageFile(chosen)
    } catch (cause) {
      error.value = (cause as Error).message
      return
    }
    file.value = chosen
    void upload()
  }

  async function upload() {
    if (running || !file.value || isFull.value) return
    const mine = (running = new AbortController())
    const isCurrent = () => running === mine
    error.value = ''
    phase.value = 'preparing'
    try {
      const onPhase = (now: 'preparing' | 'uploading') => isCurrent() && (phase.value = now)
      const { id } = await api.upload(code, file.value, { signal: mine.signal, onPhase })
      if (!isCurrent()) return
      forget()
      if (!images.value.some((image) => image.id === id)) images.value = [...images.value, { id, alt: '' }]
    } catch (cause) {
      const text = mine.signal.aborted ? STOPPED : await extensionErrorText(cause)
      if (!isCurrent()) return
      running = phase.value = undefined
      error.value = text
      if (!isSeen()) notify.error(`${file.value?.name}: ${MISSING}`, { timeout: false })
    }
  }

  function forget() {
    const upload = running
    running = phase.value = file.value = undefined
    error.value = ''
    upload?.abort()
  }
}
