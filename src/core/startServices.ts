import type { Router } from 'vue-router'
import { logFailure } from './errors'
import { sendEvent } from './events'
import { isBrowserApp, isNativeApp } from './device/platform'
import { checkSessionOnFocus } from './session/session'
import { isForGuests } from './navigation/routeRules'
import { keepNoticesFromGuests } from './overlay/notifications'
import { progressIndicator } from './overlay/progress'
import { settings } from './settings'

/** Starts what runs in the background, such as push notifications and analytics. Each part is loaded only where it works. */
export function startServices(router: Router) {
  if (isNativeApp()) void start('phone', startPhoneApp)
  else window.addEventListener('focus', () => void checkSessionOnFocus(router))
  keepNoticesFromGuests(router)
  void start('fonts', loadFonts)
  void start('paper', async () => void (await import('./paper')).preparePaper())
  void start('forms', async () => void (await import('./forms')).prepareForms())
  if (isBrowserApp()) void start('pwa', startBrowserApp)
  if (settings.serviceDomain) void start('analytics', startAnalytics)

  async function startPhoneApp() {
    const { startPhoneApp: run } = await import('./device/phoneApp/start')
    run(router)
  }

  async function startBrowserApp() {
    await progressIndicator.calm()
    const [{ initPwa }, { watchWebPushSession }] = await Promise.all([
      import('./device/pwa'),
      import('./device/webPush'),
    ])
    initPwa(() => {
      // If the inbox is open already, no navigation follows: its list has to load again.
      sendEvent('notification-inbox-changed', { reason: 'push' })
      if (!isForGuests(router.currentRoute.value)) void router.push('/notification/inbox').catch(() => {})
    })
    watchWebPushSession()
  }

  async function startAnalytics() {
    const { startAnalytics: run } = await import('./analytics/analyticsStart')
    run(router)
  }
}

/**
 * Loads the typeface, which is larger than a whole screen, after the data. If the browser has cached the
 * application's files, it has cached the typeface as well: then it loads at once, so that no text changes
 * while people read.
 */
async function loadFonts() {
  const [ownFile] = performance.getEntriesByName(import.meta.url) as PerformanceResourceTiming[]
  if (ownFile?.transferSize !== 0) await progressIndicator.calm()
  await import('pretendard/dist/web/variable/pretendardvariable-dynamic-subset.css')
}

const start = (area: string, run: () => Promise<void>) => run().catch((error) => logFailure(area, error))
