import { expect, type Cookie, type Page } from '@playwright/test'

/** Fills in and submits the sign-in screen. Then the page leads to where the person was going. */
export async function enterAccount(page: Page, username: string, { remembered = false } = {}) {
  await page.getByLabel('아이디').fill(username)
  await page.getByLabel('비밀번호', { exact: true }).fill('orvena')
  if (remembered) await page.getByLabel('자동 로그인').check()
  await page.getByRole('button', { name: '로그인' }).click()
}

/** Signs in and opens the first sample centre. Accounts that belong to only one centre get there without choosing. */
export async function signIn(page: Page, username = 'owner', options = {}) {
  await enterAccount(page, username, options)
  const card = page.getByRole('article', { name: '한빛 태권도' })
  await card.or(page.locator('[data-page-area]')).first().waitFor()
  if (await card.isVisible()) await card.getByRole('button', { name: '선택' }).click()
  await page.waitForURL(/\/center\//)
}

export async function signOut(page: Page) {
  await page.getByRole('button', { name: '내 정보' }).click()
  await page.getByRole('menuitem', { name: '로그아웃' }).click()
}

type Session = {
  cookies: Cookie[]
  storage: [Record<string, string>, Record<string, string>]
  /** The page's time when it signed in, in milliseconds. */
  begun: number
}
const sessions = new Map<string, Session>()
/** A session ends after 30 days, and some tests set the clock to another month. */
const REUSED_FOR = 20 * 86_400_000

/**
 * Opens an address of the first sample centre as a signed-in person. Usually only the first test has to sign in; later ones reuse
 * its session.
 */
export async function openAs(page: Page, username: string, address: string) {
  const session = sessions.get(username)
  const now = await page.evaluate(() => Date.now())
  if (session && Math.abs(now - session.begun) < REUSED_FOR) {
    await page.context().addCookies(session.cookies)
    // Open any file of this origin to set its storage, before the client runs.
    await page.goto('/nothing.txt')
    await page.evaluate(([local, forTab]) => {
      Object.assign(localStorage, local)
      Object.assign(sessionStorage, forTab)
    }, session.storage)
  } else {
    await page.goto('/')
    await signIn(page, username)
    // The account loads beside the centres and may arrive after the first page.
    await page.waitForFunction(() => JSON.parse(sessionStorage.getItem('user') ?? '{}').userInfo)
    const cookies = await page.context().cookies()
    const storage = await page.evaluate<Session['storage']>(() => [
      Object.fromEntries(Object.entries(localStorage)),
      Object.fromEntries(Object.entries(sessionStorage)),
    ])
    sessions.set(username, { cookies, storage, begun: now })
  }
  await page.goto(address)
}

/**
 * Waits until help, the inquiry form and signing in again have been loaded, so that they work later without a connection. The
 * page loads them in advance, when it has been idle for a while.
 */
export const hasEmergencies = (page: Page) =>
  // `waitForFunction` wouldn't wait for the result of an asynchronous function.
  expect.poll(() => page.evaluate(areEmergenciesLoaded)).toBe(true)

async function areEmergenciesLoaded() {
  const fetched = performance.getEntriesByType('resource').map(({ name }) => name)
  const needed = ['SignInAgain', 'HelpArticleModal', 'SupportInquiryModal'].map((part) =>
    fetched.find((name) => name.includes(`/${part}-`) && name.endsWith('.js')),
  )
  if (!needed.every(Boolean)) return false
  // Importing these files also loads the files that they import.
  await Promise.all(needed.map((name) => import(name!)))
  return [...document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]')].every(({ sheet }) => sheet)
}
