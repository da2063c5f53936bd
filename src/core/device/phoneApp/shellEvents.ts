import { watch } from 'vue'
import type { Router } from 'vue-router'
import { authSession } from '@/core/session/authSession'
import { biometricState } from '@/core/session/biometricLogin'
import { sendEvent } from '@/core/events'
import { handleBackRequest } from '@/core/overlay/overlayHistory'
import { presentationLock } from '../presentationLock'
import { checkSessionOnFocus } from '@/core/session/session'
import { loadPhonePlugins, type PhonePlugins } from './plugins'
import { initPush, resendSavedPushToken } from './push'

/** Handles the phone's Back button and the app's return to the foreground. */
export async function setupShellEvents(
  router: Router,
  load: () => Promise<Pick<PhonePlugins, 'app'>> = loadPhonePlugins,
) {
  try {
    const { app } = await load()
    await app.addListener('backButton', () => handleBackRequest(router, () => void app.exitApp()))
    await app.addListener('resume', () => {
      void presentationLock.sync(true)
      void checkSessionOnFocus(router)
      sendEvent('app-resumed')
      void resendSavedPushToken()
    })
    registerForPushOnce(router)
  } catch (error) {
    console.warn('[app]', (error as Error).message)
  }
}

/**
 * Registers for notifications once a launch, when somebody is signed in and no fingerprint question is
 * open: two system dialogs would collide.
 */
function registerForPushOnce(router: Router) {
  let asked = false
  watch(
    [() => router.currentRoute.value.fullPath, () => biometricState.busy],
    () => {
      if (asked || biometricState.busy || !authSession.getAccess()) return
      if (router.currentRoute.value.path === '/login') return
      asked = true
      void initPush()
    },
    { immediate: true, flush: 'post' },
  )
}
