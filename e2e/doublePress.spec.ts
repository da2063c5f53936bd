import type { Locator, Page } from '@playwright/test'
import { expect, test } from './server'
import { openAs } from './signIn'

const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }
const register = async (page: Page) => {
  await page.getByRole('button', { name: '예비 회원 등록' }).click()
  const dialog = page.getByRole('dialog', { name: '예비 회원 등록' })
  await dialog.getByRole('textbox', { name: '이름' }).fill('윤새별')
  return dialog.getByRole('button', { name: '저장' })
}
const remove = async (page: Page) => {
  await page.getByRole('row').nth(1).getByRole('button', { name: '삭제' }).click()
  return page.getByRole('dialog').getByRole('button', { name: '삭제' })
}
const exportList = async (page: Page) => {
  // There is nothing to export before the list is there.
  await page
    .getByRole('checkbox', { name: /\S+ 선택$/ })
    .nth(1)
    .waitFor()
  await page.getByRole('button', { name: '더보기', exact: true }).first().click()
  // Wait until the menu has the focus: people can't choose from it earlier.
  await page.locator('[role=dialog]:focus-within, [role=menu]:focus-within').waitFor()
  await page.getByText('엑셀 다운로드').click()
  return page.getByRole('dialog').getByRole('button', { name: '다운로드', exact: true })
}

const panels: [kind: string, open: (page: Page) => Promise<Locator>, device?: typeof phone][] = [
  ['dialog', register],
  ['dialog that fills a phone', register, phone],
  ['question', remove],
  ['sheet', exportList],
  ['drawer', exportList, phone],
]
for (const [kind, open, device] of panels)
  test.describe(() => {
    test.use({ ...device, contextOptions: { reducedMotion: 'no-preference' } })

    test(`a ${kind} acts once, although it is pressed again while it closes`, async ({ page }) => {
      let actions = 0
      page.on('download', () => actions++)
      page.on('request', (request) => {
        if (/POST|DELETE/.test(request.method()) && request.url().includes('/prospect')) actions++
      })
      await openAs(page, 'owner', '/center/A1/prospect')
      const button = await open(page)
      // Press again at the moment at which the panel begins to close, however slow the machine is.
      const pressedAgain = button.evaluate((element: HTMLElement) => {
        const panel = element.closest('[role=dialog]')!
        return new Promise<void>((done) => {
          const observer = new MutationObserver(() => {
            if (panel.getAttribute('data-state') !== 'closed') return
            observer.disconnect()
            element.click()
            done()
          })
          observer.observe(panel, { attributeFilter: ['data-state'] })
        })
      })
      await button.click()
      await pressedAgain
      await expect(page.getByRole('dialog')).toBeHidden()
      expect(actions).toBe(1)
    })
  })

test.describe(() => {
  test.use({ ...phone, contextOptions: { reducedMotion: 'no-preference' } })

  test('a tap in a drawer counts while the drawer is still coming up', async ({ page }) => {
    await openAs(page, 'owner', '/center/A1/prospect')
    await page.addStyleTag({
      content: '[data-vaul-drawer][data-state=open] { animation-duration: 300s !important }',
    })
    await page.clock.install()
    await page.getByRole('button', { name: '더보기', exact: true }).first().tap()
    const drawer = page.getByRole('dialog')
    await drawer.and(page.locator(':focus-within')).waitFor()
    // Simulate a slow phone, on which the drawer is only two thirds open after a second.
    await drawer.evaluate((panel) => {
      const [coming] = panel.getAnimations()
      coming!.pause()
      coming!.currentTime = 60_000
    })
    await page.clock.fastForward(1_000)
    await drawer.getByText('엑셀 다운로드').tap()
    await expect(drawer.getByRole('button', { name: '다운로드', exact: true })).toBeVisible()
  })

  test('a second tap does nothing until people could have noticed that the next member is shown', async ({
    page,
  }) => {
    await openAs(page, 'owner', '/center/A1/extensions/member-reports/1')
    await page.addStyleTag({
      content: '[data-slot=footer], [data-once] { animation-duration: 300s !important }',
    })
    let saves = 0
    page.on('request', (request) => void (request.method() === 'PATCH' && saves++))
    await page.locator('[data-page-area]').getByText('임지우').tap()
    const dialog = page.getByRole('dialog')
    const next = dialog.getByRole('button', { name: '저장하고 다음 회원' })
    const wait = () =>
      page.evaluate(() => document.getAnimations().forEach((animation) => animation.finish()))
    // The first press counts at once: the tap that has opened the dialog was elsewhere. Clicks, because two quick taps would count as
    // a double tap.
    await next.click()
    await expect(dialog).toContainText('조하은')
    await next.click()
    await wait()
    expect(saves).toBe(1)
    await next.click()
    await expect.poll(() => saves).toBe(2)
  })
})
