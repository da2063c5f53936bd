import type { CapacitorGlobal } from '@capacitor/core'
import type { DesktopBridge } from '../../../shared/desktopBridge'
import { settings } from '../settings'

declare global {
  interface Window {
    /** The phone shell puts it there before the page starts; its library is fetched where it is needed. */
    Capacitor?: Pick<CapacitorGlobal, 'isNativePlatform' | 'getPlatform'>
  }
}

export const isNativeApp = () => !!window.Capacitor?.isNativePlatform()
export const isAndroidNativeApp = () => isNativeApp() && window.Capacitor?.getPlatform() === 'android'

/** What the desktop shell offers the page; nothing in a browser and in the phone app. */
export const desktopBridge = (): DesktopBridge | undefined =>
  window.desktopBridge?.isDesktopShell ? window.desktopBridge : undefined
export const isDesktopShell = () => desktopBridge() !== undefined

/** Desktop and phone hand every new window over to the system's browser. */
export const hasWindowsOfItsOwn = () => !isDesktopShell() && !isNativeApp()

/** The web application in an ordinary browser. */
export const isBrowserApp = () =>
  !['app', 'mobile', 'desktop'].includes(settings.buildTarget) && !isNativeApp() && !window.desktopBridge

/** Pages that no web server answers for keep their route in the address's fragment. */
export const needsHashHistory = () => isNativeApp() || isDesktopShell() || location.protocol === 'file:'

/** Sent with calls that answer tokens: the phone app gets its refresh token in the body, not as a cookie. */
export const nativeHeaders = (): Record<string, string> => (isNativeApp() ? { 'X-Native': '1' } : {})
