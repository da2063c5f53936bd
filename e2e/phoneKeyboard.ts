import type { Locator, Page } from '@playwright/test'

/**
 * Simulates a phone's keyboard, which test browsers don't have. While a field has the focus, it covers the lower part of the
 * window without resizing it. An iPhone also scrolls the window by `moved`.
 */
export async function emulateKeyboard(
  page: Page,
  { covered, moved = 0 }: { covered: number; moved?: number },
) {
  await page.addInitScript(
    ([keyboard, offset]) => {
      const viewport = window.visualViewport!
      const { get } = Object.getOwnPropertyDescriptor(VisualViewport.prototype, 'height')!
      let isUp = false
      Object.defineProperties(viewport, {
        height: { get: () => get!.call(viewport) - (isUp ? keyboard : 0) },
        offsetTop: { get: () => (isUp ? offset : 0) },
      })
      const follow = () =>
        requestAnimationFrame(() => {
          const focused = document.activeElement as HTMLElement | null
          const wanted =
            focused?.inputMode !== 'none' &&
            !!focused?.matches('input:not([type=checkbox],[type=radio]),textarea,[contenteditable=true]')
          if (wanted === isUp) return
          isUp = wanted
          viewport.dispatchEvent(new Event('resize'))
        })
      addEventListener('focusin', follow)
      addEventListener('focusout', follow)
    },
    [covered, moved] as const,
  )
}

/** Tells whether an element is visible and not covered. For a high element, its first line is enough. */
export const isInSight = (element: Locator) =>
  element.evaluate((target) => {
    const { left, width, top, height } = target.getBoundingClientRect()
    const { offsetTop, height: free } = window.visualViewport!
    const line = Math.min(height, 48)
    const found = document.elementFromPoint(left + width / 2, top + line / 2)
    const isUncovered = !!found && (target.contains(found) || found.contains(target))
    return isUncovered && top >= offsetTop - 1 && top + line <= offsetTop + free + 1
  })
