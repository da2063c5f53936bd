import { sendEvent } from './events'

export type Theme = 'dark' | 'light'
const KEY = 'nm-theme'
const isTheme = (value: unknown): value is Theme => value === 'dark' || value === 'light'

/** Applies the theme chosen on this device, else the one that the system prefers. */
export function applyStoredTheme() {
  const stored = localStorage.getItem(KEY)
  const preferred = matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light'
  applyTheme(isTheme(stored) ? stored : preferred)
}

export function applyTheme(theme: Theme) {
  const root = document.documentElement
  root.dataset.theme = theme
  root.classList.toggle('dark', theme === 'dark')
}

export function currentTheme(): Theme {
  const { theme } = document.documentElement.dataset
  return isTheme(theme) ? theme : 'light'
}

/** Stores a theme for this device and informs every screen. */
export function setTheme(theme: Theme) {
  applyTheme(theme)
  try {
    localStorage.setItem(KEY, theme)
  } catch {
    // The page has changed its theme even if it can't be stored.
  }
  sendEvent('theme-changed', { theme })
}
