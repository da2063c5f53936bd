import type { Locator, Page } from '@playwright/test'
import { lessonDay } from './lessonDay'
import { emulateKeyboard, isInSight } from './phoneKeyboard'
import { expect, test } from './server'
import { openAs } from './signIn'

test.use({ hasTouch: true, isMobile: true })

/** An address, and the buttons to tap until the form opens. */
const FORMS: [string, ...string[]][] = [
  ['/center/A1/member/create'],
  ['/center/A1/staff/create'],
  ['/center/A1/payment/create'],
  ['/center/A1/consultation/create'],
  ['/center/A1/notification/send'],
  ['/center/A1/transport/plans', '차량 등록'],
  [`/center/A1/lesson/1/attendance/admin?date=${lessonDay}`, '메모'],
  ['/center/A1/extensions/rank-exams/1', '이어서 채점'],
  ['/center/A1/extensions/inventory', '물품 등록'],
]

async function typeEverywhere(page: Page, form: Locator) {
  const fields = form.getByRole('textbox', { disabled: false })
  await fields.first().waitFor()
  const buttons = form.locator('[data-slot=footer] button')
  for (const field of await fields.all()) {
    // Scroll to the field and tap it, as people do.
    await field.evaluate((element) => element.scrollIntoView({ block: 'center' }))
    await field.tap()
    await page.keyboard.insertText('1')
    await expect.poll(() => isInSight(field), String(field)).toBe(true)
    for (const button of await buttons.all()) expect(await isInSight(button)).toBe(true)
    await field.blur()
  }
}

for (const { held, viewport, covered } of [
  { held: 'upright', viewport: { width: 360, height: 640 }, covered: 310 },
  { held: 'sideways', viewport: { width: 844, height: 340 }, covered: 190 },
])
  test.describe(() => {
    test.use({ viewport })
    test(`the field in use stays visible above the keyboard of a phone held ${held}`, async ({ page }) => {
      page.on('dialog', (question) => question.accept())
      await emulateKeyboard(page, { covered })
      for (const [address, ...buttons] of FORMS) {
        await openAs(page, 'owner', address)
        for (const name of buttons) await page.getByRole('button', { name }).first().tap()
        const opened = page.getByRole('dialog').or(page.getByRole('form', { name: /채점$/ }))
        await typeEverywhere(page, buttons.length ? opened : page.locator('[data-page-area]'))
      }
    })
  })

test.describe(() => {
  test.use({ viewport: { width: 390, height: 844 } })
  test('the layout follows an iPhone that scrolls its window, and its buttons return when the keyboard closes', async ({
    page,
  }) => {
    await emulateKeyboard(page, { covered: 514, moved: 200 })
    await openAs(page, 'owner', '/center/A1/member/create')
    const save = page.getByRole('button', { name: '저장', exact: true })
    const phone = page.getByRole('textbox', { name: '전화번호' })
    await phone.tap()
    await expect.poll(() => isInSight(phone)).toBe(true)
    expect(await isInSight(page.getByRole('navigation', { name: '현재 위치' }))).toBe(true)
    await phone.blur()
    await expect.poll(() => isInSight(save)).toBe(true)
  })

  test('a choice opens without the keyboard, which only free text needs', async ({ page }) => {
    await emulateKeyboard(page, { covered: 514 })
    await openAs(page, 'owner', '/center/A1/payment/create')
    const method = page.getByRole('combobox', { name: '납부 방법' })
    const typing = page.locator('html[data-typing]')
    await method.tap()
    await page.getByRole('option', { name: '카드' }).tap()
    await expect(method).toHaveValue('카드')
    await expect(typing).toHaveCount(0)
    await method.tap()
    await page.getByRole('option', { name: '직접 입력' }).tap()
    await expect(typing).toHaveCount(1)
    await page.keyboard.type('상품권')
    await expect(method).toHaveValue('상품권')
  })
})
