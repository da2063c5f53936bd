/*
 * Runs fake windows through both layout functions, so each row fixes the device kind and the
 * compact flag for the same window.
 */
import { expect, it } from 'vitest'
import { getDeviceClass, isCompactLayout } from './deviceClass'

interface Screen {
  width: number
  touch?: number
  font?: string
}
/**
 * touch is the shorter side of the screen, and 0 means no touch screen.
 */
const view = ({ width, touch = 0, font = '16px' }: Screen) =>
  ({
    innerWidth: width,
    screen: { width: touch, height: touch * 2 },
    matchMedia: () => ({ matches: touch > 0 }),
    document,
    getComputedStyle: () => ({ fontSize: font }),
  }) as unknown as Window

// The compact limit is 60 root font sizes: width 1000 clears 960 at 16px but not 1200 at 20px.
// Width 0 counts as 1024.
it.each<[Screen, string, boolean]>([
  [{ width: 767 }, 'phone', true],
  [{ width: 768 }, 'tablet', true],
  [{ width: 900, touch: 600 }, 'phone', true],
  [{ width: 900, touch: 800 }, 'tablet', true],
  [{ width: 1000 }, 'tablet', false],
  [{ width: 1000, font: '20px' }, 'tablet', true],
  [{ width: 1000, font: '' }, 'tablet', false],
  [{ width: 1025 }, 'desktop', false],
  [{ width: 0 }, 'tablet', false],
])('%j is a %s, compact: %s', (screen, kind, compact) => {
  const { isMobile, isTablet } = getDeviceClass(view(screen))
  expect(isMobile ? 'phone' : isTablet ? 'tablet' : 'desktop').toBe(kind)
  expect(isCompactLayout(view(screen))).toBe(compact)
})
