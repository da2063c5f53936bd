import { pressAgain } from './pressAgain'
import { expect, test } from './server'
import { openAs } from './signIn'

test('certificates are issued only once although the window closes before the response, and one is corrected', async ({
  page,
}) => {
  const base = '/center/A1/extensions/certificates'
  await openAs(page, 'owner', base)
  await page.getByRole('link', { name: '상장·수료증 발급' }).click()
  await page.getByRole('button', { name: /^문구 예시/ }).click()
  await page.getByRole('button', { name: /^과정 수료증/ }).click()
  await page.getByLabel('과정명').fill('겨울 특강')
  await page.getByRole('button', { name: '대상자 선택' }).last().dblclick()
  // Former members on the page aren't selected. Finding them takes a request.
  await page.getByRole('button', { name: '현재 페이지 선택' }).click()
  await expect(page.getByText(/^[1-9]\d*명 선택/)).toBeVisible()
  await page.getByRole('button', { name: /^이름 직접 입력/ }).click()
  await page.getByLabel('외부 대상자 이름').fill('박보호\n이보호')
  // By key: while the fields unfold, the button may move away between the two halves of a click.
  const add = page.getByRole('button', { name: '이름 추가' })
  await expect(add).toBeEnabled()
  await add.press('Enter')
  await page.getByRole('button', { name: '발급 내용 확인' }).click()
  await page.getByLabel('발급 묶음 이름').fill('겨울 수료식')
  await pressAgain(page.getByRole('button', { name: '발급', exact: true }))
  // Some of these members already got a certificate last year.
  await page.getByLabel('기존 내역을 확인했고 새 발급을 진행합니다.').check()

  // The request arrives, but its response is lost.
  await page.route('**/certificates/batches/', async (route) => {
    await route.fetch()
    await route.abort()
  })
  const issue = page.getByRole('button', { name: /명 발급 확정$/ })
  const people = parseInt(await issue.innerText())
  await issue.dblclick()
  await expect(page.getByRole('dialog').getByText('처리 결과를 확인하지 못했습니다.')).toBeVisible()
  await page.unroute('**/certificates/batches/')
  await page.goto(`${base}/issue`)
  await page.getByRole('button', { name: '임시 저장 (1)' }).click()
  await page.getByRole('button', { name: /^겨울 수료식/ }).click()
  await page.getByRole('button', { name: '발급 요청 확인' }).click()
  await page.getByRole('button', { name: /명 발급 확정$/ }).click()

  await page.getByRole('button', { name: '실패한 발급 다시 시도' }).click()
  await expect(page.getByRole('heading', { name: '발급 처리가 완료되었습니다' })).toBeVisible()
  const file = page.waitForEvent('download')
  await page.getByRole('button', { name: '완료된 PDF 내려받기' }).click()
  expect((await file).suggestedFilename()).toBe('겨울 수료식.pdf')

  await page.getByRole('button', { name: '발급 내역 보기' }).click()
  await expect(page.getByText(`총 ${24 + people}건`)).toBeVisible()
  await page.getByRole('button', { name: '이보호' }).click()
  await page.getByRole('button', { name: '정정 발급' }).click()
  await page.getByLabel('정정 이유').fill('이름이 잘못됨')
  await page.getByRole('button', { name: /^개별 내용 수정/ }).click()
  await page.getByLabel('1. 표시 이름').fill('이보화')
  await page.getByRole('button', { name: '발급', exact: true }).click()
  await page.getByRole('button', { name: '1명 발급 확정' }).click()
  await expect(page.getByRole('heading', { name: '발급 처리가 완료되었습니다' })).toBeVisible()
  await page.getByRole('button', { name: '발급 내역 보기' }).click()
  await expect(page.getByRole('row', { name: '이보호' })).toContainText('정정')
})

test('a certificate that was begun from the list is not lost without a question', async ({
  page,
  server,
}) => {
  await openAs(page, 'owner', '/center/A1/extensions')
  await page.getByRole('button', { name: /^상장·수료증.*열기/ }).click()
  await page.getByRole('link', { name: '상장·수료증 발급' }).click()
  server.world.faults = [{ route: 'POST /certificates/drafts/', status: 403, times: Infinity }]
  await page.getByLabel('상장 제목').fill('감사장')
  await page.goBack()
  await page.getByRole('button', { name: '계속 작성' }).click()
  await expect(page.getByLabel('상장 제목')).toHaveValue('감사장')
  await page.goBack()
  await page.getByRole('button', { name: '나가기' }).click()
  await expect(page.getByText('총 24건')).toBeVisible()
})

test('people can leave a certificate without saving when their session has ended', async ({
  page,
  server,
}) => {
  await openAs(page, 'owner', '/center/A1/extensions/certificates')
  await page.getByRole('link', { name: '상장·수료증 발급' }).click()
  server.world.faults = ['POST /certificates/drafts/', 'POST /user/refresh/'].map((route) => ({
    route,
    status: 401,
    times: Infinity,
  }))
  await page.getByLabel('상장 제목').fill('감사장')
  await page.goBack()
  await page.getByRole('button', { name: '저장하지 않고 나가기' }).click()
  await page.getByRole('link', { name: '회원가입' }).hover()
  await expect(page).toHaveURL(/\/login/)
})
