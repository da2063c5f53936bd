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

/**
 * The measuring script of Google Analytics. It reports every address, link and form of its page, so it runs
 * in an empty page of its own and receives only chosen data. That page is removed when the visitor's
 * agreement ends.
 */
export function createGoogleTag(view: Window, domain: string) {
  let frame: HTMLIFrameElement | undefined
  let loaded = false
  return { load, revoke, readIds, sendPageView, setPage, isLoaded: () => loaded }

  /** Google's script reads a command from the `arguments` object; it would ignore an array. */
  function command(..._command: unknown[]) {
    const tagWindow = frame?.contentWindow as TagWindow | null | undefined
    // oxlint-disable-next-line prefer-rest-params
    if (tagWindow) (tagWindow.dataLayer ??= []).push(arguments)
  }

  /** Loads the script. `ready` runs when it has loaded, or at once if it has already. */
  function load(id: string, ready: () => void) {
    if (loaded) return ready()
    if (frame) return
    const added = Object.assign(view.document.createElement('iframe'), {
      hidden: true,
      referrerPolicy: 'no-referrer',
      src: '/measure.html',
    })
    frame = added
    const giveUp = () => frame === added && removeFrame()
    added.onload = () => {
      // `null` if the page could not be loaded.
      const document = frame === added && added.contentDocument
      if (!document) return giveUp()
      configure(id)
      const script = Object.assign(document.createElement('script'), {
        async: true,
        src: `https://www.googletagmanager.com/gtag/js?id=${id}`,
        onload() {
          if (frame !== added) return
          loaded = true
          ready()
        },
        onerror: giveUp,
      })
      document.head.append(script)
    }
    added.onerror = giveUp
    view.document.body.append(added)
  }

  function configure(id: string) {
    const start = page('start', domain)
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
    command('consent', 'update', { ...DENIED, analytics_storage: 'granted' })
  }

  function removeFrame() {
    frame?.remove()
    frame = undefined
    loaded = false
  }

  /** Removes the script, and stops what it would still send while its page closes. */
  function revoke(id: string) {
    if (loaded) (frame!.contentWindow as TagWindow)[`ga-disable-${id}`] = true
    removeFrame()
  }

  /** Returns a made-up address with the page's name: real addresses hold centre codes and record numbers. */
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
