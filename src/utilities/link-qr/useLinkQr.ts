/*
 * Manages the form, result, download and printing of one QR code. `makeQr` validates the input,
 * renders a PNG and publishes it once the browser has decoded it. Editing the input afterwards can
 * make the result stale, which blocks download and printing until the input matches again or a new
 * code is made. The result owns its object URL, and `replace` frees the old one. Rendering and
 * open questions lock the actions.
 */
import { computed, nextTick, onBeforeUnmount, ref, shallowRef, watch } from 'vue'
import { useFormLeaveGuard } from '@/composables/useFormLeaveGuard'
import { isAsking } from '@/core/overlay/ask'
import { ClientError } from '@/utils/clientError'
import { useAskWithFocusReturn } from '../useAskWithFocusReturn'
import { usePrintSheet } from '../usePrintSheet'
import { useResultDownload } from '../useResultDownload'
import { qrFileName, validateQrInput } from './link'
import { renderQrPng } from './qr'

interface LinkQrResult {
  href: string
  title: string
  blob: Blob
  width: number
  modules: number
  scale: number
  imageUrl: string
  filename: string
}

export function useLinkQr(screen: { focusResult: () => unknown; focusAddress: () => unknown }) {
  const address = ref('')
  const title = ref('')
  const making = ref(false)
  const inputError = ref('')
  const printError = ref('')
  const result = shallowRef<LinkQrResult>()
  const download = useResultDownload(
    'PNG 다운로드를 시작하지 못했습니다. QR 이미지를 직접 열어 저장해 주세요.',
  )
  const question = useAskWithFocusReturn()
  const sheet = usePrintSheet('data-link-qr-print')
  let isGone = false

  const currentInput = computed(() => {
    try {
      return validateQrInput(address.value, title.value)
    } catch {
      return undefined
    }
  })
  const isStale = computed(
    () =>
      !!result.value &&
      (currentInput.value?.href !== result.value.href || currentInput.value.title !== result.value.title),
  )
  const hasInput = computed(() => !!(address.value.trim() || title.value.trim() || result.value))
  // A finished result counts as unsaved until its download is requested, and again after the input
  // changes.
  const isSaved = () => !!result.value && !isStale.value && download.isRequested.value

  useFormLeaveGuard({
    dirty: () => making.value || (hasInput.value && !isSaved()),
    busy: making,
    asksWhileBusy: true,
  })
  const isLocked = computed(() => making.value || isAsking())

  // Synchronous, so messages set later in the same tick aren't cleared by an earlier edit.
  watch([address, title], clearMessages, { flush: 'sync' })
  onBeforeUnmount(() => {
    isGone = true
    replace(undefined)
  })

  return {
    address,
    title,
    making,
    inputError,
    printError,
    result,
    download,
    isStale,
    isLocked,
    makeQr,
    downloadQrPng,
    printQrSheet,
    reset,
  }

  function clearMessages() {
    inputError.value = ''
    printError.value = ''
    download.clear()
  }

  async function makeQr() {
    if (isLocked.value) return
    clearMessages()
    let imageUrl = ''
    try {
      const input = validateQrInput(address.value, title.value)
      // Must follow validation: the catch block takes a false `making` to mean that the input was
      // refused.
      making.value = true
      const png = await renderQrPng(input.href)
      imageUrl = URL.createObjectURL(png.blob)
      await decode(imageUrl)
      // The component may have been unmounted during the awaits; the URL is then revoked below.
      if (isGone) return
      replace({ ...png, title: input.title, imageUrl, filename: qrFileName(input) })
      await nextTick()
      screen.focusResult()
    } catch (cause) {
      const isInputError = !making.value && cause instanceof ClientError
      // Let the old alert disappear first, so that screen readers announce the same message again.
      await nextTick()
      inputError.value = isInputError ? cause.message : 'QR을 만들지 못했습니다. 다시 시도해 주세요.'
    } finally {
      // Frees the URL if it never became part of the result, as after a failed decode.
      if (imageUrl && result.value?.imageUrl !== imageUrl) URL.revokeObjectURL(imageUrl)
      making.value = false
    }
  }

  function replace(next: LinkQrResult | undefined) {
    const old = result.value
    result.value = next
    // Waits for the DOM update, so an image still on the page doesn't lose its source.
    if (old) void nextTick(() => URL.revokeObjectURL(old.imageUrl))
  }

  function downloadQrPng() {
    const png = currentResult()
    if (png) void download.download(png.blob, png.filename)
  }

  function printQrSheet() {
    if (!currentResult()) return
    printError.value = sheet.print()
      ? ''
      : '인쇄 창을 열지 못했습니다. PNG를 저장하거나 다른 브라우저에서 인쇄해 주세요.'
  }

  function currentResult() {
    return isLocked.value || isStale.value ? undefined : result.value
  }

  async function reset() {
    if (isLocked.value) return
    const isWanted = await question.ask({
      title: '새 QR을 만들까요?',
      message: '입력한 주소와 QR 결과가 사라집니다. 필요한 QR은 먼저 PNG로 다운로드해 주세요.',
      confirmText: '새로 만들기',
    })
    if (!isWanted) return void question.returnFocus()
    replace(undefined)
    address.value = ''
    title.value = ''
    // Needed even after the assignments: the watcher doesn't fire for fields that were already
    // empty.
    clearMessages()
    await nextTick()
    screen.focusAddress()
  }
}

/** Rejects if the browser can't show the image. */
function decode(url: string) {
  const image = new Image()
  image.src = url
  return image.decode()
}
