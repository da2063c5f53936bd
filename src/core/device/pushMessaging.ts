/*
 * Checks browser support, gets the named Firebase app and asks messaging for a token tied to the
 * given service worker.
 */
import { getApps, initializeApp } from '@firebase/app'
import { getMessaging, getToken, isSupported } from '@firebase/messaging'
import { ClientError } from '@/utils/clientError'
import { settings } from '../settings'

const NAME = 'orvena-web-push'

/** Returns the token under which the push service reaches this browser. */
export async function requestPushToken(serviceWorkerRegistration: ServiceWorkerRegistration) {
  if (!(await isSupported())) throw new ClientError('이 브라우저에서는 웹 알림을 지원하지 않습니다.')
  const { publicKey, ...config } = settings.webPush
  // Later calls reuse the app of this name instead of initializing it again.
  const app = getApps().find(({ name }) => name === NAME) ?? initializeApp(config, NAME)
  return getToken(getMessaging(app), { vapidKey: publicKey, serviceWorkerRegistration })
}
