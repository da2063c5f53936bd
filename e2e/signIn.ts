import type { Cookie, Page } from '@playwright/test'

/** The sign-in screen alone; it leads on to wherever the person was going. */
export async function enterAccount(page: Page, username: string, { remembered = false } = {}) {
  await page.getByLabel('아이디').fill(username)
  await page.getByLabel('비밀번호', { exact: true }).fill('orvena')
  if (remembered) await page.getByLabel('자동 로그인').check()
  await page.getByRole('button', { name: '로그인' }).click()
}

/** From the sign-in screen into the first sample centre. An account that has no other is led there at once. */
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

type Session = { cookies: Cookie[]; storage: [Record<string, string>, Record<string, string>] }
const sessions = new Map<string, Session>()

/** An address of the first sample centre, for somebody who is signed in already: only the first journey has to do it. */
export async function openAs(page: Page, username: string, address: string) {
  const session = sessions.get(username)
  if (session) {
    await page.context().addCookies(session.cookies)
    // Any answer of this origin will do; the client itself must not run yet.
    await page.goto('/nothing.txt')
    await page.evaluate(([local, forTab]) => {
      Object.assign(localStorage, local)
      Object.assign(sessionStorage, forTab)
    }, session.storage)
  } else {
    await page.goto('/')
    await signIn(page, username)
    const cookies = await page.context().cookies()
    const storage = await page.evaluate<Session['storage']>(() => [
      Object.fromEntries(Object.entries(localStorage)),
      Object.fromEntries(Object.entries(sessionStorage)),
    ])
    sessions.set(username, { cookies, storage })
  }
  await page.goto(address)
}

/**
 * Help, the inquiry and the way back into a session are fetched before there is an emergency, as soon as the page is calm. On a
 * slow machine its network rests for a while before that, too.
 */
export const hasEmergencies = (page: Page) =>
  page.waitForFunction(async () => {
    const fetched = performance.getEntriesByType('resource').map(({ name }) => name)
    const needed = ['SignInAgain', 'HelpArticleModal', 'SupportInquiryModal'].map((part) =>
      fetched.find((name) => name.includes(`/${part}-`) && name.endsWith('.js')),
    )
    if (!needed.every(Boolean)) return false
    // With all that they import.
    await Promise.all(needed.map((name) => import(name!)))
    return [...document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]')].every(({ sheet }) => sheet)
  })
