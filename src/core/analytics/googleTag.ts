import { GOOGLE_TAG_SCRIPT } from '../../../shared/outsideScripts'

const DENIED = {
  analytics_storage: 'denied',
  ad_storage: 'denied',
  ad_user_data: 'denied',
  ad_personalization: 'denied',
}

interface TagWindow extends Window {
  dataLayer?: unknown[]
  [disabled: `ga-disable-${string}`]: boolean
}

/** The measuring script of Google Analytics. It is fetched after the visitor agreed and goes when the agreement does. */
export function createGoogleTag(view: Window, domain: string) {
  const window = view as TagWindow
  const { document } = view
  let script: HTMLScriptElement | undefined
  let configured = false
  let loaded = false
  return { load, revoke, readIds, sendPageView, setPage, isLoaded: () => loaded }

  /** The service reads its commands from the function's own arguments object; a list would be ignored. */
  function command(..._command: unknown[]) {
    // oxlint-disable-next-line prefer-rest-params
    ;(window.dataLayer ??= []).push(arguments)
  }

  /** `ready` runs now when the script is there already, else as soon as it has come. */
  function load(id: string, ready: () => void) {
    window[`ga-disable-${id}`] = false
    if (!configured) configure(id)
    command('consent', 'update', { ...DENIED, analytics_storage: 'granted' })
    if (loaded) return ready()
    if (script) return
    const added = document.createElement('script')
    script = added
    added.async = true
    added.src = `${GOOGLE_TAG_SCRIPT}?id=${id}`
    added.onload = () => {
      if (script !== added) return
      loaded = true
      ready()
    }
    added.onerror = () => {
      if (script === added) removeScript()
    }
    document.head.append(added)
  }

  function configure(id: string) {
    const start = page('start', domain)
    configured = true
    command('consent', 'default', DENIED)
    command('set', start)
    command('set', 'ads_data_redaction', true)
    command('set', 'url_passthrough', false)
    command('js', new Date())
    command('config', id, {
      ...start,
      send_page_view: false,
      allow_google_signals: false,
      allow_ad_personalization_signals: false,
      cookie_domain: domain,
      cookie_flags: 'SameSite=Lax;Secure',
      ignore_referrer: true,
    })
  }

  function removeScript() {
    script?.remove()
    script = undefined
    loaded = false
  }

  function revoke(id: string) {
    window[`ga-disable-${id}`] = true
    if (configured) command('consent', 'update', DENIED)
    removeScript()
  }

  /** Real addresses hold centre codes and record numbers; the service sees names of pages only. */
  function page(name: string, host: string) {
    return {
      page_location: `https://${host}/analytics/${name}`,
      page_referrer: '',
      page_title: '오르베나',
    }
  }

  function setPage(name: string, host: string) {
    command('set', page(name, host))
  }

  function sendPageView(id: string, name: string, host: string, details: Record<string, unknown>) {
    command('event', 'page_view', {
      send_to: id,
      ...page(name, host),
      page_title: `오르베나 ${name}`,
      page_name: name,
      ...details,
    })
  }

  function readIds(id: string): Promise<{ client_id: string; session_id: string }> {
    const read = (field: string) =>
      new Promise<string>((found) =>
        command('get', id, field, (value: unknown) => found(String(value ?? ''))),
      )
    return Promise.all([read('client_id'), read('session_id')]).then(([client_id, session_id]) => ({
      client_id,
      session_id,
    }))
  }
}
