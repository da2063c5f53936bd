/*
 * Holds the state of the photo editor: the loaded photo, a picture of it at the current rotation,
 * the crop, the output settings and the last result. `choose`, `rotate`, `reset` and `preview`
 * don't start while another operation runs or a question is open. Each new picture blocks
 * `preview` until `cropReady` is called. Object URLs and decoded photos belong to this code, which
 * frees them when they are replaced and on unmount.
 */
import { computed, nextTick, onBeforeUnmount, reactive, ref, shallowRef, watch } from 'vue'
import { useFormLeaveGuard } from '@/composables/useFormLeaveGuard'
import { isAsking } from '@/core/overlay/ask'
import { ClientError } from '@/utils/clientError'
import { useAskWithFocusReturn } from '../useAskWithFocusReturn'
import { useResultDownload } from '../useResultDownload'
import {
  centredCropRect,
  editedPhotoFileName,
  editorPreviewUrl,
  fullCropRect,
  loadEditablePhoto,
  planPhotoOutput,
  renderEditedPhoto,
  rotateCropRect,
  rotatedPhotoSize,
  validateEditablePhoto,
  type CropRect,
  type EditablePhoto,
  type PhotoType,
} from './image'

interface PhotoEditResult {
  blob: Blob
  width: number
  height: number
  url: string
  /** Settings that the result was made with. */
  settings: string
  name: string
}

const QUESTIONS = {
  replace: {
    title: '다른 사진으로 바꿀까요?',
    message: '현재 편집 내용과 미리보기가 사라집니다. 필요한 결과는 먼저 다운로드해 주세요.',
    confirmText: '사진 바꾸기',
  },
  reset: {
    title: '원본 상태로 돌아갈까요?',
    message: '사진은 유지하고 자르기·회전·저장 설정을 처음으로 되돌립니다.',
    confirmText: '되돌리기',
  },
}

export function usePhotoEditor(screen: { focusCrop: () => unknown; showResult: () => unknown }) {
  // Shallow, so the decoded image is stored as it is and not wrapped in a deep proxy.
  const photo = shallowRef<EditablePhoto>()
  const workingUrl = ref('')
  const isCropReady = ref(false)
  const crop = ref<CropRect>(fullCropRect())
  const turns = ref(0)
  const output = reactive({
    ratio: 'free',
    size: '1920',
    customSide: '1280',
    type: 'image/jpeg' as PhotoType,
    quality: '0.82',
  })
  const working = ref('')
  const error = ref('')
  const result = shallowRef<PhotoEditResult>()
  const download = useResultDownload('다운로드를 시작하지 못했습니다. 사진을 직접 열어 저장해 주세요.')
  const question = useAskWithFocusReturn()
  // Operations check this after awaiting, so that they free what they made instead of storing it
  // in a screen that has closed.
  let isGone = false
  /** `to` moves the focus when the new image is shown, unless the user has moved it away from `from` meanwhile. */
  let handOver: { from: Element | null; to: () => unknown } | undefined

  const ratioNumber = computed(() => ratioOf(output.ratio))
  const longSide = computed(() => (output.size === 'custom' ? output.customSide : output.size))
  // An unfinished custom length makes the plan throw. The preview size then simply disappears,
  // without an error while the user types.
  const sizePreview = computed(() => {
    try {
      return photo.value && planPhotoOutput(photo.value, turns.value, crop.value, longSide.value)
    } catch {
      return undefined
    }
  })
  // A snapshot of everything that affects the saved image. Quality is null for PNG, so changing it
  // doesn't make a PNG result stale.
  const settings = computed(() =>
    JSON.stringify([
      turns.value,
      crop.value,
      longSide.value,
      output.type,
      output.type === 'image/png' ? null : output.quality,
    ]),
  )
  const isStale = computed(() => !!result.value && result.value.settings !== settings.value)
  // Percentage saved against the source file: 1,000,000 bytes down to 250,000 gives 75. A larger
  // result gives a negative number, such as -50 for 1,500,000.
  const saving = computed(() =>
    result.value && photo.value ? Math.floor((1 - result.value.blob.size / photo.value.bytes) * 100) : 0,
  )

  useFormLeaveGuard({
    // A loaded photo counts as unsaved until a download was requested for a result that still
    // matches the settings.
    dirty: () => !!working.value || (!!photo.value && !(download.isRequested.value && !isStale.value)),
    busy: () => !!working.value,
    asksWhileBusy: true,
  })
  const isBusy = computed(() => !!working.value || isAsking())

  // An earlier download request says nothing about the new settings, so it is forgotten along with
  // the error.
  watch(settings, () => {
    error.value = ''
    download.clear()
  })
  onBeforeUnmount(() => {
    isGone = true
    photo.value?.release()
    for (const url of [workingUrl.value, result.value?.url]) if (url) URL.revokeObjectURL(url)
  })

  return {
    photo,
    workingUrl,
    isCropReady,
    crop,
    output,
    working,
    error,
    result,
    download,
    ratioNumber,
    sizePreview,
    isStale,
    saving,
    isBusy,
    choose,
    changeRatio,
    rotate,
    reset,
    preview,
    cropReady,
  }

  // Returns width divided by height, or 0 for a free crop. 'original' follows the rotation, and
  // '4:3' gives 1.333.
  function ratioOf(choice: string) {
    if (choice === 'free' || !photo.value) return 0
    if (choice === 'original') {
      const { width, height } = rotatedPhotoSize(photo.value, turns.value)
      return width / height
    }
    const [width, height] = choice.split(':').map(Number) as [number, number]
    return width / height
  }

  /** Runs one operation at a time and shows `text` meanwhile. */
  async function work(text: string, failure: string, run: () => Promise<void>) {
    // Nothing here refuses a second call; callers must check `isBusy` first, or the operation that
    // ends first would clear the other's text.
    working.value = text
    error.value = ''
    try {
      await run()
    } catch (cause) {
      if (!isGone) error.value = cause instanceof ClientError ? cause.message : failure
    } finally {
      working.value = ''
    }
  }

  async function choose(file: File | null | undefined) {
    if (isBusy.value || !file) return
    error.value = ''
    try {
      validateEditablePhoto(file)
    } catch (cause) {
      // Lets the cleared error reach the page first, so the same message for a second bad file
      // appears as a new one.
      await nextTick()
      error.value = cause instanceof ClientError ? cause.message : ''
      return
    }
    // Asked only after the file has passed the first checks, so nobody agrees to give up their
    // edits for a file that is refused at once.
    if (photo.value && !(await question.ask(QUESTIONS.replace))) return returnFocus()
    await load(file)
  }

  async function load(file: File) {
    const failure = '사진을 불러오지 못했습니다. 다시 선택해 주세요.'
    await work('사진을 불러오고 있습니다.', failure, async () => {
      handOver = { from: document.activeElement, to: screen.focusCrop }
      const loaded = await loadEditablePhoto(file)
      let url = ''
      try {
        url = await editorPreviewUrl(loaded)
        if (isGone) return
        const previous = photo.value
        showPicture(url)
        // Must come before `resetSettings`, which takes the output type from the current photo.
        photo.value = loaded
        resetSettings()
        replaceResult(undefined)
        // The old photo is released after the page has switched to the new one.
        void nextTick(() => previous?.release())
      } finally {
        // Runs on success, failure and unmount alike. Whatever did not become the current photo or
        // picture is freed here.
        if (photo.value !== loaded) loaded.release()
        if (url && workingUrl.value !== url) URL.revokeObjectURL(url)
      }
    })
  }

  /** Shows a new image. Its crop area must load before the photo can be saved. */
  function showPicture(url: string) {
    const previous = workingUrl.value
    isCropReady.value = false
    workingUrl.value = url
    if (previous) void nextTick(() => URL.revokeObjectURL(previous))
  }

  function resetSettings() {
    turns.value = 0
    crop.value = fullCropRect()
    Object.assign(output, {
      ratio: 'free',
      size: '1920',
      customSide: '1280',
      type: photo.value!.type,
      quality: '0.82',
    })
  }

  function cropReady() {
    isCropReady.value = true
    void nextTick(handOverFocus)
  }

  function handOverFocus() {
    // The request is kept while an operation still runs, and cleared before use so that it moves
    // the focus at most once.
    if (!handOver || working.value) return
    const { from, to } = handOver
    handOver = undefined
    // Focus falls back to the body when the focused element is removed, so the body counts as not
    // moved by the user.
    const isFree = [document.body, from].includes(document.activeElement)
    if (!isGone && isFree && !isBusy.value && !document.querySelector('[data-app-overlay]')) to()
  }

  function changeRatio(choice: string) {
    // Set first because `ratioNumber` is computed from it in the next line.
    output.ratio = choice
    crop.value = centredCropRect(rotatedPhotoSize(photo.value!, turns.value), ratioNumber.value)
  }

  async function rotate() {
    if (isBusy.value) return
    const failure = '사진을 회전하지 못했습니다. 다시 시도해 주세요.'
    await work('사진을 회전하고 있습니다.', failure, async () => {
      const button = document.activeElement as HTMLElement | null
      handOver = { from: button, to: () => button?.focus() }
      const next = (turns.value + 1) % 4
      // Draws from the source photo with the total number of turns, so repeated rotation loses no
      // quality. State changes only after this succeeds, which keeps picture, crop and turns in
      // step on failure.
      const url = await editorPreviewUrl(photo.value!, next)
      if (isGone) return URL.revokeObjectURL(url)
      turns.value = next
      crop.value = rotateCropRect(crop.value)
      // '4:3' becomes '3:4'; 'free' and 'original' have no colon and stay as they are.
      output.ratio = output.ratio.split(':').reverse().join(':')
      showPicture(url)
    })
  }

  async function reset() {
    if (isBusy.value) return
    if (!(await question.ask(QUESTIONS.reset))) return returnFocus()
    const failure = '원본 상태로 돌아가지 못했습니다. 다시 시도해 주세요.'
    await work('원본 상태로 되돌리고 있습니다.', failure, async () => {
      handOver = { from: document.activeElement, to: screen.focusCrop }
      // The photo stays loaded and only its unrotated picture is made again. If that fails, the
      // current edits remain.
      const url = await editorPreviewUrl(photo.value!)
      if (isGone) return URL.revokeObjectURL(url)
      showPicture(url)
      resetSettings()
      replaceResult(undefined)
    })
  }

  async function returnFocus() {
    if (!(await question.returnFocus())) screen.focusCrop()
  }

  async function preview() {
    if (isBusy.value || !photo.value || !isCropReady.value) return
    const failure = '미리보기를 만들지 못했습니다. 다시 시도해 주세요.'
    await work('미리보기를 만들고 있습니다.', failure, async () => {
      const source = photo.value!
      // Taken before the wait, so a setting changed during rendering marks the result as stale.
      const madeWith = settings.value
      const { type, quality } = output
      const made = await renderEditedPhoto(source, turns.value, crop.value, longSide.value, type, quality)
      if (isGone) return
      replaceResult({
        ...made,
        url: URL.createObjectURL(made.blob),
        settings: madeWith,
        name: editedPhotoFileName(source.name, type),
      })
      // The result has to be in the page before the screen can show it.
      await nextTick()
      screen.showResult()
    })
  }

  function replaceResult(next: PhotoEditResult | undefined) {
    const previous = result.value
    result.value = next
    download.clear()
    // The page may still display the old URL until the next update, so it is revoked after that.
    if (previous) void nextTick(() => URL.revokeObjectURL(previous.url))
  }
}
