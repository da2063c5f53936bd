import type { Page } from '@playwright/test'
import { PIN, startKiosk } from './kiosk'
import { expect, test } from './server'
import { enterAccount, openAs, signIn } from './signIn'

const isLocked = (page: Page) =>
  expect(page.getByRole('heading', { name: '번호 입력 출결 실행 중' })).toBeVisible()

test('nobody gets past a running kiosk without its PIN, and the PIN unlocks every window', async ({
  page,
  context,
}) => {
  await openAs(page, 'owner', '/center/A1/member')
  await page.getByRole('link', { name: '수업', exact: true }).first().click()
  const kiosk = await startKiosk(page)
  await isLocked(page)
  const kept = await page.evaluate(() => JSON.stringify([{ ...localStorage }, { ...sessionStorage }]))
  expect(kept).not.toContain(PIN)

  for (const window of [kiosk, page]) {
    await expect
      .poll(() => window.evaluate(async () => !!(await navigator.serviceWorker.getRegistration())))
      .toBe(true)
    // Simulate the message that the service worker sends to a page when somebody taps a notification.
    await window.evaluate(() => {
      const data = { type: 'ORVENA_OPEN_INBOX' }
      navigator.serviceWorker.dispatchEvent(new MessageEvent('message', { data }))
    })
  }
  await kiosk.getByRole('button', { name: '닫기' }).waitFor()

  await page.keyboard.press('F1')
  await page.goBack()
  await isLocked(page)
  await page.reload()
  await isLocked(page)
  for (const address of ['/center/A1/member', '/center/a1%20/member', '/select-center']) {
    await page.goto(address)
    await isLocked(page)
  }

  // A card reader types like a keyboard; its Enter presses no button.
  await kiosk.getByRole('button', { name: '닫기' }).focus()
  await kiosk.keyboard.press('F1')
  await kiosk.keyboard.type('0000\n')
  await expect(kiosk.getByRole('status')).toContainText('등록되지 않은 번호입니다.')
  await kiosk.getByRole('button', { name: '닫기' }).click()
  await kiosk.getByLabel('관리자 PIN').fill(PIN)
  const closed = kiosk.waitForEvent('close')
  await kiosk.keyboard.press('Enter')
  await closed
  await expect(page).toHaveURL(/\/center\/A1\/dashboard$/)
  expect(context.pages()).toEqual([page])
})

test('a colleague is told that signing in ends a kiosk, and the kiosk says so and how to start it again', async ({
  page,
  context,
  server,
}) => {
  await page.goto('/center/A1/lesson')
  await enterAccount(page, 'owner')
  const kiosk = await startKiosk(page)
  await expect(kiosk.getByRole('button', { name: '닫기' })).toBeVisible()
  const other = await context.newPage()
  await other.goto('/')
  await expect(other.getByText('다른 계정으로 로그인하면 종료됩니다.')).toBeVisible()
  await signIn(other, 'staff')

  // The kiosk's own token runs out, and the browser's session is the colleague's by now.
  server.world.now = new Date(Date.now() + 16 * 60_000)
  await kiosk.keyboard.type('1012\n')
  await expect(kiosk.getByText('번호입력 출결이 종료되었습니다.')).toBeVisible()
  await expect(kiosk.getByText('다른 계정으로 로그인하면 종료됩니다.')).toHaveCount(0)
  await enterAccount(kiosk, 'owner')
  await expect(kiosk.getByRole('article', { name: '초등부' })).toBeVisible()
})

test('digits typed with both thumbs appear once, in the order in which the thumbs came down', async ({
  page,
}) => {
  await page.goto('/center/A1/lesson')
  await enterAccount(page, 'owner')
  const kiosk = await startKiosk(page)
  const fingers = await kiosk.context().newCDPSession(kiosk)
  // The browser itself has the machine's time.
  let timestamp = (performance.timeOrigin + performance.now()) / 1000
  const touch = (type: 'touchStart' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    fingers.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp: (timestamp += 0.05) })
  const key = (name: string) => kiosk.getByRole('button', { name, exact: true })
  const placeOf = async (name: string, id: number) => {
    const { x, y } = (await key(name).boundingBox())!
    return { x: x + 20, y: y + 20, id }
  }
  const one = await placeOf('1', 1)
  const zero = await placeOf('0', 2)
  const two = await placeOf('2', 3)
  const record = await placeOf('출석하기', 4)

  await touch('touchStart', one)
  await touch('touchStart', one, zero)
  await touch('touchEnd', zero)
  await touch('touchEnd', one)
  await key('1').click()

  // A hand rests on the screen meanwhile.
  await touch('touchStart', zero)
  timestamp += 1
  await touch('touchStart', zero, two)
  await touch('touchStart', zero, two, record)
  await touch('touchEnd', record)
  await touch('touchEnd', two)
  await touch('touchEnd', zero)
  await expect(kiosk.getByRole('status')).toContainText('정하린님은 이 수업에 등록되어 있지 않습니다.')
  await expect(kiosk.getByRole('group', { name: '회원 번호 입력' })).toHaveText('1012•')
})
