/** A page of an outside service in a window of its own, beside the one with the client. */
export interface OutsideWindow {
  readonly closed: boolean
  focus: () => void
  close: () => void
  /** Leads it to an address; false when the user has closed it meanwhile. `gone` hears when that happens later. */
  show: (address: string, gone?: () => unknown) => boolean
  /** It stays open, but nobody waits for its end any more. */
  leave: () => void
}
interface Look {
  name?: string
  width: number
  height: number
  /** Places it; also "resizable" and the like. */
  more?: string
}

const WATCH_MS = 500

/**
 * Opens it empty: a browser allows that only at the click, and the address comes later. It can't reach back to this page.
 * Nothing when the browser, or the desktop shell, opens no window.
 */
export function openOutsideWindow(look?: Look): OutsideWindow | undefined {
  const features =
    look && ['popup', `width=${look.width}`, `height=${look.height}`, look.more].filter(Boolean)
  const target = window.open('about:blank', look?.name ?? '_blank', features?.join(','))
  if (!target) return undefined
  let watching: ReturnType<typeof setInterval> | undefined
  const leave = () => clearInterval(watching)
  try {
    target.opener = null
  } catch (error) {
    target.close()
    throw error
  }

  return {
    get closed() {
      return target.closed
    },
    focus: () => target.focus(),
    close: () => target.close(),
    show,
    leave,
  }

  function show(address: string, gone?: () => unknown) {
    if (target!.closed) return false
    target!.location.replace(address)
    leave()
    if (gone) watching = setInterval(watch, WATCH_MS, gone)
    return true
  }

  function watch(gone: () => unknown) {
    if (!target!.closed) return
    leave()
    gone()
  }
}
