import { filterBy } from './filterBy'
import { expect, test } from './server'
import { openAs } from './signIn'

test('the reports of a month are created together, written, printed, and read by a family', async ({
  page,
  browser,
}) => {
  await openAs(page, 'owner', '/center/A1/extensions/member-reports/new?lesson_context=2')
  await page.getByLabel('리포트 제목').fill('겨울 리포트')
  await page.getByRole('button', { name: /^\d+명 리포트 만들기$/ }).dblclick()
  await expect(page.getByRole('heading', { name: '겨울 리포트' })).toBeVisible()
  const total = Number((await page.getByText(/총 \d+명/).textContent())!.match(/\d+/)![0])

  await filterBy(page, '작성 상태', '작성 중')
  await page.getByRole('textbox', { name: '회원명·회원번호 검색' }).fill('101')
  await page.getByRole('row', { name: '1015' }).getByRole('button', { name: '정도윤' }).click()
  const editor = page.getByRole('dialog', { name: / 리포트$/ })
  await editor.getByLabel('선생님 총평').fill('발차기가 높아졌어요.')
  await editor.getByRole('button', { name: '저장하고 다음 회원' }).dblclick()
  await expect(page.getByRole('dialog', { name: '정도윤 리포트' })).toHaveCount(0)
  await expect(editor.getByLabel('선생님 총평')).toHaveValue('')
  await editor.getByRole('button', { name: '취소' }).click()

  await filterBy(page, '작성 상태', '전체 상태')
  await page.getByRole('textbox', { name: '회원명·회원번호 검색' }).fill('')
  await page.getByRole('button', { name: '검색 결과 전체 선택' }).click()
  await expect(page.getByText(`선택 ${total}명`)).toBeVisible()
  const act = async (name: string) => {
    await page.getByRole('button', { name: '일괄 처리' }).click()
    await page.getByRole('menuitem', { name }).click()
  }
  await act('PDF·인쇄')
  // A browser without a PDF viewer downloads the file instead of showing it.
  const printed = page
    .waitForEvent('popup')
    .then((popup) => Promise.any([popup.waitForEvent('download'), popup.waitForURL(/^blob:/)]))
  await page.getByRole('button', { name: 'PDF 열기·인쇄' }).click()
  await printed
  await page.getByRole('dialog').getByRole('button', { name: '취소' }).click()

  // Only finished reports can be published.
  await page.getByRole('button', { name: '선택 해제' }).click()
  await filterBy(page, '작성 상태', '작성 완료')
  await page.getByRole('button', { name: '검색 결과 전체 선택' }).click()
  await expect(page.getByText('선택 1명')).toBeVisible()
  await act('리포트 공개')
  await page.getByRole('dialog').getByRole('button', { name: '공개', exact: true }).click()
  await expect(page.getByText('공개 1명')).toBeVisible()

  const phone = await browser.newPage({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
  })
  await openAs(phone, 'member', '/center/A1/member-reports?member=15')
  await phone.getByRole('button', { name: '겨울 리포트' }).tap()
  await expect(phone.getByRole('article').filter({ hasText: '발차기가 높아졌어요.' })).toBeVisible()
  const file = phone.waitForEvent('download')
  await phone.getByRole('button', { name: 'PDF 저장' }).tap()
  expect((await file).suggestedFilename()).toBe('정도윤-겨울 리포트.pdf')
})
