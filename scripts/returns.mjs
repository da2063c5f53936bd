// Tests the Back button after a visit to another site, while other people use the same browser. WebKit and Firefox then show the
// page that they kept in memory, or load it again and answer its requests from their cache. Headless Chromium only does the
// latter: see `e2e/session.spec.ts`.
import { setTimeout as pause } from 'node:timers/promises'

const PATIENCE = 30_000
const MOST_KEPT = 12
const ELSEWHERE = 'data:text/html,<p>'
const LIST = '/center/A1/member'

/** Tests each case and reports it through `tell`, with its errors. `run` calls a function of `screensInPage`. */
export async function comeBack({ browser, run, pages, api, tell }) {
  const own = await browser.tab()
  const other = await browser.openTab()

  await signIn(own, 'owner')
  await signIn(other, 'teacher')
  await leave(LIST)
  await check('a list, beside a colleague who has signed in', { shows: '관리자', keeps: true })
  await leave(LIST)
  await signOut(other)
  await check('a list, after a sign-out in another tab', { shows: '비밀번호 찾기', keeps: true })

  await signIn(own, 'owner')
  await leave(`${LIST}/create`, '윤새별')
  await signIn(other, 'teacher', true)
  await check('a half-filled form, after a colleague has signed in', {
    shows: '로그인이 만료되었습니다',
    keeps: true,
  })

  await signOut(other)
  await signIn(own, 'owner')
  // Visit the list twice: from the second visit on, it requests its data while the page still loads, and the browser may answer from
  // its cache.
  for (let visits = 0; visits < 2; visits++) {
    await browser.open(`${pages.url}${LIST}`)
    await waitFor('이용중')
  }
  // Open so many other pages that the browser no longer keeps the list in memory.
  for (let pagesSince = 0; pagesSince < MOST_KEPT; pagesSince++)
    await browser.open(`${ELSEWHERE}${pagesSince}`)
  await renameFirst('가온새')
  await check('a list that has changed since', { shows: '가온새', steps: MOST_KEPT, keeps: false })

  async function signIn(tab, account, isRemembered = false) {
    await browser.show(tab)
    await browser.open(`${pages.url}/login`)
    await run('signIn', account, isRemembered)
  }

  async function signOut(tab) {
    await browser.show(tab)
    await run('signOut')
  }

  async function leave(address, name) {
    await browser.show(own)
    await run('visitAll', [address])
    if (name) await run('fillFirst', name)
    await browser.run('document.documentElement.dataset.isKept = 1')
    // Wait, because Firefox doesn't keep a page in memory if it is left right after a WebDriver command.
    await pause(500)
    await browser.open(ELSEWHERE)
  }

  async function check(what, { shows, keeps, steps = 1 }) {
    await browser.show(own)
    if (steps === 1) await browser.back()
    else {
      await browser.run('const steps = arguments[0]; setTimeout(() => history.go(-steps), 50)', steps)
      // Wait until the page has been left: WebDriver never responds to a command that arrives at that moment.
      await pause(1_000)
    }
    const faults = []
    if (!(await waitFor(shows))) faults.push(`"${shows}" isn't there`)
    if (keeps !== !!(await browser.run('return document.documentElement.dataset.isKept')))
      faults.push(`the browser has ${keeps ? 'not ' : ''}kept the page aside`)
    tell(`Back to ${what}`, faults)
  }

  /** Renames the first member through the API, as a colleague on another computer would. */
  async function renameFirst(name) {
    const ask = async (method, path, body, access) => {
      const headers = { 'Content-Type': 'application/json', 'X-Center-Code': 'A1' }
      if (access) headers.Authorization = `Bearer ${access}`
      const answer = await fetch(`${api.url}${path}`, { method, headers, body: body && JSON.stringify(body) })
      return answer.json()
    }
    const { access } = await ask('POST', '/user/login/', {
      username: 'owner',
      password: 'orvena',
      remember: false,
    })
    const query = new URLSearchParams({ paged: 1, ordering: 'name', status: '이용중' })
    const { results } = await ask('GET', `/member/?${query}`, undefined, access)
    const [first] = results
    await ask('PATCH', `/member/${first.id}/`, { name, expected_values: { name: first.name } }, access)
  }

  /** Waits until a text is visible. `innerText` leaves out the text of a covered page. */
  async function waitFor(text) {
    for (const end = Date.now() + PATIENCE; Date.now() < end; await pause(100))
      if (await browser.run('return document.body.innerText.includes(arguments[0])', text)) return true
    return false
  }
}
