// What each screen loses on paper: texts that can be read on the screen of a centre, and on no printed sheet.
import type { Page } from '@playwright/test'
import { bare, print } from '../print'
import { expect, test } from '../server'
import { everyScreen } from './screens'

/** Controls, which aren't printed because nobody can use them on paper. */
const TOOLS = [
  'nav, button, label, [data-slot=base], [role=tablist], [role=toolbar]',
  '.table-check, .save-bar, [class^=row-], [data-cell=select], [data-cell=actions]',
  "[aria-hidden=true], [class*='print:hidden']",
].join()

/** Addresses of screens that print a poster instead of their content. */
const PRINTS_ELSE = /link-qr$/
const words = (text: string) => bare(text).replace(/\p{Extended_Pictographic}/gu, '')

test.use({ viewport: { width: 1440, height: 900 } })
for (const role of ['owner', 'member'])
  test(role, async ({ page }) => {
    const faults: string[] = []
    // A window that fills the screen can't be printed.
    await page.addInitScript(() => (Element.prototype.requestFullscreen = async () => {}))
    for await (const path of everyScreen(page, role)) {
      if (PRINTS_ELSE.test(path)) continue
      const texts = await readTexts(page)
      const paper = (await print(page)).join('')
      const lost = texts.filter((text) => !paper.includes(words(text)))
      if (lost.length) faults.push(`${path}: ${lost.length} texts: ${lost.slice(0, 8).join(' · ')}`)
    }
    expect(faults).toEqual([])
  })

const readTexts = (page: Page) =>
  page.evaluate((tools) => {
    const texts = ':is(h1, h2, h3, h4, th, td, dt, dd, li, p, span, strong, a)'
    return [...document.querySelectorAll(`[data-page-area] ${texts}`)]
      .filter((one) => !one.closest(tools) && one.checkVisibility({ opacityProperty: true }))
      .flatMap((one) => [...one.childNodes].filter(({ nodeType }) => nodeType === Node.TEXT_NODE))
      .map(({ textContent }) => textContent!.trim())
      .filter((text) => text.length > 1)
  }, TOOLS)
