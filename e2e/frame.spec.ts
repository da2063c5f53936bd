/*
 * Checks the frame around the screens: the menu, the loading and failing of a screen, the question
 * before leaving, and the layout on a phone. The tests are independent, and each opens and signs
 * in to its own page. Several of them follow the focus, which must land on a visible control
 * whenever a drawer or dialog closes or the menu is folded away. Others hold back or abort
 * requests to keep a page in a state that normally passes quickly.
 */
import { lessonDay } from './lessonDay'
import { expect, test } from './server'
import { openAs, signIn } from './signIn'

test('moves the menu into a drawer when the window gets narrow', async ({ page }) => {
  await page.goto('/')
  await signIn(page)
  const entry = page.getByRole('link', { name: '수업', exact: true })
  // The focused link disappears when the window gets narrow. The focus must then move to the
  // button that opens the menu instead of getting lost.
  await entry.focus()
  await page.setViewportSize({ width: 900, height: 700 })
  const toggle = page.getByRole('button', { name: '사이드바' })
  await expect(toggle).toBeFocused()

  // Enter opens the drawer through the focused button, and Escape closes it again.
  await page.keyboard.press('Enter')
  await page.keyboard.press('Escape')
  await expect(entry).toBeHidden()
  await expect(toggle).toBeFocused()

  await toggle.click()
  await entry.click()
  await expect(page).toHaveURL(/\/lesson$/)
  await expect(entry).toBeHidden()
})

test('shows the menu before the first screen has loaded, and offers to try again if the screen fails to load', async ({
  page,
}) => {
  await page.goto('/')
  await signIn(page)
  // Block the screen's file however it is requested: at first, by a retry with a query, and by the menu's preloading.
  const lost = /\/MemberList-[\w-]+\.js(?:\?|$)/
  await page.route(lost, (route) => route.abort())
  await page.goto('/center/A1/member')
  await expect(page.getByRole('link', { name: '수업', exact: true })).toBeVisible()
  await expect(page.getByRole('alert')).toContainText('화면을 불러오지 못했습니다.')

  // Stop blocking first, so that the button's new attempt can succeed without a reload of the
  // page.
  await page.unroute(lost)
  await page.getByRole('button', { name: '다시 시도' }).click()
  await expect(page.locator('tbody tr').first()).toBeVisible()
  await expect(page.getByRole('alert')).toBeHidden()
})

test('asks before leaving while a new page is still loading', async ({ page }) => {
  await page.goto('/')
  await signIn(page)
  // A handler that neither answers nor aborts leaves the request open, so the page goes on loading
  // for the whole test.
  await page.route('**/center/appearance/**', () => {})
  await page.goto('/center/A1/member/create')
  await page.getByLabel('이름', { exact: true }).fill('김하늘')
  await page.getByRole('button', { name: '취소' }).click()
  await expect(page.getByText('저장하지 않고 나갈까요?')).toBeVisible()
})

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 800 }, isMobile: true, hasTouch: true })

  test('keeps the focus inside the menu and returns it afterwards', async ({ page }) => {
    await page.goto('/')
    await signIn(page)
    await expect(page.getByRole('button', { name: '내 정보' })).toBeHidden()
    const toggle = page.locator('[aria-controls="mobile-all-menu"]')
    await toggle.focus()
    await page.keyboard.press('Enter')
    const account = page.getByRole('button', { name: '계정·설정' })
    // The account button is the last stop in the menu and the home link the first. Tab has to wrap
    // from one to the other, and Shift+Tab back again.
    await account.focus()
    await page.keyboard.press('Tab')
    const home = page.getByRole('link', { name: '홈', exact: true })
    await expect(home).toBeFocused()
    await page.keyboard.press('Shift+Tab')
    await expect(account).toBeFocused()

    await account.tap()
    await page.getByRole('button', { name: '앱 설정' }).tap()
    await expect(page.getByRole('dialog', { name: '앱 설정' })).toBeVisible()
    // Back closes the dialog, and the focus returns to the button that opened the menu, although
    // the dialog was opened from inside it.
    await page.goBack()
    await expect(toggle).toBeFocused()
    await toggle.tap()
    await page.getByRole('link', { name: '상담' }).tap()
    await expect(page).toHaveURL(/\/consultation$/)
    await expect(account).toBeHidden()
  })

  test('sorts a list in a drawer that Back closes first', async ({ page }) => {
    await openAs(page, 'owner', '/center/A1/member')
    const first = page.locator('article').first()
    // Remember the first entry as it is before sorting. The new order shows in a different text at
    // the same place.
    const name = await first.textContent()

    const more = page.getByRole('button', { name: '더보기', exact: true })
    await more.tap()
    await page.getByRole('button', { name: '정렬' }).tap()
    const sheet = page.getByRole('dialog', { name: '정렬' })
    await expect(sheet.getByRole('button', { name: '기본값으로 저장' })).toBeInViewport()
    await sheet.getByRole('button', { name: '이름 ↓' }).tap()
    await expect(first).not.toHaveText(name!)

    await page.goBack()
    await expect(sheet).toBeHidden()
    // Back was used up by closing the drawer, so the address is still that of the list.
    await expect(page).toHaveURL(/\/member$/)
    await expect(more).toBeFocused()
  })

  test('names and buttons stay readable on the page with letters twice as large', async ({ page }) => {
    await page.addInitScript(() => {
      // The root element is styled once the document is parsed. The script runs again on every
      // navigation, so the later pages of this test get large letters too.
      addEventListener('DOMContentLoaded', () => (document.documentElement.style.fontSize = '200%'))
    })
    for (const [address, name] of [
      [`lesson/1/attendance/admin?date=${lessonDay}`, '.record-link'],
      ['transport/boarding', 'li:has-text("위치:") b'],
    ]) {
      await openAs(page, 'owner', `/center/A1/${address}`)
      const countLines = () =>
        page
          .locator(`main ${name}`)
          .first()
          .evaluate((element) => {
            // A long name may break between its words.
            const word = document.createTreeWalker(element, NodeFilter.SHOW_TEXT).nextNode()!
            // Measures the first word only. A range has a rectangle for each piece of text, and
            // pieces on different lines have different tops, so a word broken in two would count
            // as 2.
            const text = document.createRange()
            text.setStart(word, 0)
            text.setEnd(word, word.textContent!.trimEnd().split(' ')[0]!.length)
            return new Set([...text.getClientRects()].map(({ top }) => top)).size
          })
      await expect.poll(countLines).toBe(1)
    }
    await page.goto('/select-center')
    await page.getByRole('link', { name: '받은 알림' }).waitFor()
    // 390 is the width of the window. A larger scroll width would mean that something sticks out
    // at the side.
    await expect.poll(() => page.evaluate(() => document.documentElement.scrollWidth)).toBe(390)
  })
})
