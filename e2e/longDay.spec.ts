import { expect, test } from './server'
import { openAs } from './signIn'

test('lists that were left go out of memory, whatever was opened on them', async ({ page }) => {
  await openAs(page, 'owner', '/center/A1/member')
  const devtools = await page.context().newCDPSession(page)
  const countElements = async () => {
    await devtools.send('HeapProfiler.collectGarbage')
    return (await devtools.send('Memory.getDOMCounters')).nodes
  }
  const dialog = page.getByRole('dialog')
  async function closeDialog() {
    await dialog.waitFor()
    await page.keyboard.press('Escape')
    await dialog.waitFor({ state: 'detached' })
  }
  async function visitLists() {
    await page.getByRole('link', { name: '회원', exact: true }).click()
    await page.getByRole('button', { name: /^정렬/ }).click()
    await closeDialog()
    await page.getByRole('button', { name: '더보기' }).click()
    await page.getByRole('menuitem', { name: '생일자 보기' }).click()
    await closeDialog()
    await page.getByRole('link', { name: '직원' }).click()
    await page.getByRole('button', { name: /^정렬/ }).click()
    await closeDialog()
  }
  await visitLists()
  const before = await countElements()
  for (let visit = 0; visit < 6; visit++) await visitLists()
  // One list alone has more.
  expect((await countElements()) - before).toBeLessThan(1000)
})
