import type { Page } from '@playwright/test'
import type { World } from '../local-server/core/world'
import { formRequests } from '../local-server/tables/documentForms'
import { members } from '../local-server/tables/members'
import { prospects } from '../local-server/tables/prospects'
import { expect, test } from './server'
import { enterAccount, hasEmergencies, signIn, signOut } from './signIn'

/** Returns to the window. The client then loads the centre's colours again, but only if the window was left before. */
const returnTo = (page: Page) =>
  page.evaluate(() => ['blur', 'focus'].forEach((name) => window.dispatchEvent(new Event(name))))

/** Makes the page believe that it runs in the phone app. */
const pretendPhoneApp = (page: Page) =>
  page.addInitScript(() => {
    const phone = { isNativePlatform: () => true, getPlatform: () => 'android' }
    Object.assign(window, { Capacitor: phone, androidBridge: { postMessage() {} } })
  })

/** Sixteen minutes pass, for the server and the page: the access token has expired. */
async function sleep(page: Page, { world }: { world: World }) {
  world.now = new Date(Date.now() + 16 * 60_000)
  await page.evaluate(() => {
    const clock = 'orvena:auth:clock'
    localStorage.setItem(clock, String(Number(localStorage.getItem(clock)) + 16 * 60))
  })
}

for (const [username, home] of [
  ['owner', 'dashboard'],
  ['staff', 'dashboard'],
  ['teacher', 'dashboard'],
  ['driver', 'transport/dashboard'],
  ['member', 'mine'],
] as const)
  test(`${username} arrives at the home screen after choosing a centre`, async ({ page }) => {
    await page.goto('/')
    await signIn(page, username)
    await expect(page).toHaveURL(new RegExp(`/center/A1/${home}$`))
  })

test('comes back to the same address after the session is lost, in every tab', async ({
  page,
  context,
  server,
}) => {
  await page.goto('/center/A1/member?tab=memo')
  await enterAccount(page, 'owner', { remembered: true })
  await expect(page).toHaveURL('/center/A1/member?tab=memo')
  const other = await context.newPage()
  await other.goto('/center/A1/member')
  await expect(other.locator('tbody tr').first()).toBeVisible()

  // The access tokens have run out, and the server renews none.
  server.world.now = new Date(Date.now() + 16 * 60_000)
  server.world.faults = [{ route: 'POST /user/refresh/', status: 401, times: Infinity }]
  // Another request of the page may be refused first. The page is then left, and the field is gone.
  const search = page.getByRole('textbox', { name: '검색' })
  await search.fill('김', { timeout: 5_000 }).catch(() => {})
  await expect(page).toHaveURL(/\/login\?next=/)
  await expect(other).toHaveURL(/\/login\?next=/)
  await enterAccount(page, 'owner')
  await expect(page).toHaveURL('/center/A1/member?tab=memo')
})

for (const remembered of [true, false])
  test(`the phone app stays signed in after a restart only if people chose so: ${remembered}`, async ({
    page,
  }) => {
    await pretendPhoneApp(page)
    await page.goto('/')
    await signIn(page, 'owner', { remembered })
    const kept = await page.evaluate(() => JSON.stringify([{ ...localStorage }, { ...sessionStorage }]))
    expect(kept).not.toContain('eyJ')
    // Closing the app deletes its session storage.
    await page.evaluate(() => sessionStorage.clear())
    await page.goto('/terms')
    await page.goto('/')
    await expect(page).toHaveURL(remembered ? /#\/center\/A1\/dashboard$/ : /#\/login/)
  })

for (const isPhone of [false, true])
  test(`a device that wakes up without its network needs no password, phone app: ${isPhone}`, async ({
    page,
    context,
    server,
  }) => {
    if (isPhone) await pretendPhoneApp(page)
    await page.goto(isPhone ? '/#/center/A1/member' : '/center/A1/member')
    await enterAccount(page, 'owner')
    await expect(page.locator('tbody tr').first()).toBeVisible()
    await context.setOffline(true)
    await sleep(page, server)
    await returnTo(page)
    await page.getByRole('link', { name: '수업', exact: true }).first().click()
    await expect(page.getByText('서버에 연결하지 못했습니다.')).toBeVisible()

    // The network is back before the server is.
    server.world.faults = [{ route: 'POST /user/refresh/', status: 502 }]
    await context.setOffline(false)
    await expect(page.getByRole('article', { name: '초등부' })).toBeVisible()
    expect(server.world.faults).toEqual([])
  })

test('says that it waits while the server doesn’t answer the first page', async ({ page, server }) => {
  await page.goto('/center/A1/lesson')
  await enterAccount(page, 'owner', { remembered: true })
  await expect(page.getByRole('article', { name: '초등부' })).toBeVisible()
  await sleep(page, server)
  const renewal = server.hold('POST /user/refresh/')
  await page.reload({ waitUntil: 'commit' })
  await expect(page.getByText('서버에 연결하는 중')).toBeVisible()
  renewal.release()
  await expect(page.getByRole('article', { name: '초등부' })).toBeVisible()
})

for (const [address, expected] of [
  ['/invite/abc123', '/login?next=/select-center?invite=abc123'],
  ['/reset-password/MQ/token-1', '/reset-password/MQ/token-1'],
  ['/utilities/timer', '/utilities/timer'],
  ['/center/A1/lesson', '/login?next=/center/A1/lesson'],
] as const)
  test(`opened with a session that has ended, ${address} leads to ${expected}`, async ({ page, server }) => {
    await page.goto('/center/A1/member')
    await enterAccount(page, 'owner', { remembered: true })
    await expect(page.locator('tbody tr').first()).toBeVisible()
    await sleep(page, server)
    server.world.faults = [{ route: 'POST /user/refresh/', status: 401, times: Infinity }]
    await page.goto(address)
    await expect(page.locator('main').first()).toBeVisible()
    await page.waitForLoadState('networkidle')
    expect(decodeURIComponent(page.url())).toBe(new URL(expected, page.url()).href)
  })

test('a tab that opens beside a form is signed in, too', async ({ page, server }) => {
  await page.goto('/notification/platform/create')
  await enterAccount(page, 'operator')
  await page.getByRole('textbox', { name: '제목' }).fill('특강 안내')
  await page.getByRole('textbox', { name: '내용' }).fill('토요일 특강')
  const body = { detail: '이미 등록된 알림입니다.', existing_notice_id: 1 }
  server.world.faults = [{ route: 'POST /notices/manage/', status: 409, body }]
  await page.getByRole('button', { name: '보내기' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '보내기' }).click()
  const opened = page.waitForEvent('popup')
  await page.getByRole('link', { name: '등록된 알림 확인' }).click()
  const notice = await opened
  await expect(notice).toHaveURL(/\/notification\/platform\/1$/)
  await expect(notice.getByRole('button', { name: '내 정보' })).toBeVisible()
})

test('a browser that refuses all storage opens a guardian’s form and lets people sign in', async ({
  page,
  server,
}) => {
  await page.addInitScript(() => {
    const refuse = () => {
      throw new DOMException('refused', 'SecurityError')
    }
    for (const name of ['localStorage', 'sessionStorage'])
      Object.defineProperty(window, name, { configurable: true, get: refuse })
  })
  const form = server.world.rows(formRequests, 'A1').get(1)
  await page.goto(form.public_path!)
  await expect(page.getByRole('button', { name: '작성 시작' })).toBeVisible()
  await page.goto('/')
  await signIn(page)
  await expect(page).toHaveURL(/\/center\/A1\/dashboard$/)
})

test.describe('input that the server will not save without a new sign-in', () => {
  /** The session ends while a new member is being saved. */
  test.beforeEach(async ({ page, server }) => {
    await page.goto('/center/A1/member/create')
    await enterAccount(page, 'owner')
    await page.getByRole('textbox', { name: '이름' }).fill('윤새별')
    // Refuse only the save: if the session ended earlier, the page would be covered and its button out of reach.
    server.world.faults = [
      { route: 'POST /member/', status: 401 },
      { route: 'POST /user/refresh/', status: 401 },
    ]
    await page.getByRole('button', { name: '저장', exact: true }).click()
    await expect(signInAgain(page)).toBeVisible()
    await expect(page.locator('#app')).toBeHidden()
  })
  const signInAgain = (page: Page) => page.getByRole('dialog', { name: '로그인이 만료되었습니다' })
  const saved = (server: { world: World }) =>
    server.world.rows(members, 'A1').rows.filter(({ name }) => name === '윤새별').length

  test('is saved after its account has signed in again, even if others tried before', async ({
    page,
    server,
  }) => {
    await signInAgain(page).getByLabel('아이디').fill('staff')
    await signInAgain(page).getByLabel('비밀번호', { exact: true }).fill('orvena')
    await page.keyboard.press('Enter')
    await signInAgain(page).getByRole('button', { name: '취소' }).click()
    await signInAgain(page).getByLabel('비밀번호', { exact: true }).fill('orvena')
    await page.keyboard.press('Enter')
    await expect(page.getByText('회원 등록 완료')).toBeVisible()
    expect(saved(server)).toBe(1)
  })

  for (const remembered of [true, false])
    test(`is saved after a sign-in in another tab, remembered: ${remembered}`, async ({
      page,
      context,
      server,
    }) => {
      const other = await context.newPage()
      await other.goto('/')
      await enterAccount(other, 'owner', { remembered })
      await expect(page.getByText('회원 등록 완료')).toBeVisible()
      expect(saved(server)).toBe(1)
    })

  test('is neither seen nor saved by another account', async ({ page, server }) => {
    await signInAgain(page).getByLabel('아이디').fill('staff')
    await signInAgain(page).getByLabel('비밀번호', { exact: true }).fill('orvena')
    await page.keyboard.press('Enter')
    await page.getByRole('button', { name: '저장하지 않고 로그인' }).click()
    await expect(page).toHaveURL(/\/center\/A1\/dashboard$/)
    await page.goBack()
    await expect(page.getByText('윤새별')).toHaveCount(0)
    expect(saved(server)).toBe(0)
  })

  test('can be discarded while another account is signed in in another tab', async ({
    page,
    context,
    server,
  }) => {
    const other = await context.newPage()
    await other.goto('/')
    await signIn(other, 'staff')
    await page.getByRole('button', { name: '저장하지 않고 나가기' }).click()
    await expect(page).toHaveURL(/\/login\?next=\/center\/A1\/member\/create/)
    await other.getByRole('link', { name: '회원', exact: true }).first().click()
    await expect(other.locator('tbody tr').first()).toBeVisible()
    expect(saved(server)).toBe(0)
  })

  test('can be discarded', async ({ page, server }) => {
    await page.getByRole('button', { name: '저장하지 않고 나가기' }).click()
    await expect(page).toHaveURL(/\/login\?next=\/center\/A1\/member\/create/)
    await enterAccount(page, 'owner')
    await expect(page.getByRole('textbox', { name: '이름' })).toHaveValue('')
    expect(saved(server)).toBe(0)
  })
})

test('a half-filled dialog waits for its account and restores the focus', async ({ page, server }) => {
  await page.goto('/center/A1/prospect')
  await enterAccount(page, 'owner')
  await page.getByRole('button', { name: '예비 회원 등록' }).click()
  const dialog = page.getByRole('dialog', { name: '예비 회원 등록' })
  await dialog.getByRole('textbox', { name: '이름' }).fill('윤새별')
  await dialog.getByRole('textbox', { name: '비고' }).fill('가온초')

  server.world.now = new Date(Date.now() + 16 * 60_000)
  // Refuse every attempt: the page may try to renew the session several times.
  server.world.faults = [{ route: 'POST /user/refresh/', status: 401, times: Infinity }]
  await returnTo(page)
  await expect(dialog).toBeHidden()
  server.world.faults = []
  await page.keyboard.press('Escape')
  await page.getByLabel('비밀번호', { exact: true }).fill('orvena')
  await page.keyboard.press('Enter')

  await expect(dialog.getByRole('textbox', { name: '비고' })).toBeFocused()
  await page.keyboard.press('End')
  await page.keyboard.insertText(' 2학년')
  await dialog.getByRole('button', { name: '저장', exact: true }).click()
  await expect(page.getByRole('row', { name: '윤새별' })).toBeVisible()
  expect(server.world.rows(prospects, 'A1').rows.find(({ name }) => name === '윤새별')?.note).toBe(
    '가온초 2학년',
  )
})

test('neither Back nor a missing file takes a covered page away', async ({ page, server }) => {
  await page.goto('/center/A1/lesson')
  await enterAccount(page, 'owner')
  await page.getByRole('link', { name: '회원', exact: true }).first().click()
  await page.getByRole('button', { name: '오르베나 AI' }).click()
  const request = page.getByRole('dialog', { name: '오르베나 AI' }).getByRole('textbox')
  await request.fill('결석한 회원을 알려 줘')
  // A new version has replaced the files that this page knows.
  await hasEmergencies(page)
  await page.route('**/assets/*.js', (route) => route.abort())
  server.world.now = new Date(Date.now() + 16 * 60_000)
  // Refuse every attempt: several requests may try to renew the session.
  server.world.faults = [{ route: 'POST /user/refresh/', status: 401, times: Infinity }]
  await returnTo(page)
  await expect(page.getByText('로그인이 만료되었습니다')).toBeVisible()

  await page.evaluate(() => history.back())
  await page.getByLabel('비밀번호', { exact: true }).fill('orvena')
  await page.keyboard.press('Enter')
  await expect(request).toHaveValue('결석한 회원을 알려 줘')
  await expect(page).toHaveURL(/\/member$/)
})

test('a reloaded tab keeps its account, and never switches to another one without a password', async ({
  page,
  context,
  server,
}) => {
  await page.goto('/')
  await signIn(page, 'staff')
  const other = await context.newPage()
  await other.goto('/')
  await signIn(other, 'owner')
  await expect(other.getByRole('button', { name: '내 정보' })).toBeVisible()
  const asked = page.waitForRequest('**/center/appearance/')
  await page.reload()
  const [, payload] = (await (await asked).headerValue('Authorization'))!.split('.')
  expect(JSON.parse(atob(payload!)).user_id).toBe(2)
  await page.getByRole('button', { name: '내 정보' }).click()
  await expect(page.getByRole('menu')).toContainText('이직원')
  await page.keyboard.press('Escape')

  // The session expires while the click loads the permissions again, which it does after 30 seconds.
  await page.clock.setSystemTime(Date.now() + 60_000)
  const permissions = server.hold('GET /staff/access/')
  await page.getByRole('link', { name: '회원', exact: true }).first().click()
  await permissions.asked
  server.world.now = new Date(Date.now() + 16 * 60_000)
  permissions.release()
  await expect(page.getByText('다른 계정과 섞이지 않도록')).toBeVisible()
  await page.reload()
  await signIn(page, 'staff')
  await expect(page).toHaveURL('/center/A1/member')
})

test('a tab that returns from another site keeps its centre, and never continues in another person’s session', async ({
  page,
  context,
}) => {
  await page.goto('/')
  await signIn(page, 'owner', { remembered: true })
  const other = await context.newPage()
  await other.goto('/center/A1/member')
  const place = other.getByRole('button', { name: '현재 교육기관 메뉴' })
  await expect(place).toContainText('한빛 태권도')
  await page.goto('/center/B2/member')
  await expect(page.getByRole('button', { name: '현재 교육기관 메뉴' })).toContainText('소리샘 음악학원')
  await other.goto('/notification/inbox')
  await other.goto('about:blank')
  const asked = other.waitForRequest('**/notification/inbox/**')
  await other.goBack()
  expect(await (await asked).headerValue('X-Center-Code')).toBe('A1')

  await other.goto('/center/A1/member')
  await expect(place).toContainText('한빛 태권도')
  await other.goto('about:blank')
  await signOut(page)
  await signIn(page, 'teacher', { remembered: true })
  await other.goBack()
  await expect(other.getByText('다른 계정과 섞이지 않도록')).toBeVisible()
  await signIn(other, 'owner')
  await expect(other).toHaveURL(/\/center\/A1\/member$/)
})

test('a late response to a sign-out doesn’t end the next person’s session', async ({
  page,
  context,
  server,
}) => {
  await page.goto('/')
  const other = await context.newPage()
  await other.goto('/')
  await signIn(page, 'owner')
  const farewell = server.hold('POST /user/logout/')
  await signOut(page)
  await farewell.asked
  await enterAccount(other, 'staff', { remembered: true })
  farewell.release()
  await expect(other).toHaveURL(/\/select-center|\/center\//)
  expect((await context.cookies()).map(({ name }) => name)).toContain('refresh')
})

test('signing out asks about unsaved input first, then ends the session in every tab', async ({
  page,
  context,
  server,
}) => {
  await page.goto('/center/A1/member/create')
  await enterAccount(page, 'owner', { remembered: true })
  await page.getByRole('textbox', { name: '이름' }).fill('윤새별')
  const other = await context.newPage()
  await other.goto('/center/A1/prospect')
  await other.getByRole('button', { name: '예비 회원 등록' }).click()
  await other.getByRole('textbox', { name: '이름' }).fill('윤새봄')

  await signOut(page)
  await page.getByRole('button', { name: '계속 작성' }).click()
  await expect(page.getByRole('textbox', { name: '이름' })).toHaveValue('윤새별')

  // Signing out doesn't wait for the server.
  const farewell = server.hold('POST /user/logout/')
  await signOut(page)
  await page.getByRole('button', { name: '나가기' }).click()
  await farewell.asked
  await expect(page.getByLabel('비밀번호', { exact: true })).toBeVisible()
  await expect(other).toHaveURL(/\/login\?next=/)
  await expect(other.getByText('예비 회원')).toHaveCount(0)
  farewell.release()
})

test('signs out in every tab without a connection, and deletes a half-written inquiry', async ({
  page,
  context,
}) => {
  await page.goto('/center/A1/help')
  await enterAccount(page, 'owner', { remembered: true })
  const inquiry = page.getByRole('dialog', { name: '1:1 문의' })
  const openInquiry = () => page.getByRole('button', { name: '1:1 문의' }).first().click()
  await openInquiry()
  await inquiry.getByLabel('답변받을 이메일').fill('owner@example.com')
  await page.keyboard.press('Escape')
  const other = await context.newPage()
  await other.goto('/center/A1/member')
  await expect(other.locator('tbody tr').first()).toBeVisible()
  await hasEmergencies(other)

  await context.setOffline(true)
  await signOut(page)
  await expect(page).toHaveURL(/\/login$/)
  await expect(other).toHaveURL(/\/login\?next=/)
  await context.setOffline(false)

  await page.goBack()
  await enterAccount(page, 'staff')
  await openInquiry()
  await expect(inquiry.getByLabel('답변받을 이메일')).toHaveValue('')
})

test('deleting an account removes its data from every tab', async ({ page, context }) => {
  await page.goto('/center/A1/member')
  await enterAccount(page, 'owner', { remembered: true })
  await expect(page.locator('tbody tr').first()).toBeVisible()
  const other = await context.newPage()
  await other.goto('/center/A1/member')
  await expect(other.locator('tbody tr').first()).toBeVisible()

  await page.getByRole('button', { name: '내 정보' }).click()
  await page.getByRole('menuitem', { name: '내 정보' }).click()
  await page.getByRole('tab', { name: '보안' }).click()
  await page.getByRole('button', { name: '계정 삭제' }).click()
  await page.getByRole('button', { name: '계속' }).click()
  await page.getByLabel('확인 문구').fill('탈퇴합니다')
  await page.getByLabel('비밀번호').fill('orvena')
  await page
    .getByRole('dialog', { name: '계정 삭제 확인' })
    .getByRole('button', { name: '계정 삭제' })
    .click()

  for (const tab of [page, other]) {
    await expect(tab).toHaveURL(/\/login$/)
    await expect(tab.getByLabel('아이디')).toHaveValue('')
    // The router's scroll positions may stay, like the browser's history.
    const kept = () => tab.evaluate(() => Object.keys({ ...localStorage, ...sessionStorage }))
    const ofDevice = ['vue-router:scroll']
    await expect.poll(async () => (await kept()).filter((key) => !ofDevice.includes(key))).toEqual([])
  }
})

test('Back from another site shows the server’s data, not the browser’s cached copy', async ({
  page,
  server,
}) => {
  await page.goto('/center/A1/member')
  await enterAccount(page, 'owner')
  const rows = page.locator('tbody tr')
  await expect(rows.first()).toBeVisible()
  // Visit the list twice: from the second visit on, it requests its data at once, while the browser may still answer from its
  // cache.
  await page.goto('/center/A1/member')
  const name = (await rows.first().getByRole('cell').nth(1).innerText()).trim()
  await page.goto('about:blank')
  const people = server.world.rows(members, 'A1')
  people.rows.filter((person) => person.name === name).forEach((person) => (person.name = '가온새'))
  await page.goBack()
  await expect(rows.filter({ hasText: '가온새' })).toBeVisible()
  await expect(rows.filter({ hasText: name })).toHaveCount(0)
})

test('a running match and its display continue without a session, and show nothing of the account', async ({
  page,
  server,
}) => {
  await page.goto('/center/A1/utilities/match-scoreboard')
  await enterAccount(page, 'staff')
  await page.getByRole('button', { name: '점수판 열기' }).click()
  await page.getByRole('button', { name: '화면 보기' }).click()
  const opened = page.waitForEvent('popup')
  await page.getByRole('menuitem', { name: /별도 창 전광판/ }).click()
  const display = await opened
  await page.getByRole('button', { name: '시작', exact: true }).click()
  await page.getByRole('button', { name: /^청 .*점수 \+2/ }).click()
  await expect(display.getByLabel('청 점수 2')).toBeVisible()

  server.world.now = new Date(Date.now() + 16 * 60_000)
  server.world.faults = [{ route: 'POST /user/refresh/', status: 401, times: Infinity }]
  await returnTo(page)
  await expect(page.getByRole('link', { name: '로그인' })).toBeVisible()
  await expect(page.getByRole('button', { name: '내 정보' })).toHaveCount(0)
  await page.getByRole('button', { name: /^청 .*점수 \+2/ }).click()
  await expect(display.getByLabel('청 점수 4')).toBeVisible()
})
