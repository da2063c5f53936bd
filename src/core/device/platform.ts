import type { CapacitorGlobal } from '@capacitor/core'
import type { DesktopBridge } from '../../../shared/desktopBridge'
import { settings } from '../settings'

declare global {
  interface Window {
    /**
     * Set by the phone app before the page starts. Other functions of Capacitor are loaded where they are
     * needed.
     */
    Capacitor?: Pick<CapacitorGlobal, 'isNativePlatform' | 'getPlatform'>
  }
}

export const isNativeApp = () => !!window.Capacitor?.isNativePlatform()
export const isAndroidNativeApp = () => isNativeApp() && window.Capacitor?.getPlatform() === 'android'

/** Returns the functions that the desktop shell offers the page; `undefined` in a browser and in the phone app. */
export const desktopBridge = (): DesktopBridge | undefined =>
  window.desktopBridge?.isDesktopShell ? window.desktopBridge : undefined
export const isDesktopShell = () => desktopBridge() !== undefined

/**
 * Whether the client can open windows of its own. The desktop and phone applications hand them to the
 * system's browser.
 */
export const hasWindowsOfItsOwn = () => !isDesktopShell() && !isNativeApp()

/** Whether the client runs as the web application in an ordinary browser. */
export const isBrowserApp = () =>
  !['app', 'mobile', 'desktop'].includes(settings.buildTarget) && !isNativeApp() && !window.desktopBridge

/** Whether the route must be in the address's fragment, because no web server answers for the page's paths. */
export const needsHashHistory = () => isNativeApp() || isDesktopShell() || location.protocol === 'file:'

/** Headers of calls that return tokens: the phone app gets its refresh token in the body, not as a cookie. */
export const nativeHeaders = (): Record<string, string> => (isNativeApp() ? { 'X-Native': '1' } : {})
