import { watch } from 'vue'
import type { Router } from 'vue-router'
import { analyticsConsent, needsAnalyticsContext } from './analyticsConsent'
import { apiClient, setVisitContext } from '../apiClient'
import { isDesktopShell, isNativeApp } from '../device/platform'
import { settings } from '../settings'
import { useUserStore } from '../session/userStore'

/** Starts the consent manager and reports pages and accounts to it. It decides whether anything is measured. */
export function startAnalytics(router: Router) {
  const user = useUserStore()
  void analyticsConsent.start({
    enabled: settings.analytics,
    production: import.meta.env.PROD,
    native: isDesktopShell() || isNativeApp(),
    surface: 'app',
    route: router.currentRoute.value,
    request: async (method, url, data) => {
      const options = { skipProgress: true, skipAuthRefresh: true, timeout: 5_000 }
      return (await apiClient.request({ method, url, data, ...options })).data
    },
  })
  setVisitContext((address) => (needsAnalyticsContext(address) ? analyticsConsent.context() : ''))
  router.afterEach((to, _from, failure) => {
    if (!failure) analyticsConsent.navigate(to)
  })
  watch(
    [() => user.isLoggedIn, () => user.userInfo?.id],
    ([isLoggedIn, id]) => {
      if (!isLoggedIn) analyticsConsent.accountChanged()
      else if (id) analyticsConsent.accountChanged(id)
    },
    { immediate: true },
  )
}
