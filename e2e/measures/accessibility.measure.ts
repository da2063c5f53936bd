// The rules of WCAG 2.2 (A and AA) on every screen, light, dark and on a phone, and whether the Tab key leads through it.
import type { Page } from '@playwright/test'
import { readFileSync } from 'node:fs'
import { expect, test } from '../server'
import { everyScreen } from './screens'

const axe = readFileSync(`${import.meta.dirname}/node_modules/axe-core/axe.min.js`, 'utf8')
const RULES = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa']
/** Tags are left out: people choose their colours. */
const OWN_COLORS = '[style*="background:"]'
type Violation = { id: string; nodes: { html: string }[] }

const wide = { viewport: { width: 1440, height: 900 } }
const looks = {
  light: wide,
  dark: { ...wide, colorScheme: 'dark' },
  phone: { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true },
} as const

for (const [look, device] of Object.entries(looks))
  for (const role of ['owner', 'member'])
    test.describe(() => {
      test.use(device)
      test(`${look}, ${role}`, async ({ page }) => {
        const faults: string[] = []
        for await (const path of everyScreen(page, role)) {
          // End all animations: elements have their final colours only after fading in.
          await page.evaluate(() => document.getAnimations().forEach((animation) => animation.cancel()))
          await page.evaluate(axe)
          const findViolations = () =>
            page.evaluate<Violation[]>(
              `axe.run({ exclude: ['${OWN_COLORS}'] }, { runOnly: ${JSON.stringify(RULES)} }).then((found) => found.violations)`,
            )
          let violations = await findViolations()
          // Repeat the check: a notice that is fading in or out is half transparent.
          for (let again = 0; violations.length && again < 3; again++) violations = await findViolations()
          for (const { id, nodes } of violations)
            faults.push(`${path}: ${id}, ${nodes.length} times, first in ${nodes[0]!.html.slice(0, 150)}`)
          if (look === 'light' && (await isTrap(page))) faults.push(`${path}: the Tab key is caught`)
        }
        expect(faults).toEqual([])
      })
    })

/** Tells whether an element of the page keeps the focus. A date field has up to four stops. */
async function isTrap(page: Page) {
  await page.evaluate(() => {
    const area = document.querySelector<HTMLElement>('[data-page-area]') ?? document.body
    area.tabIndex = -1
    area.focus()
  })
  for (let stop = 0; stop < 40; stop++) await page.keyboard.press('Tab')
  const focused = await page.evaluateHandle(() => document.activeElement)
  for (let stop = 0; stop < 5; stop++) {
    await page.keyboard.press('Tab')
    if (await focused.evaluate((element) => element !== document.activeElement)) return false
  }
  return focused.evaluate((element) => element !== document.body)
}
