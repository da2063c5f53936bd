/**
 * Tab lists. This file marks the sides on which a list has hidden tabs, so that the stylesheet fades them,
 * and keeps the chosen or focused tab in view.
 */
const TAB_LIST = '[role="tablist"][data-slot="list"]'
const MARK = 'tab-scroll-hints'
/**
 * The order matches the `positions` array in `mark`.
 */
const POSITIONS = ['--tab-hint-top', '--tab-hint-left', '--tab-hint-right']

interface Tracked {
  /**
   * The tabs whose size is observed now; `track` compares them with the current ones to observe or
   * release just the difference.
   */
  tabs: Set<Element>
  /** The list's parent, which gets the class and styles for the faded sides. They are removed when the list leaves the page. */
  parent: HTMLElement
}

/**
 * Tracks the lists already on the page and, through the mutation observer, those that come later.
 * Changes of size, scrolling and mutations only call `schedule`; the measuring waits for
 * `process`, once per frame. The returned function undoes all of it.
 */
function observeTabScrollHints(page: Document): () => void {
  const view = page.defaultView!
  const lists = new Map<HTMLElement, Tracked>()
  /** Lists to update in the next frame. `true`: also scroll to the chosen tab. */
  const waiting = new Map<HTMLElement, boolean>()
  // 0 means that no frame is requested; `schedule` relies on it to request one at a time.
  let frame = 0
  // The last focused tab, with the label and region by which `restoreFocus` can find its list
  // again after a redraw.
  let focused: { tab: HTMLElement; label: string; region: Element } | undefined

  const sizes = new ResizeObserver((entries) => {
    for (const { target } of entries) schedule(target.closest<HTMLElement>(TAB_LIST), true)
  })
  const changes = new MutationObserver(onChanges)
  changes.observe(page, {
    subtree: true,
    childList: true,
    attributeFilter: ['aria-selected', 'dir', 'aria-orientation'],
  })
  page.addEventListener('focusin', onFocusIn)
  trackWithin(page.documentElement)
  return stop

  function trackWithin(root: Element) {
    if (root.matches(TAB_LIST)) track(root as HTMLElement)
    root.querySelectorAll<HTMLElement>(TAB_LIST).forEach(track)
  }

  // May run again for a known list: the list's own observer and listener are added once, and only
  // the tabs are brought up to date.
  function track(list: HTMLElement) {
    let known = lists.get(list)
    if (!known) {
      lists.set(list, (known = { tabs: new Set(), parent: list.parentElement! }))
      sizes.observe(list)
      list.addEventListener('scroll', onScroll, { passive: true })
    }
    const tabs = new Set(tabsOf(list))
    for (const tab of known.tabs) if (!tabs.has(tab as HTMLElement)) sizes.unobserve(tab)
    for (const tab of tabs) if (!known.tabs.has(tab)) sizes.observe(tab)
    known.tabs = tabs
    schedule(list, true)
  }

  // Uses the stored parent, because a list taken out of the page may no longer have one.
  function forget(list: HTMLElement) {
    const { tabs, parent } = lists.get(list)!
    sizes.unobserve(list)
    tabs.forEach((tab) => sizes.unobserve(tab))
    list.removeEventListener('scroll', onScroll)
    parent.classList.remove(MARK)
    delete parent.dataset.tabOverflow
    POSITIONS.forEach((name) => parent.style.removeProperty(name))
    lists.delete(list)
    waiting.delete(list)
  }

  function schedule(list: HTMLElement | null, reveals: boolean) {
    if (!list || !lists.has(list)) return
    // A request to scroll survives a later one without it: a resize followed by a scroll event in
    // the same frame still reveals the chosen tab.
    waiting.set(list, waiting.get(list) || reveals)
    frame ||= view.requestAnimationFrame(process)
  }

  function process() {
    frame = 0
    // Copied and cleared first, so that a list scheduled during this work gets a new frame.
    const due = [...waiting]
    waiting.clear()
    for (const [list, reveals] of due) {
      if (!list.isConnected) continue
      mark(list)
      const chosen = reveals && list.querySelector<HTMLElement>('[role="tab"][aria-selected="true"]')
      if (!chosen) continue
      scrollIntoList(list, chosen)
      // Scrolling changes which sides hide tabs, so the marks are worked out again.
      mark(list)
    }
    restoreFocus()
  }

  function onScroll(event: Event) {
    // Without `false`, each scroll by hand would pull the row back to the chosen tab.
    schedule(event.currentTarget as HTMLElement, false)
  }

  function onChanges(records: MutationRecord[]) {
    for (const { type, attributeName, target, addedNodes } of records) {
      if (!(target instanceof view.Element)) continue
      // `dir` and `aria-orientation` can change on an element around several lists, while
      // `aria-selected` concerns only the list that holds the tab.
      if (type === 'attributes' && attributeName !== 'aria-selected') trackWithin(target)
      const list = target.closest<HTMLElement>(TAB_LIST)
      if (list) track(list)
      for (const node of addedNodes) if (node instanceof view.Element) trackWithin(node)
    }
    // Testing the connection also finds lists that went away together with an element around them.
    for (const list of lists.keys()) if (!list.isConnected) forget(list)
  }

  function onFocusIn({ target }: FocusEvent) {
    if (!(target instanceof view.HTMLElement) || !target.matches('[role="tab"][data-slot="trigger"]')) return
    const list = target.closest<HTMLElement>(TAB_LIST)
    if (!list) return
    scrollIntoList(list, target)
    const label = list.parentElement?.getAttribute('aria-label')
    const region = target.closest('.readable-ui')
    // Without both a label and a region the list couldn't be recognised later, so nothing is
    // remembered.
    focused = label && region ? { tab: target, label, region } : undefined
  }

  /** Returns the focus to the chosen tab after a screen has drawn its tabs again, for example at another width. */
  function restoreFocus() {
    if (!focused) return
    const { tab, label, region } = focused
    if (!region.isConnected) return void (focused = undefined)
    if (isRendered(tab)) return
    // Focus on the body means that the tab vanished while it had the focus. Focus anywhere else
    // means that the user has moved on, and it must not be taken back.
    if (page.activeElement !== page.body && page.activeElement !== tab) return void (focused = undefined)
    const twins = [...region.querySelectorAll<HTMLElement>(TAB_LIST)].filter(
      (list) => isRendered(list) && list.parentElement?.getAttribute('aria-label') === label,
    )
    // With several rendered lists of the same label the right one is unknown, so the focus stays
    // where it is.
    if (twins.length === 1)
      twins[0]!.querySelector<HTMLElement>('[role="tab"][aria-selected="true"]')?.focus({
        preventScroll: true,
      })
  }

  function stop() {
    view.cancelAnimationFrame(frame)
    changes.disconnect()
    sizes.disconnect()
    page.removeEventListener('focusin', onFocusIn)
    for (const list of lists.keys()) forget(list)
  }
}

const tabsOf = (list: Element) => [...list.querySelectorAll<HTMLElement>('[role="tab"]')]
const isRendered = (element: Element) => element.isConnected && element.getClientRects().length > 0
const isHorizontal = (list: Element) => list.getAttribute('aria-orientation') !== 'vertical'
/**
 * The spare pixel absorbs rounding, and a width of 0 rules out lists that aren't displayed.
 */
const overflows = (list: Element) =>
  isHorizontal(list) && list.clientWidth > 0 && list.scrollWidth > list.clientWidth + 1

/** Compares the first and the last tab, so that rows from right to left work as well. */
function hiddenSides(list: HTMLElement) {
  const tabs = tabsOf(list)
  if (!overflows(list) || !tabs.length) return { left: false, right: false }
  const ends = [tabs[0]!, tabs.at(-1)!].map((tab) => tab.getBoundingClientRect())
  const box = list.getBoundingClientRect()
  return {
    left: Math.min(...ends.map(({ left }) => left)) < box.left - 1,
    right: Math.max(...ends.map(({ right }) => right)) > box.right + 1,
  }
}

function mark(list: HTMLElement) {
  const parent = list.parentElement
  if (!parent) return
  const { left, right } = hiddenSides(list)
  parent.classList.toggle(MARK, isHorizontal(list))
  parent.dataset.tabOverflow = left && right ? 'both' : left ? 'left' : right ? 'right' : 'none'
  // Middle height, left and right edge, each side 4 pixels inwards. In a parent 300 wide, a list
  // 280 wide at offset 0 gets a right position of 300 - 0 - 280 + 4 = 24.
  const positions = [
    list.offsetTop + list.clientHeight / 2,
    list.offsetLeft + 4,
    parent.clientWidth - list.offsetLeft - list.clientWidth + 4,
  ]
  POSITIONS.forEach((name, index) => parent.style.setProperty(name, `${positions[index]}px`))
}

/** Scrolls the row, never the page, until the tab stands clear of the faded edges. */
function scrollIntoList(list: HTMLElement, tab: HTMLElement) {
  if (!overflows(list)) return
  const hidden = hiddenSides(list)
  const box = list.getBoundingClientRect()
  const { left, right, width } = tab.getBoundingClientRect()
  const style = getComputedStyle(list)
  const start = box.left + list.clientLeft
  // One font size, but at most half of the space the tab leaves. With a font of 16, a list 200
  // wide and a tab of 180 the inset is 10, so the tab still fits between two faded edges.
  const inset = Math.min(Number.parseFloat(style.fontSize) || 0, Math.max(0, (list.clientWidth - width) / 2))
  const from = start + Math.max(Number.parseFloat(style.paddingLeft) || 0, hidden.left ? inset : 0)
  const to =
    start + list.clientWidth - Math.max(Number.parseFloat(style.paddingRight) || 0, hidden.right ? inset : 0)
  // A tab wider than the clear part can't fit, and scrolling to one edge would only hide the
  // other.
  if (width > to - from) return
  if (left < from) list.scrollLeft += left - from
  else if (right > to) list.scrollLeft += right - to
}

/**
 * One observer per document, however many callers hold it.
 */
const shares = new Map<Document, { holders: number; stop: () => void }>()

/** Observes the page until every caller has called the returned function. */
export function acquireTabScrollHints(page: Document): () => void {
  const share = shares.get(page) ?? { holders: 0, stop: observeTabScrollHints(page) }
  shares.set(page, share)
  share.holders++
  // Makes a second call of the same release do nothing, so that it can't use up another caller's
  // hold.
  let isHeld = true
  return () => {
    if (!isHeld) return
    isHeld = false
    if (--share.holders) return
    share.stop()
    shares.delete(page)
  }
}
