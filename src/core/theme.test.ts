import { expect, it, vi } from 'vitest'
import { applyStoredTheme, currentTheme, setTheme } from './theme'

it.each([
  ['light', true, 'light'],
  ['dark', false, 'dark'],
  [null, true, 'dark'],
  ['blue', false, 'light'],
])('stored %s on a system that prefers dark (%s) starts %s', (stored, prefersDark, theme) => {
  vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: prefersDark } as MediaQueryList)
  if (stored) localStorage.setItem('nm-theme', stored)
  applyStoredTheme()
  expect([currentTheme(), document.documentElement.classList.contains('dark')]).toEqual([
    theme,
    theme === 'dark',
  ])
})

it('informs every screen of a new theme', () => {
  const heard = vi.fn()
  window.addEventListener('theme-changed', ({ detail }) => heard(detail.theme), { once: true })
  setTheme('dark')
  expect([heard.mock.calls, localStorage.getItem('nm-theme')]).toEqual([[['dark']], 'dark'])
  setTheme('light')
})
