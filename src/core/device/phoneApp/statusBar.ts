/*
 * Colours the status bar once at the start and again on theme changes, reading the current theme
 * from the document each time. Failures to load or call the plugin are only logged, so the
 * listeners are added regardless.
 */
import { Capacitor } from '@capacitor/core'
import type { StatusBarPlugin, Style } from '@capacitor/status-bar'

/** Keeps the phone's status bar in the theme of the page. */
export async function setupStatusBar(
  platform = Capacitor.getPlatform(),
  load: () => Promise<{ StatusBar: StatusBarPlugin }> = () => import('@capacitor/status-bar'),
) {
  if (platform === 'web') return
  await apply()
  window.addEventListener('theme-changed', apply)
  // The browser sends storage events only to other documents, so this covers a theme saved in
  // another window.
  window.addEventListener('storage', ({ key }) => {
    if (key === 'nm-theme') void apply()
  })

  async function apply() {
    const dark = document.documentElement.dataset.theme === 'dark'
    try {
      const { StatusBar } = await load()
      await StatusBar.setOverlaysWebView({ overlay: false })
      await StatusBar.setBackgroundColor({ color: dark ? '#111111' : '#FFFFFF' })
      await StatusBar.setStyle({ style: (dark ? 'DARK' : 'LIGHT') as Style })
    } catch (error) {
      console.warn('[statusbar]', (error as Error).message)
    }
  }
}
