import { daysLater, todayInSeoul } from '../src/utils/dates'
import { expect, test } from './server'
import { openAs } from './signIn'

test('sends a message to selected members, keeps the refused recipients, and schedules the next message', async ({
  page,
}) => {
  await openAs(page, 'owner', '/center/A1/member')
  await page.getByRole('checkbox', { name: '현재 페이지 전체 선택' }).check()
  await page.getByRole('button', { name: '일괄 처리' }).click()
  await page.getByRole('menuitem', { name: '문자 보내기' }).click()
  await expect(page.getByText(/^20 \/ 1000$|^19 \/ 1000$/)).toBeVisible()

  const number = page.getByLabel('전화번호 직접 입력')
  await number.fill('010-0000-0009')
  await number.press('Enter')
  const message = page.getByLabel('메시지')
  await message.fill('발표회가 토요일 오전 10시에 시작합니다.')
  await expect(page.getByText('SMS', { exact: true })).toBeVisible()
  await message.pressSequentially(' 준비물을 꼭 챙겨 주시고, 10분 전까지 도착해 주세요.')
  await expect(page.getByText('LMS', { exact: true })).toBeVisible()
  await page.getByRole('button', { name: '발송', exact: true }).dblclick()
  await expect(page.getByText(/^발송 접수 (19|20)건, 실패 1건입니다/)).toBeVisible()
  await expect(page.getByText('1 / 1000')).toBeVisible()

  await page.getByRole('button', { name: '010-0000-0009 삭제' }).click()
  await page.getByRole('button', { name: '전화번호 선택' }).click()
  await page.getByLabel('이름 또는 전화번호 검색').fill('정하린')
  await page.getByRole('button', { name: /^정하린/ }).click()
  await page.getByRole('button', { name: '추가 (1)' }).dblclick()
  await page.getByRole('radio', { name: '예약' }).check()
  const tomorrow = daysLater(todayInSeoul(), 1)
  await page.getByRole('group', { name: '예약 날짜/시간' }).getByRole('spinbutton').first().click()
  await page.keyboard.type(`${tomorrow.replaceAll('-', '')}0930`)
  await page.getByRole('button', { name: '예약', exact: true }).dblclick()

  const row = page.getByRole('row', { name: /정하린/ })
  await expect(row).toHaveCount(1)
  await expect(row).toContainText('09:30')
  await row.getByRole('button', { name: '지금 보내기' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '지금 보내기' }).dblclick()
  await expect(row).toHaveCount(0)
  await page.getByRole('button', { name: '더보기', exact: true }).click()
  await page.getByRole('menuitem', { name: '발송 내역' }).click()
  await page.getByRole('dialog').getByRole('textbox', { name: '검색' }).fill('정하린')
  await expect(page.getByRole('dialog').getByRole('row', { name: /발표회가 토요일/ })).toHaveCount(1)
})
