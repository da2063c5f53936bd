import type { BrowserContext, Page } from '@playwright/test'
import { formRequests } from '../local-server/tables/documentForms'
import { members } from '../local-server/tables/members'
import { PIN, startKiosk } from './kiosk'
import { expect, test } from './server'
import { enterAccount, signIn, signOut } from './signIn'

const name = (page: Page) => page.getByRole('textbox', { name: '이름' })
const signInAgain = (page: Page) => page.getByRole('dialog', { name: '로그인이 만료되었습니다' })
const behindLock = (page: Page) => page.getByRole('dialog', { name: '번호 입력 출결 실행 중' })

/** One device: a half-filled member form, a kiosk with the lock page behind it, and a form that a parent is filling in. */
async function openWindows(context: BrowserContext, form: string) {
  const office = await context.newPage()
  await office.goto('/center/A1/member')
  await enterAccount(office, 'owner')
  await office.getByRole('link', { name: '회원 등록' }).click()
  await name(office).fill('윤새별')

  const desk = await context.newPage()
  await desk.goto('/center/A1/lesson')
  await enterAccount(desk, 'owner')
  const kiosk = await startKiosk(desk)
  await kiosk.getByRole('button', { name: '닫기' }).waitFor()

  const parent = await context.newPage()
  await parent.goto(form)
  await parent.getByRole('button', { name: '작성 시작' }).click()
  await parent.getByLabel('회원 이름').fill('한겨울')
  return { office, desk, kiosk, parent }
}

for (const remembered of [true, false])
  test(`a colleague signs in beside a kiosk and two half-filled forms, remembered: ${remembered}`, async ({
    context,
    server,
  }) => {
    const form = server.world.rows(formRequests, 'A1').get(1).public_path!
    const { office, desk, kiosk, parent } = await openWindows(context, form)

    // The kiosk's lock covers the unsaved input without asking to discard it. The PIN or the password opens it.
    await expect(behindLock(office)).toBeVisible()
    await expect(name(office)).toBeHidden()
    await office.evaluate(() => history.back())
    await behindLock(office).getByRole('button', { name: '비밀번호로 열기' }).click()
    const byPassword = office.getByRole('dialog', { name: '비밀번호로 열기' })
    await byPassword.getByLabel('비밀번호', { exact: true }).fill('orvena')
    await expect(byPassword.getByRole('button', { name: '저장하지 않고 나가기' })).toBeHidden()
    await office.keyboard.press('Enter')
    await expect(name(office)).toHaveValue('윤새별')
    // The window with the lock page is unlocked as well, because it belongs to the same account.
    await expect(desk).toHaveURL(/dashboard/)

    const colleague = await context.newPage()
    await colleague.goto('/')
    await signIn(colleague, 'teacher', { remembered })
    await expect(colleague).toHaveURL(/A1/)
    if (!remembered) {
      // The other windows continue until their own tokens expire.
      await expect(name(office)).toBeVisible()
      server.world.now = new Date(Date.now() + 16 * 60_000)
      await kiosk.keyboard.type('1234\n')
      await office.getByRole('button', { name: '저장', exact: true }).click()
    }

    // The owner's windows ask to sign in again, even if the browser remembers the colleague's account.
    if (remembered) await expect(desk).toHaveURL(/\/login\?next=\/center\/A1\/dashboard/)
    await expect(kiosk).toHaveURL(/\/login\?next=\/center\/A1\/lesson&kiosk=ended/)
    await kiosk.reload()
    await expect(kiosk.getByLabel('아이디')).toBeVisible()
    await expect(parent.getByLabel('회원 이름')).toHaveValue('한겨울')
    await expect(signInAgain(office)).toBeVisible()
    await expect(name(office)).toBeHidden()
    const saved = () => server.world.rows(members, 'A1').rows.filter((member) => member.name === '윤새별')
    expect(saved()).toEqual([])

    await signInAgain(office).getByLabel('비밀번호', { exact: true }).fill('orvena')
    await office.keyboard.press('Enter')
    if (remembered) await office.getByRole('button', { name: '저장', exact: true }).click()
    await expect(office.getByText('회원 등록 완료')).toBeVisible()
    expect(saved()).toHaveLength(1)
    await parent.getByRole('button', { name: '다음' }).click()
    await expect(parent.getByLabel('주 연락처', { exact: true })).toBeVisible()
  })

test("signing out before the kiosk's lock opens leaves the form behind it to its account", async ({
  context,
  server,
}) => {
  const form = server.world.rows(formRequests, 'A1').get(1).public_path!
  const { office, desk } = await openWindows(context, form)
  await desk.getByRole('button', { name: '로그아웃' }).click()
  await desk.getByRole('dialog').getByRole('button', { name: '로그아웃' }).click()
  await expect(desk).toHaveURL(/\/login$/)
  await signInAgain(office).getByLabel('비밀번호', { exact: true }).fill('orvena')
  await office.keyboard.press('Enter')
  await expect(name(office)).toHaveValue('윤새별')
})

test("a colleague's sign-out keeps a half-filled form, and a kiosk's lock opens only to its account", async ({
  context,
  server,
}) => {
  const form = server.world.rows(formRequests, 'A1').get(1).public_path!
  const { office, desk, kiosk, parent } = await openWindows(context, form)
  const colleague = await context.newPage()
  await colleague.goto('/')
  await signIn(colleague, 'teacher')
  await expect(colleague).toHaveURL(/dashboard/)
  await expect(desk.getByRole('heading', { name: '번호 입력 출결 실행 중' })).toBeVisible()
  await behindLock(office).getByLabel('관리자 PIN').fill(PIN)
  await office.keyboard.press('Enter')
  await expect(name(office)).toHaveValue('윤새별')
  await expect(desk).toHaveURL(/dashboard/)

  await signOut(colleague)
  await expect(colleague).toHaveURL(/\/login$/)
  await expect(desk).toHaveURL(/\/login\?next=/)
  await expect(kiosk).toHaveURL(/\/login/)
  await expect(parent.getByLabel('회원 이름')).toHaveValue('한겨울')
  await expect(name(office)).toBeHidden()
  await signInAgain(office).getByLabel('비밀번호', { exact: true }).fill('orvena')
  await office.keyboard.press('Enter')
  await expect(name(office)).toHaveValue('윤새별')
})
