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
 * The measuring script of Google Analytics. By itself it reports every address, link and form of the page it stands in: it gets an
 * empty page of its own, hears there only what it is told, and goes with that page when the visitor's agreement does.
 */
export function createGoogleTag(view: Window, domain: string) {
  let frame: HTMLIFrameElement | undefined
  let loaded = false
  return { load, revoke, readIds, sendPageView, setPage, isLoaded: () => loaded }

  /** The service reads its commands from the function's own arguments object; a list would be ignored. */
  function command(..._command: unknown[]) {
    const tagWindow = frame?.contentWindow as TagWindow | null | undefined
    // oxlint-disable-next-line prefer-rest-params
    if (tagWindow) (tagWindow.dataLayer ??= []).push(arguments)
  }

  /** `ready` runs now when the script is there already, else as soon as it has come. */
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
      // None where the page could not be had.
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

  /** What the script would still report while its page goes stays unsent. */
  function revoke(id: string) {
    if (loaded) (frame!.contentWindow as TagWindow)[`ga-disable-${id}`] = true
    removeFrame()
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
