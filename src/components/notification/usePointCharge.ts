import { onScopeDispose, ref, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { readChargeAddress, type PointProvider } from '@/api/points'
import { desktopBridge, isAndroidNativeApp } from '@/core/device/platform'
import { isCancelled, logFailure } from '@/core/errors'
import { openOutsideWindow, type OutsideWindow } from '@/core/outsideWindow'
import { onPageReturn } from '@/core/pageReturn'
import { readRefusal } from '@/core/refusal'
import { createLatestReads } from '@/utils/latestReads'
import { secureAddress } from '@/utils/links'

export { default as PointChargeButton } from './PointChargeButton.vue'
export type { PointProvider }

const NOT_IN_APP = '이 앱에서는 포인트 충전을 제공하지 않습니다. 기존 잔액으로 발송할 수 있습니다.'
const BLOCKED = '팝업이 차단되었습니다. 팝업을 허용한 후 다시 눌러 주세요.'
const NOT_OPENED = '충전 창을 열지 못했습니다. 팝업 설정을 확인해 주세요.'
const SERVICES: Record<PointProvider, string> = { popbill: '팝빌', payssam: '결제선생' }
const ROOMY = 768

/** Opens the page where an outside service sells its points. */
export function usePointCharge(options: {
  centerCode: MaybeRefOrGetter<string>
  provider: PointProvider
  /** Whether the user may buy points. Default: `true`. */
  canManage?: MaybeRefOrGetter<boolean>
  /** Called when the user returns from the service's page: load the balance again. */
  onReturn?: () => unknown
}) {
  const { centerCode, provider, canManage = true, onReturn } = options
  const opening = ref(false)
  const error = ref('')
  const reads = createLatestReads()
  /** Browser window that is empty until the address of the service's page has been loaded. */
  let prepared: OutsideWindow | undefined
  /** The window that shows the service's page. */
  let shown: OutsideWindow | undefined
  /** The desktop app opens the page in the system's browser, which doesn't report when it is closed. */
  let isInBrowser = false

  watch([() => toValue(centerCode), () => toValue(canManage)], reset, { flush: 'sync' })
  onScopeDispose(reset)
  onPageReturn(comeBack)
  return { opening, error, open }

  async function open() {
    if (isAndroidNativeApp()) return void (error.value = NOT_IN_APP)
    if (opening.value || !toValue(centerCode) || !toValue(canManage)) return
    error.value = ''
    if (shown && !shown.closed) return shown.focus()
    if (desktopBridge()) return prepare(showInBrowser)
    try {
      prepared = openOutsideWindow(innerWidth >= ROOMY ? { width: 780, height: 720 } : undefined)
    } catch {
      return void (error.value = NOT_OPENED)
    }
    if (!prepared) return void (error.value = BLOCKED)
    await prepare(showInWindow)
  }

  async function prepare(show: (address: string) => unknown) {
    const signal = reads.start()
    const failure = `${SERVICES[provider]} 충전 창을 열지 못했습니다. 다시 시도해 주세요.`
    opening.value = true
    try {
      const address = secureAddress(await readChargeAddress(toValue(centerCode), provider, signal))
      if (signal.aborted) return
      if (!address) throw new Error('No usable address')
      await show(address)
    } catch (cause) {
      if (signal.aborted) return
      prepared?.close()
      if (isCancelled(cause)) return
      logFailure(failure, cause)
      const { text } = await readRefusal(cause, failure)
      if (!signal.aborted) error.value = text
    } finally {
      if (!signal.aborted) {
        prepared = undefined
        opening.value = false
      }
    }
  }

  function showInWindow(address: string) {
    const isShown = prepared!.show(address, comeBack)
    shown?.leave()
    shown = isShown ? prepared : undefined
  }

  async function showInBrowser(address: string) {
    await desktopBridge()!.openExternal(address)
    isInBrowser = true
  }

  function comeBack() {
    if (document.hidden || (!shown && !isInBrowser)) return
    if (shown?.closed) shown = undefined
    isInBrowser = false
    // Ignore errors of `onReturn`: the screen that passes it shows them itself.
    void Promise.resolve()
      .then(onReturn)
      .catch(() => {})
  }

  function reset() {
    reads.cancelAll()
    prepared?.close()
    shown?.leave()
    prepared = shown = undefined
    isInBrowser = opening.value = false
    error.value = ''
  }
}
