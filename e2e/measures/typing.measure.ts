// Fields of every screen on a phone: are they seen above its keyboard, and do Enter and Escape leave an unfinished syllable alone?
import type { CDPSession, Locator, Page } from '@playwright/test'
import { emulateKeyboard, isInSight } from '../phoneKeyboard'
import { expect, test } from '../server'
import { everyScreen } from './screens'

const SOON = { timeout: 1000 }
/** Fields tested on each screen. Long tables repeat their fields. */
const MOST = 15

test.use({ viewport: { width: 360, height: 640 }, hasTouch: true, isMobile: true })
for (const role of ['owner', 'member'])
  test(role, async ({ page, context }) => {
    const faults: string[] = []
    const devtools = await context.newCDPSession(page)
    const writes: string[] = []
    page.on('request', (request) => {
      if (request.method() !== 'GET' && request.url().includes('/api/')) writes.push(request.url())
    })
    await page.addInitScript(() => {
      const leave = () =>
        [...document.querySelectorAll('[role=dialog] button')]
          .find(({ textContent }) => textContent.trim() === '나가기')
          ?.dispatchEvent(new MouseEvent('click', { bubbles: true }))
      new MutationObserver(leave).observe(document, { childList: true, subtree: true })
    })
    await emulateKeyboard(page, { covered: 310 })
    for await (const path of everyScreen(page, role)) {
      const state = async () => [writes.length, page.url(), await page.getByRole('dialog').count()].join()
      const fields = page.locator('[data-page-area]').getByRole('textbox', { disabled: false })
      for (const one of (await fields.all()).slice(0, MOST)) {
        // On a busy machine the page sometimes scrolls late, so only a second failure counts.
        const fault =
          (await typeInto(page, one, devtools, state)) && (await typeInto(page, one, devtools, state))
        if (fault) faults.push(`${path}: ${fault}`)
      }
    }
    expect(faults).toEqual([])
  })

/** Types into a field. Returns the error, or '' if there is none. */
async function typeInto(page: Page, one: Locator, devtools: CDPSession, state: () => Promise<string>) {
  // Scroll to the field and tap it. It may have disappeared because of an earlier field, which is no error.
  const center = (element: Element) => element.scrollIntoView({ block: 'center' })
  const tap = one.evaluate(center, undefined, SOON).then(() => one.tap(SOON))
  if (!(await succeeds(tap))) return ''
  // Find the field by its focus, because its index changes when other fields appear.
  const field = page.locator(':focus:is(input, textarea, [contenteditable=true])')
  if (!(await field.count())) return ''
  const name = await field.evaluate((element) => element.outerHTML.slice(0, 150))
  const isSeen = () => succeeds(expect.poll(() => isInSight(field), { timeout: 3000 }).toBe(true))
  const isShown = await isSeen()
  const before = await state()
  await compose(devtools)
  const isTaken = (await state()) !== before
  const isTypedUnseen = !isShown || !(await isSeen())
  // Remove the text, so that nothing is left to save.
  await devtools.send('Input.imeSetComposition', { text: '', selectionStart: 0, selectionEnd: 0 })
  await page.evaluate(() => (document.activeElement as HTMLElement).blur())
  if (isTaken) return `takes a syllable for a command: ${name}`
  return isTypedUnseen ? `typed unseen: ${name}` : ''
}

const succeeds = (work: Promise<unknown>) =>
  work.then(
    () => true,
    () => false,
  )

/** Composes a syllable and presses Enter and Escape. The input method gets the keys first; the page sees them as "Process". */
async function compose(devtools: CDPSession) {
  await devtools.send('Input.imeSetComposition', { text: '하', selectionStart: 1, selectionEnd: 1 })
  for (const code of ['Enter', 'Escape']) {
    const key = { key: 'Process', code, windowsVirtualKeyCode: 229 }
    await devtools.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...key })
    await devtools.send('Input.dispatchKeyEvent', { type: 'keyUp', ...key })
  }
}
