// Fields of every screen on a phone: are they seen above its keyboard, and do Enter and Escape leave an unfinished syllable alone?
import type { CDPSession, Locator, Page } from '@playwright/test'
import { emulateKeyboard, isInSight } from '../phoneKeyboard'
import { expect, test } from '../server'
import { everyScreen } from './screens'

const SOON = { timeout: 1000 }
/** Long tables repeat theirs. */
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
        // A busy machine moves the page late now and then: what is wrong is wrong twice.
        const fault =
          (await typeInto(page, one, devtools, state)) && (await typeInto(page, one, devtools, state))
        if (fault) faults.push(`${path}: ${fault}`)
      }
    }
    expect(faults).toEqual([])
  })

/** Answers what is wrong with the field. */
async function typeInto(page: Page, one: Locator, devtools: CDPSession, state: () => Promise<string>) {
  // As a thumb does it; what another field has taken away is no fault.
  const center = (element: Element) => element.scrollIntoView({ block: 'center' })
  const tap = one.evaluate(center, undefined, SOON).then(() => one.tap(SOON))
  if (!(await succeeds(tap))) return ''
  // By its focus: others that come or go change its number.
  const field = page.locator(':focus:is(input, textarea, [contenteditable=true])')
  if (!(await field.count())) return ''
  const name = await field.evaluate((element) => element.outerHTML.slice(0, 150))
  const isSeen = () => succeeds(expect.poll(() => isInSight(field), { timeout: 3000 }).toBe(true))
  const isShown = await isSeen()
  const before = await state()
  await compose(devtools)
  const isTaken = (await state()) !== before
  const isTypedUnseen = !isShown || !(await isSeen())
  // Nothing is left that would be saved.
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

/** Keys reach an input method first, and the page as "Process". */
async function compose(devtools: CDPSession) {
  await devtools.send('Input.imeSetComposition', { text: '하', selectionStart: 1, selectionEnd: 1 })
  for (const code of ['Enter', 'Escape']) {
    const key = { key: 'Process', code, windowsVirtualKeyCode: 229 }
    await devtools.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...key })
    await devtools.send('Input.dispatchKeyEvent', { type: 'keyUp', ...key })
  }
}
