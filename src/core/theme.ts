import { sendEvent } from './events'

export type Theme = 'dark' | 'light'
const KEY = 'nm-theme'
const isTheme = (value: unknown): value is Theme => value === 'dark' || value === 'light'

/** The theme chosen on this device, else what the system prefers. */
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

/** Chooses a theme for this device; every screen hears of it. */
export function setTheme(theme: Theme) {
  applyTheme(theme)
  try {
    localStorage.setItem(KEY, theme)
  } catch {
    // The page has the new theme all the same.
  }
  sendEvent('theme-changed', { theme })
}
