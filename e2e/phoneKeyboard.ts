import type { Locator, Page } from '@playwright/test'

/**
 * Browsers under test have no keyboard on the screen. As on a phone, it covers the lower part of an unchanged window for as
 * long as somebody can type, and an iPhone moves the window up by `moved`.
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

/** Whether all of it, or the first line of something high, lies uncovered in the part of the window that is free. */
export const isInSight = (element: Locator) =>
  element.evaluate((target) => {
    const { left, width, top, height } = target.getBoundingClientRect()
    const { offsetTop, height: free } = window.visualViewport!
    const line = Math.min(height, 48)
    const found = document.elementFromPoint(left + width / 2, top + line / 2)
    const isUncovered = !!found && (target.contains(found) || found.contains(target))
    return isUncovered && top >= offsetTop - 1 && top + line <= offsetTop + free + 1
  })
