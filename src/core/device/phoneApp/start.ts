import type { Router } from 'vue-router'
import { isForGuests } from '@/core/navigation/routeRules'
import { setPushNavigator } from './push'
import { setupShellEvents } from './shellEvents'
import { setupStatusBar } from './statusBar'

/** Starts everything that only the phone app has. Loaded only there. */
export function startPhoneApp(router: Router) {
  setPushNavigator(async (route) => {
    await router.isReady()
    if (!isForGuests(router.currentRoute.value)) await router.push(route)
  })
  void setupStatusBar()
  void setupShellEvents(router)
}
