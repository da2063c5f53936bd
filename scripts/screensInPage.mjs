/**
 * Functions that run inside the opened client and use its router. The source text is sent with each call, because the page may
 * have been reloaded, but runs only once for each page.
 */
export function screensInPage() {
  if (window.screens) return window.screens
  const LONGEST_WAIT = 60_000
  const { $router: router } = document.querySelector('#app').__vue_app__.config.globalProperties
  const faults = []
  let requests = 0
  /** Times of address changes. WebKit refuses more than 100 within ten seconds. */
  const changes = []
  listen()
  /** A value for each route parameter: that of the first record to which a list links. */
  const samples = { '/center/:code': 'A1' }
  return (window.screens = { signIn, signOut, fillFirst, patterns, visitAll })

  async function signIn(account, isRemembered) {
    const inputs = await until('the sign-in form', () => {
      const found = document.querySelectorAll('form input:not([type=checkbox])')
      return found.length > 1 && found
    })
    type(inputs[0], account)
    type(inputs[1], 'orvena')
    if (isRemembered) document.querySelector('form [role=checkbox]').click()
    await quiet()
    document.querySelector('form [type=submit]').click()
    await until('a centre', () => {
      const choice = [...document.querySelectorAll('article button')].find(
        ({ textContent }) => textContent.trim() === '선택',
      )
      choice?.click()
      return router.currentRoute.value.path.startsWith('/center/')
    })
    await quiet()
  }

  async function signOut() {
    const button = await until('the account menu', () =>
      [...document.querySelectorAll('header button')].find(({ ariaLabel, textContent }) =>
        (ariaLabel ?? textContent.trim()).startsWith('내 정보'),
      ),
    )
    button.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    const item = await until('the way out', () =>
      [...document.querySelectorAll('[role=menuitem]')].find(({ textContent }) =>
        /로그아웃/.test(textContent),
      ),
    )
    item.click()
    await until('the sign-in page', () => router.currentRoute.value.path === '/login')
    await quiet()
  }

  async function fillFirst(text) {
    const isFree = ({ type: kind, readOnly }) => kind === 'text' && !readOnly
    type(await until('a field', () => [...document.querySelectorAll('main input')].find(isFree)), text)
    await drawn()
  }

  /** Returns all addresses, lists before their records. Addresses that lock the screen or switch to another view come last. */
  function patterns() {
    const isSignedIn = router.currentRoute.value.path.startsWith('/center')
    const order = (path) => (/\/lock|switch-/.test(path) ? 99 : path.split(':').length)
    return router
      .getRoutes()
      .filter(({ name, redirect, path }) => name && !redirect && (isSignedIn || !path.startsWith('/center')))
      .map(({ path }) => path)
      .sort((one, other) => order(one) - order(other))
  }

  async function visitAll(some) {
    const seen = []
    for (const pattern of some) seen.push(await visit(pattern))
    return seen.filter(Boolean)
  }

  /**
   * Opens a screen and returns its errors. Returns undefined if the address redirects: the target is tested under its own
   * address.
   */
  async function visit(pattern) {
    const path = addressOf(pattern)
    await until('the browser to take more addresses', () => !(changes.at(-60) > Date.now() - 10_500))
    faults.length = 0
    const failure = await Promise.race([router.push(path), late(`${path} to open`)])
    // 8: cancelled, because the previous screen has just opened another one. The page that switches views does so.
    if (failure?.type === 8) return visit(pattern)
    if (router.currentRoute.value.path !== path) return
    await quiet().catch(({ message }) => faults.push(message))
    const area = document.querySelector('[data-page-area]') ?? document.body
    const broken = /.*(?:NaN|Invalid Date|undefined|\[object ).*/.exec(area.innerText)
    if (broken) faults.push(`broken text: ${broken[0].slice(0, 80)}`)
    for (const head of area.querySelectorAll('thead')) {
      const { top, height } = head.getBoundingClientRect()
      const below = top - head.closest('table').getBoundingClientRect().top
      if (below > height) faults.push(`column heads ${Math.round(below)} px below the top of their table`)
    }
    area.querySelectorAll('a[href]').forEach(learnFrom)
    const pages = await readPdf(area).catch(({ message }) => (faults.push(message), 0))
    return { path, pages, faults: [...new Set(faults)] }
  }

  /** Turns all pages of a PDF on the screen. Returns their number, or 0 if there is no PDF. */
  async function readPdf(area) {
    const viewer = area.querySelector('[aria-label="PDF 문서 영역"]')?.closest('section')
    if (!viewer) return 0
    const [back, on] = ['이전', '다음'].map((way) => viewer.querySelector(`[aria-label="PDF ${way} 페이지"]`))
    return until('the last page of a PDF', () => {
      const failure = viewer.querySelector('[role=alert]')
      if (failure) throw new Error(`PDF: ${failure.innerText}`)
      const [, page, count] = /(\d+) \/ (\d+)쪽/.exec(viewer.innerText) ?? []
      // While a page is being drawn, both buttons are disabled.
      if (page === count && (count === '1' || !back.disabled)) return Number(count)
      if (!on.disabled) on.click()
    })
  }

  function addressOf(pattern) {
    const parts = pattern.split('/').map((part, index, all) => {
      if (!part.startsWith(':')) return part
      if (part.startsWith(':pathMatch')) return 'nothing'
      return samples[placeOf(all, index)] ?? (part.endsWith('?') ? '' : '1')
    })
    return parts.join('/').replace(/\/$/, '') || '/'
  }

  function learnFrom({ origin, pathname }) {
    if (origin !== location.origin) return
    const pattern = router.resolve(pathname).matched.at(-1)?.path ?? ''
    const values = pathname.split('/')
    pattern.split('/').forEach((part, index, all) => {
      if (part.startsWith(':') && values[index]) samples[placeOf(all, index)] ??= values[index]
    })
  }

  /** Returns the key in `samples`. A record's page and its edit page share it. */
  function placeOf(parts, index) {
    const place = parts.slice(0, index + 1).join('/')
    return place.replace('?', '')
  }

  /** Waits until all responses have arrived and the page has drawn them. */
  async function quiet() {
    const isQuiet = () =>
      !requests &&
      !document.querySelector('[aria-busy=true], .skeleton') &&
      document.body.innerText.replace(/\s/g, '').length > 15
    await until('the page to be ready', async () => isQuiet() && (await drawn(), isQuiet()))
  }

  function drawn() {
    return new Promise((done) => setTimeout(done, 30))
  }

  async function until(what, check) {
    for (const end = Date.now() + LONGEST_WAIT; Date.now() < end; await drawn()) {
      const found = await check()
      if (found) return found
    }
    throw new Error(`waited in vain for ${what}`)
  }

  function late(what) {
    return new Promise((_, fail) =>
      setTimeout(() => fail(new Error(`waited in vain for ${what}`)), LONGEST_WAIT),
    )
  }

  function type(input, text) {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value').set.call(input, text)
    input.dispatchEvent(new Event('input', { bubbles: true }))
  }

  function listen() {
    // Ignore this browser message: it only says that sizes settle one frame later.
    addEventListener('error', ({ message }) => {
      if (message && !message.startsWith('ResizeObserver loop')) faults.push(message)
    })
    addEventListener('unhandledrejection', ({ reason }) => faults.push(String(reason)))
    const { error } = console
    console.error = (...words) => {
      // Vue reports errors in components this way.
      if (words[0] instanceof Error) faults.push(String(words[0]))
      error.apply(console, words)
    }
    for (const name of ['pushState', 'replaceState']) {
      const change = history[name]
      history[name] = function (...given) {
        changes.push(Date.now())
        return change.apply(this, given)
      }
    }
    const { send } = XMLHttpRequest.prototype
    XMLHttpRequest.prototype.send = function (body) {
      requests++
      this.addEventListener('loadend', () => requests--)
      return send.call(this, body)
    }
  }
}
