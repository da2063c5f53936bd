import { expect } from '@playwright/test'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { readFile } from 'node:fs/promises'
import { test } from './desktop'
import { signIn } from './signIn'

test('stays signed in over a restart, and jumps to a screen from the context menu', async ({ desktop }) => {
  await signIn(await desktop.start())
  await desktop.quit()

  const page = await desktop.start()
  await expect(page).toHaveURL(/#\/center\/A1\//)
  await page.mouse.click(700, 500, { button: 'right' })
  await page.getByRole('menuitem', { name: '빠른 이동' }).hover()
  await page.getByRole('menuitem', { name: '직원' }).first().hover()
  await page.getByRole('menuitem', { name: '직원 목록' }).click()
  await expect(page).toHaveURL(/#\/center\/A1\/staff$/)
})

test('prints Korean on A4 and leaves no file behind', async ({ desktop }) => {
  const page = await desktop.start()
  await page.evaluate(() => (document.body.innerHTML = '<p style="margin: 0">회원 명단</p>'))
  const print = () => page.evaluate(() => window.desktopBridge!.print())
  expect(await print()).toEqual({ success: true, reused: false })
  expect(await print()).toEqual({ success: true, reused: true })

  const [file, ...others] = await desktop.printed()
  expect(others).toEqual([])
  const pdf = await getDocument({ data: new Uint8Array(await readFile(file!)) }).promise
  const sheet = await pdf.getPage(1)
  const words = (await sheet.getTextContent()).items.filter((item) => 'str' in item)
  const millimetres = (points: number) => Math.round((points / 72) * 25.4)
  expect([pdf.numPages, ...sheet.view.map(millimetres)]).toEqual([1, 0, 0, 210, 297])
  expect(words.map((word) => word.str).join('')).toBe('회원 명단')
  expect(millimetres(words[0]!.transform[4])).toBe(10)

  await desktop.quit()
  expect(await desktop.printed()).toEqual([])
})

test('shows the client and nothing else', async ({ desktop }) => {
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

  expect(page.url()).toBe(address)
  expect(page.context().pages()).toHaveLength(1)
})
