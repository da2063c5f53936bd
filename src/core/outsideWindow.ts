/** A separate window for a page of an outside service. */
export interface OutsideWindow {
  readonly closed: boolean
  focus: () => void
  close: () => void
  /**
   * Opens an address in the window. Returns false if the user has closed it meanwhile; `gone` is called if
   * that happens later.
   */
  show: (address: string, gone?: () => unknown) => boolean
  /** Stops waiting for the window's end, but leaves it open. */
  leave: () => void
}
interface Look {
  name?: string
  width: number
  height: number
  /** More window features, such as its position or "resizable". */
  more?: string
}

const WATCH_MS = 500

/**
 * Opens an empty window: browsers allow that only during the click, and the address comes later. The window
 * has no access to this page. Returns `undefined` if the browser or the desktop shell opens none.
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
