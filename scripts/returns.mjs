// Back over another site, while other people use the same browser. WebKit and Firefox then show a page as they have kept it aside, or
// load it anew and answer it from what they have kept. Chromium without a window does only the latter: `e2e/session.spec.ts`.
import { setTimeout as pause } from 'node:timers/promises'

const PATIENCE = 30_000
const MOST_KEPT = 12
const ELSEWHERE = 'data:text/html,<p>'
const LIST = '/center/A1/member'

/** Tells of each return by its name, with what was wrong about it. `run` does a task of `screensInPage`. */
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
  // From the second time on a page asks for its data at once, while browsers still answer from what they have kept.
  for (let visits = 0; visits < 2; visits++) {
    await browser.open(`${pages.url}${LIST}`)
    await waitFor('이용중')
  }
  // Browsers keep only the last few pages aside.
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
    // A driver's command keeps Firefox for a moment from keeping the page.
    await pause(500)
    await browser.open(ELSEWHERE)
  }

  async function check(what, { shows, keeps, steps = 1 }) {
    await browser.show(own)
    if (steps === 1) await browser.back()
    else {
      await browser.run('const steps = arguments[0]; setTimeout(() => history.go(-steps), 50)', steps)
      // A command that meets the page as it leaves is never answered.
      await pause(1_000)
    }
    const faults = []
    if (!(await waitFor(shows))) faults.push(`"${shows}" isn't there`)
    if (keeps !== !!(await browser.run('return document.documentElement.dataset.isKept')))
      faults.push(`the browser has ${keeps ? 'not ' : ''}kept the page aside`)
    tell(`Back to ${what}`, faults)
  }

  /** By a colleague at another computer. */
  async function renameFirst(name) {
    const ask = async (method, path, body, access) => {
      const headers = { 'Content-Type': 'application/json', 'X-Center-Code': 'A1' }
      if (access) headers.Authorization = `Bearer ${access}`
      const answer = await fetch(`${api.url}${path}`, { method, headers, body: body && JSON.stringify(body) })
      return answer.json()
    }
    const { access } = await ask('POST', '/user/login/', { username: 'owner', password: 'orvena' })
    const query = new URLSearchParams({ paged: 1, ordering: 'name', status: '이용중' })
    const { results } = await ask('GET', `/member/?${query}`, undefined, access)
    await ask('PATCH', `/member/${results[0].id}/`, { name }, access)
  }

  /** Only what people can see: a covered page is invisible. */
  async function waitFor(text) {
    for (const end = Date.now() + PATIENCE; Date.now() < end; await pause(100))
      if (await browser.run('return document.body.innerText.includes(arguments[0])', text)) return true
    return false
  }
}
