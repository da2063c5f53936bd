import { PDFDocument } from '@cantoo/pdf-lib'
import { readFile } from 'node:fs/promises'
import { pdf as samplePdf } from '../local-server/tables/extensions'
import { expect, test } from './server.ts'

test('a second window shows a match to the audience', async ({ page }) => {
  await page.goto('/utilities/match-scoreboard')
  await page.getByRole('textbox', { name: '청 선수' }).fill('김하은')
  await page.getByRole('radio', { name: '상하형' }).click()
  await page.getByRole('button', { name: '점수판 열기' }).click()
  await page.getByRole('button', { name: '화면 보기' }).click()
  const [display] = await Promise.all([
    page.waitForEvent('popup'),
    page.getByRole('menuitem', { name: /별도 창 전광판/ }).click(),
  ])
  await display.setViewportSize({ width: 844, height: 390 })
  await expect(display.getByText('시작 대기')).toBeVisible()

  await page.getByRole('button', { name: '시작', exact: true }).click()
  await page.getByRole('button', { name: '청 김하은 점수 +2' }).click()
  await expect(display.getByLabel('청 점수 2')).toBeVisible()
  await expect(display.getByLabel('홍 점수 0')).toBeInViewport({ ratio: 1 })
  await expect(display.getByText('경기 중')).toBeVisible()
  await page.keyboard.press('Space')
  await expect(display.getByText('일시 정지')).toBeVisible()
  await expect(display.getByLabel('청 점수 2')).toBeVisible()

  await page.getByRole('button', { name: '경기 종료' }).click()
  await page.getByRole('button', { name: '종료', exact: true }).click()
  await expect(display.getByText('김하은 승')).toBeInViewport({ ratio: 1 })
  await page.getByRole('button', { name: '새 경기' }).click()
  const closed = display.waitForEvent('close')
  await page.getByRole('dialog').getByRole('button', { name: '새 경기' }).click()
  await closed
})

test('a phone that shows the scoreboard keeps a way back', async ({ browser, baseURL }) => {
  const phone = await browser.newContext({
    baseURL,
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
  })
  const page = await phone.newPage()
  await page.goto('/utilities/match-scoreboard')
  await page.getByRole('button', { name: '점수판 열기' }).tap()
  for (const leave of [
    () => page.getByRole('button', { name: '전체 화면 닫기' }).tap(),
    () => page.goBack(),
  ]) {
    await page.getByRole('button', { name: '화면 보기' }).tap()
    await page.getByRole('menuitem', { name: /현재 화면을 전광판으로/ }).tap()
    await expect(page.getByRole('button', { name: '단축키 보기' })).toBeHidden()
    await leave()
    await expect(page.getByRole('button', { name: '단축키 보기' })).toBeVisible()
  }
  await phone.close()
})

test('two thumbs that tap at the same moment score for both sides', async ({ browser, baseURL }) => {
  const tablet = await browser.newContext({
    baseURL,
    viewport: { width: 1180, height: 820 },
    isMobile: true,
    hasTouch: true,
  })
  const page = await tablet.newPage()
  await page.goto('/utilities/match-scoreboard')
  await page.getByRole('button', { name: '점수판 열기' }).tap()
  await page.getByRole('button', { name: '시작', exact: true }).tap()
  const [blue, red] = [
    page.getByRole('button', { name: /^청.*\+1$/ }),
    page.getByRole('button', { name: /^홍.*\+2$/ }),
  ]
  const fingers = await tablet.newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    fingers.send('Input.dispatchTouchEvent', { type, touchPoints })
  const places = await Promise.all(
    [blue, red].map(async (button, id) => {
      const { x, y } = (await button.boundingBox())!
      return { x: x + 20, y: y + 20, id }
    }),
  )
  await touch('touchStart', places.slice(0, 1))
  await touch('touchStart', places)
  await touch('touchEnd', [])
  await expect(page.getByLabel('홍 점수 2')).toBeVisible()
  await blue.tap()
  await expect(page.getByLabel('청 점수 2')).toBeVisible()

  // Two fingers on one button score once.
  const [first] = places as [(typeof places)[0]]
  await touch('touchStart', [first, { ...first, x: first.x + 10, id: 1 }])
  await touch('touchEnd', [])
  await expect(page.getByLabel('청 점수 3')).toBeVisible()

  // Fingers that have left their buttons score nothing.
  await touch('touchStart', places)
  await touch(
    'touchMove',
    places.map(({ x, y, id }) => ({ x, y: y - 100, id })),
  )
  await touch('touchEnd', [])
  await expect(page.getByLabel('청 점수 3')).toBeVisible()
  await expect(page.getByLabel('홍 점수 2')).toBeVisible()
  await tablet.close()
})

async function pdf(name: string, widths: number[]) {
  const document = await PDFDocument.create()
  for (const width of widths) document.addPage([width, 300])
  return { name, mimeType: 'application/pdf', buffer: Buffer.from(await document.save()) }
}

test('two PDFs are merged without a connection', async ({ page, context }) => {
  await page.goto('/utilities/pdf-organizer')
  const chooser = page.waitForEvent('filechooser')
  const pending = new Set()
  page.on('request', (request) => pending.add(request))
  page.on('requestfinished', (request) => pending.delete(request))
  const lastTools = page.waitForRequest(/\.wasm$/)
  await page.getByRole('button', { name: 'PDF 선택' }).click()
  await lastTools
  await expect.poll(() => pending.size).toBe(0)
  await context.setOffline(true)
  await (await chooser).setFiles([await pdf('a.pdf', [201, 202]), await pdf('b.pdf', [203])])
  await page.getByRole('checkbox', { name: 'a.pdf 1페이지 선택' }).click()
  await page.getByRole('button', { name: 'b.pdf 1페이지 앞으로' }).click()
  await page.getByRole('button', { name: 'PDF 만들기' }).click()

  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: 'PDF 다운로드' }).click()
  const merged = await PDFDocument.load(await readFile(await (await download).path()))
  expect(merged.getPages().map((one) => one.getWidth())).toEqual([203, 202])
})

test('reports viewer files that failed to load, instead of blaming the PDF or showing it blank', async ({
  page,
}) => {
  const contract = {
    name: '계약서.pdf',
    mimeType: 'application/pdf',
    buffer: Buffer.from(await samplePdf('근로계약서').arrayBuffer()),
  }
  const add = () => page.locator('input[type=file]').setInputFiles(contract)
  const [worker, koreanLetters] = [/pdf\.worker[^?]*$/, /UniKS-UTF16-H[^?]*$/]
  await page.goto('/utilities/pdf-organizer')
  await page.route(worker, (route) => route.abort())
  await add()
  await expect(page.getByText('인터넷 연결을 확인하고 다시 시도해 주세요.')).toBeVisible()

  await page.unroute(worker)
  await page.route(koreanLetters, (route) => route.abort())
  await add()
  await expect(page.getByText('미리보기를 표시하지 못했습니다.')).toBeVisible()
  await page.getByRole('button', { name: 'PDF 만들기' }).click()
  await expect(page.getByText('PDF를 만들지 못했습니다. 다시 시도해 주세요.')).toBeVisible()

  await page.unroute(koreanLetters)
  await page.getByRole('button', { name: 'PDF 만들기' }).click()
  await expect(page.getByRole('button', { name: 'PDF 다운로드' })).toBeVisible()
})

test('a file with a long name keeps the page as wide as the phone', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 844 })
  const name = '이름이긴파일'.repeat(7)
  const photo = Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==',
    'base64',
  )
  for (const [address, file] of [
    ['pdf-organizer', await pdf(`${name}.pdf`, [200])],
    ['photo-editor', { name: `${name}.png`, mimeType: 'image/png', buffer: photo }],
  ] as const) {
    await page.goto(`/utilities/${address}`)
    await page.locator('input[type=file]').setInputFiles(file)
    await expect(page.getByText(file.name, { exact: true }).first()).toBeVisible()
    const main = page.getByRole('main')
    expect(await main.evaluate((area) => area.scrollWidth - area.clientWidth)).toBe(0)
  }
})

test('draws again and again with one key', async ({ page }) => {
  await page.goto('/utilities/random-draw')
  await page.getByRole('textbox').fill('김하은\n박서준\n이도윤')
  await page.getByRole('button', { name: '추첨 준비하기' }).click()
  for (const round of [1, 2]) {
    await page.keyboard.press('Enter')
    await expect(page.getByText(`${round}회 추첨 결과`)).toBeVisible()
    await expect(page.getByRole('button', { name: '다음 추첨하기' })).toBeEnabled()
  }
})
