import { expect } from '@playwright/test'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { readFile } from 'node:fs/promises'
import { test, type Desktop } from './desktop'
import { signIn, signOut } from './signIn'

test('stays signed in after a restart, opens a list from the menu and prints all of it', async ({
  desktop,
}) => {
  // The test starts the whole application twice.
  test.slow()
  await desktop.leavePdf()
  await signIn(await desktop.start(), 'owner', { remembered: true })
  await expect.poll(() => desktop.printed()).toEqual([])
  await desktop.quit()

  const page = await desktop.start()
  await expect(page).toHaveURL(/#\/center\/A1\//)
  await page.mouse.click(700, 500, { button: 'right' })
  await page.getByRole('menuitem', { name: '빠른 이동' }).hover()
  await page.getByRole('menuitem', { name: '회원' }).first().hover()
  await page.getByRole('menuitem', { name: '회원 목록' }).click()
  await expect(page).toHaveURL(/#\/center\/A1\/member$/)

  const names = page.locator('td[data-cell=name]')
  await names.last().waitFor()
  const lastName = (await names.last().innerText()).trim()
  await page.keyboard.press('Control+p')
  await expect(async () => expect((await readPdf(desktop)).text).toContain(lastName)).toPass()
  const { text } = await readPdf(desktop)
  expect(text).toContain('이용중')
  expect(text).not.toMatch(/일시중지|회원 등록/)

  // Signing out closes the preview window and deletes its file.
  await signOut(page)
  await page.getByLabel('아이디').waitFor()
  await expect.poll(() => desktop.printed()).toEqual([])
})

test('prints Korean on A4 and leaves no file behind', async ({ desktop }) => {
  const page = await desktop.start()
  await page.evaluate(() => (document.body.innerHTML = '<p style="margin: 0">회원 명단</p>'))
  const print = () => page.evaluate(() => window.desktopBridge!.print())
  expect(await print()).toEqual({ success: true, reused: false })
  expect(await readPdf(desktop)).toEqual({ pages: 1, millimetres: [210, 297], left: 10, text: '회원 명단' })
  // Printing again updates the open preview.
  await page.evaluate(() => (document.body.innerHTML = '수업 명단'))
  expect(await print()).toEqual({ success: true, reused: true })
  expect(await readPdf(desktop)).toMatchObject({ text: '수업 명단' })

  await desktop.quit()
  expect(await desktop.printed()).toEqual([])
})

test('asks before unsaved input is lost, and keeps the whole page reachable after zooming', async ({
  desktop,
}) => {
  const page = await desktop.start()
  await signIn(page)
  await page.evaluate(() => (location.hash = '/center/A1/member/create'))
  const name = page.getByRole('textbox', { name: '이름' })
  await name.fill('윤새별')
  for (const answer of ['dismiss', 'accept'] as const) {
    const asked = page.waitForEvent('dialog')
    page.once('dialog', (question) => question[answer]())
    await page.keyboard.press('F5')
    expect((await asked).type()).toBe('beforeunload')
    await expect(name).toHaveValue(answer === 'accept' ? '' : '윤새별')
  }

  const height = () => page.evaluate(() => innerHeight)
  const before = await height()
  await page.keyboard.press('Control+=')
  await page.keyboard.press('Control+=')
  await expect.poll(height).toBe(Math.round(before / 1.2))
  await expect(page.getByRole('button', { name: '저장', exact: true })).toBeInViewport({ ratio: 1 })
})

test("shows only the client's pages", async ({ desktop }) => {
  const page = await desktop.start()
  await page.getByLabel('아이디').waitFor()
  const address = page.url()

  expect(await page.evaluate(() => window.open('https://example.com/window'))).toBeNull()
  expect(await page.evaluate(() => window.open(''))).toBeNull()
  for (const link of ['https://example.com/link', 'mailto:a@example.com', 'data:text/html,x'])
    await page.evaluate((url) => {
      location.href = url
    }, link)
  await page.evaluate(() => window.desktopBridge!.openExternal('HTTPS://example.com/asked'))
  await expect
    .poll(async () => (await desktop.opened()).sort())
    .toEqual([
      'HTTPS://example.com/asked',
      'https://example.com/link',
      'https://example.com/window',
      'mailto:a@example.com',
    ])
  const refused = page.evaluate(() => window.desktopBridge!.openExternal('file:///etc/passwd'))
  await expect(refused).rejects.toThrow('허용되지 않은 주소입니다.')

  const marked = '<img src="x:" onerror="document.title = `foreign`" data-failed>'
  await page.evaluate(async (html) => {
    document.body.insertAdjacentHTML('beforeend', html)
    await new Promise((failed) => document.querySelector('[data-failed]')!.addEventListener('error', failed))
  }, marked)
  expect(await page.title()).not.toBe('foreign')

  expect(page.url()).toBe(address)
  expect(page.context().pages()).toHaveLength(1)
})

/** Reads the printed file. Returns its text, and in millimetres the size of the first sheet and the text's left margin. */
async function readPdf(desktop: Desktop) {
  const [file] = await desktop.printed()
  const pdf = await getDocument({ data: new Uint8Array(await readFile(file!)) }).promise
  const sheets = await Promise.all(Array.from({ length: pdf.numPages }, (_, i) => pdf.getPage(i + 1)))
  const contents = await Promise.all(sheets.map((sheet) => sheet.getTextContent()))
  const words = contents.flatMap(({ items }) => items.filter((item) => 'str' in item))
  const millimetres = (points: number) => Math.round((points / 72) * 25.4)
  return {
    pages: pdf.numPages,
    millimetres: sheets[0]!.view.slice(2).map(millimetres),
    left: millimetres(words[0]!.transform[4]),
    text: words.map((word) => word.str).join(''),
  }
}
