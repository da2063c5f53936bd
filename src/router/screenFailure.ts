import type { Router } from 'vue-router'
import { logFailure } from '@/core/errors'
import { useNotifications } from '@/core/overlay/notifications'
import { needsHashHistory } from '@/core/device/platform'
import { isReachable } from '@/core/navigation/openAnew'

/** Matches the errors of Chromium, Firefox, Safari and the bundler when a file can't be loaded. */
const NOT_FETCHED = /dynamically imported module|importing a module script|unable to preload/i
/** Delay of the error message in milliseconds. If the user really leaves the page, it closes before the message appears. */
const IF_STILL_HERE = 3_000

/**
 * Handles a screen whose code could not be loaded: otherwise the click would do nothing. Usually a new
 * version has replaced the files that this page knows, so the address is loaded as a new page. If that
 * can't help, a message is shown.
 */
export function answerScreenFailures(
  router: Router,
  openPage = (address: string) => location.assign(address),
) {
  // Firefox cancels loading files as soon as somebody leaves the page. People may stay after all, because
  // of a question about unsaved text or a download; their next click continues as usual.
  let isLeaving = false
  window.addEventListener('beforeunload', () => (isLeaving = true))
  router.beforeEach(() => void (isLeaving = false))

  router.onError(async (error, to, from) => {
    if (isLeaving) return void setTimeout(tell, IF_STILL_HERE)
    logFailure('화면 이동', error)
    const { href } = router.resolve(to.fullPath)
    // Don't reload the page for its first screen: it has only just been loaded, and might be reloaded
    // forever.
    const isFirst = !from.matched.length
    const mayHelp = !isFirst && !needsHashHistory() && NOT_FETCHED.test(String(error?.message))
    if (mayHelp && (await isReachable(href))) openPage(href)
    else tell(isFirst)
  })

  function tell(isFirst = false) {
    useNotifications().error('화면을 불러오지 못했습니다. 연결 상태를 확인하고 다시 시도해 주세요.', {
      timeout: isFirst ? false : undefined,
    })
  }
}
