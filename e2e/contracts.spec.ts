import type { Page } from '@playwright/test'
import { pdf } from '../local-server/tables/extensions'
import { expect, test } from './server'
import { enterAccount, openAs } from './signIn'

/** Opens every page of the contract, and signs with mouse or finger. */
async function readAndSign(page: Page, pages: number) {
  for (let number = 1; number < pages; number++) {
    await expect(page.getByText(`${number} / ${pages}쪽`)).toBeVisible()
    await page.getByRole('button', { name: 'PDF 다음 페이지' }).click()
  }
  await expect(page.getByText('모든 페이지를 열었습니다.')).toBeVisible()
  for (const box of await page.getByRole('checkbox').all()) await box.check()
  const pad = page.getByRole('application', { name: /^서명 영역/ })
  await pad.scrollIntoViewIfNeeded()
  const { x, y } = (await pad.boundingBox())!
  await page.mouse.move(x + 30, y + 30)
  await page.mouse.down()
  await page.mouse.move(x + 150, y + 70, { steps: 5 })
  await page.mouse.up()
}

test('a contract is signed by the employer, then on a phone by the employee, and both keep it', async ({
  page,
  browser,
}) => {
  await openAs(page, 'owner', '/center/A1/extensions/contracts/new?staff=2')
  await page.getByText('계정을 선택해 주세요').click()
  await page.getByRole('option', { name: '이직원 · staff' }).click()
  await page.getByLabel('사업주 측 서명자 이름').fill('김대표')
  const buffer = Buffer.from(
    await pdf('근로계약서', { pages: 2, lines: ['근무 장소', '임금'] }).arrayBuffer(),
  )
  await page
    .locator('input[type=file]')
    .setInputFiles({ name: '계약.pdf', mimeType: 'application/pdf', buffer })
  await page.getByRole('button', { name: '저장하고 내용 확인' }).dblclick()

  const contract = page.getByRole('dialog', { name: '근로계약 내역' })
  await expect(contract.getByText('서명 전 2쪽을 모두 열어 확인해 주세요.')).toBeVisible()
  await readAndSign(page, 2)
  await contract.getByLabel('사업주 측 현재 계정 비밀번호').fill('orvena')
  await contract.getByRole('button', { name: '서명 링크 만들기' }).dblclick()
  const link = await contract.getByLabel('직원 서명 링크').inputValue()

  const phone = await browser.newPage({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
  })
  await phone.goto(link)
  await enterAccount(phone, 'staff')
  await phone.getByLabel('서명할 직원 본인 이름').fill('이직원')
  await readAndSign(phone, 2)
  await phone.getByLabel('직원 현재 계정 비밀번호').fill('orvena')
  await phone.getByRole('button', { name: '서명하고 계약 체결' }).tap()
  await expect(phone.getByText('근로계약 체결이 완료되었습니다.')).toBeVisible()
  const copy = phone.waitForEvent('download')
  await phone.getByRole('button', { name: '체결 완료본 다운로드' }).tap()
  expect((await copy).suggestedFilename()).toBe('이직원 근로계약_체결완료본.pdf')

  await page.reload()
  await expect(contract.getByText('양쪽의 서명이 완료되었습니다.')).toBeVisible()
  await expect(contract.getByText(/직원 완료본 내려받기 요청 \d{4}\./)).toBeVisible()
})
