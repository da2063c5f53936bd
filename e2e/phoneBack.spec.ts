import { expect, test } from './server'
import { openAs } from './signIn'

test.use({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true })

test('on a phone Back closes what is open, and only then leaves the page', async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/member')
  const sheet = page.getByRole('dialog')
  const menu = page.getByRole('region', { name: '전체 메뉴' })
  for (const [button, opened] of [
    ['더보기', sheet],
    ['더보기', sheet],
    ['전체 메뉴 열기', menu],
  ] as const) {
    await page.getByRole('button', { name: button }).first().tap()
    await expect(opened).toBeVisible()
    await page.goBack()
    await expect(opened).toBeHidden()
    await expect(page).toHaveURL(/\/center\/A1\/member$/)
  }
  await page.goBack()
  await expect(page).not.toHaveURL(/\/center\/A1\/member$/)
})

test("a second tap on a button that closed its dialog doesn't reach the page behind it", async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/member')
  await page.getByRole('button', { name: '더보기' }).first().tap()
  await page.getByRole('dialog').getByText('생일자 보기').tap()
  const close = page.getByRole('dialog').getByRole('button', { name: '닫기' })
  await page.evaluate(() => window.addEventListener('click', (tap) => Object.assign(window, { tap }), true))
  await close.tap()
  await expect(close).toHaveCount(0)
  const behind = page.getByRole('link', { name: '수업' })
  const wasReached = await behind.evaluate((link) => {
    let isReached = false
    link.addEventListener('click', () => (isReached = true), { once: true })
    const { clientX, clientY, timeStamp } = (window as unknown as { tap: MouseEvent }).tap
    const second = new MouseEvent('click', { clientX, clientY, detail: 2, bubbles: true, cancelable: true })
    // Set the time of a quick second tap, however slow the machine is.
    Object.defineProperty(second, 'timeStamp', { value: timeStamp + 200 })
    link.dispatchEvent(second)
    return isReached
  })
  expect(wasReached).toBe(false)
  await behind.dispatchEvent('click', { detail: 1 })
  await expect(page).toHaveURL(/\/center\/A1\/lesson$/)
})
