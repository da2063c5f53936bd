import { settings } from '@/core/settings'

interface WidgetOptions {
  sitekey: string
  theme: 'auto'
  language: 'ko'
  size: 'compact' | 'normal'
  callback: (token: string) => void
  'expired-callback': () => void
  'error-callback': () => void
}
export interface Turnstile {
  render: (place: HTMLElement, options: WidgetOptions) => string | undefined
  remove: (widget: string) => void
}
declare global {
  interface Window {
    turnstile?: Turnstile
  }
}

const LONGEST_WAIT = 12_000
const MARK = 'script[data-orvena-turnstile="true"]'
let loading: Promise<Turnstile> | undefined

/** Loads the bot check's script. Simultaneous calls share one load. */
export function loadTurnstileScript(): Promise<Turnstile> {
  if (window.turnstile) return Promise.resolve(window.turnstile)
  return (loading ??= load().finally(() => (loading = undefined)))
}

function load() {
  const script = document.querySelector<HTMLScriptElement>(MARK) ?? createScript()
  return new Promise<Turnstile>((resolve, reject) => {
    const timer = setTimeout(fail, LONGEST_WAIT)
    script.addEventListener('load', finish, { once: true })
    script.addEventListener('error', fail, { once: true })
    if (!script.isConnected) document.head.append(script)

    function finish() {
      if (!window.turnstile) return fail()
      clearTimeout(timer)
      resolve(window.turnstile)
    }
    function fail() {
      clearTimeout(timer)
      // Remove the failed element: the next attempt needs a new one.
      script.remove()
      reject(new Error('No bot check'))
    }
  })
}

function createScript() {
  const script = document.createElement('script')
  const address = new URL(settings.turnstileScript)
  address.searchParams.set('render', 'explicit')
  script.src = address.href
  script.async = script.defer = true
  script.dataset.orvenaTurnstile = 'true'
  return script
}
