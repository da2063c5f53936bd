import type { Router } from 'vue-router'
import { logFailure } from './errors'
import { isBrowserApp, isNativeApp } from './device/platform'
import { checkSessionOnFocus } from './session/session'
import { settings } from './settings'

/** What runs beside the screens. Nothing of it is worth waiting for, and each part is fetched only where it works. */
export function startServices(router: Router) {
  if (isNativeApp()) void start('phone', startPhoneApp)
  else window.addEventListener('focus', () => void checkSessionOnFocus(router))
  if (isBrowserApp()) void start('pwa', startBrowserApp)
  if (settings.serviceDomain) void start('analytics', startAnalytics)

  async function startPhoneApp() {
    const { startPhoneApp: run } = await import('./device/phoneApp/start')
    run(router)
  }

  async function startBrowserApp() {
    const [{ initPwa }, { watchWebPushSession }] = await Promise.all([
      import('./device/pwa'),
      import('./device/webPush'),
    ])
    initPwa(() => void router.push('/notification/inbox').catch(() => {}))
    watchWebPushSession()
  }

  async function startAnalytics() {
    const { startAnalytics: run } = await import('./analytics/analyticsStart')
    run(router)
  }
}

const start = (area: string, run: () => Promise<void>) => run().catch((error) => logFailure(area, error))
