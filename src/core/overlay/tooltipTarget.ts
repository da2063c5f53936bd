/** Elements that may have a tooltip: those with a text for it, and controls whose name may not be visible. */
const TOOLTIP_TARGET_SELECTOR =
  '[data-tooltip], button[aria-label], a[aria-label], [role="button"][aria-label]'

/**
 * Tested with `closest`, so a match on an element further out excludes everything inside it.
 */
const EXCLUDED = '[inert], [aria-hidden="true"], [data-tooltip-disabled], [data-grace-area-trigger]'
const CONTROL = 'button, a, input, [tabindex]'
const DIALOG_CLOSE = ':is([role="dialog"], [role="alertdialog"]) [data-slot="close"]'
const CUTTING = '.truncate, .line-clamp-1, .line-clamp-2'
const CHOICE = '[role="radio"], [role="checkbox"], [role="switch"]'
/**
 * Also matches the empty string, so a button without visible text counts as an icon.
 */
const SIGNS_ONLY = /^[\d\s×+−–?…⋮]*$/

export interface TooltipCandidate {
  element: HTMLElement
  /** Element that can have the focus: screen readers read the description there. */
  control: HTMLElement
  text: string
}

/** Returns the tooltip for the element under the pointer or the focus, unless it would repeat visible text. */
export function resolveTooltipTarget(node: Node | null): TooltipCandidate | undefined {
  const start = node instanceof Element ? node : node?.parentElement
  const element = start?.closest<HTMLElement>(TOOLTIP_TARGET_SELECTOR)
  if (!element || element.closest(EXCLUDED) || element.getAttribute('aria-expanded') === 'true') return
  // The nearest `data-tooltip` wins, even from an element around the control: a labelled button in
  // a cell with a tooltip shows the cell's text.
  const explicit = tidy(element.closest('[data-tooltip]')?.getAttribute('data-tooltip'))
  const label = tidy(element.getAttribute('aria-label'))
  // A dialog's close button gets a tooltip only if that says more than its label.
  if (element.matches(DIALOG_CLOSE) && (!explicit || explicit === label)) return

  const written = visibleTextOf(element) || labelTextOf(element)
  // On a disabled control only a text that adds something is worth showing, such as the reason why
  // it can't be used.
  if (isDisabled(element) && (!explicit || explicit === label || explicit === written)) return
  const isIconOnly = SIGNS_ONLY.test(written)
  const text = explicit || (isIconOnly ? label : '')
  // A text equal to the visible one is shown only if that is cut off: a cell reading "강나연" with
  // the same tooltip stays without one until its text no longer fits. Icons skip this test, so "+"
  // labelled "추가" shows its label.
  if (!text || (!isIconOnly && text === written && !isCutOff(element))) return
  return { element, control: controlOf(element), text }
}

/** Returns the visible text of an element. */
function visibleTextOf(element: Element): string {
  const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
  const texts: string[] = []
  while (walker.nextNode()) if (isSeen(walker.currentNode as Text)) texts.push(walker.currentNode.nodeValue!)
  return tidy(texts.join(' '))
}

/** Returns the visible labels of checkboxes, switches and radio buttons. */
function labelTextOf(element: HTMLElement) {
  // The name of such a control stands beside it in a `label`, not inside it.
  if (!element.matches(CHOICE)) return ''
  return [...((element as HTMLButtonElement).labels ?? [])].map(visibleTextOf).join(' ')
}

function isSeen(text: Text) {
  const parent = text.parentElement
  if (!parent || parent.closest('svg, .sr-only, [aria-hidden="true"]')) return false
  const { visibility, display } = getComputedStyle(parent)
  if (visibility === 'hidden' || display === 'none') return false
  // A text node has no box of its own, so a range around it supplies the sizes. Text without a
  // piece larger than 1 pixel both ways counts as unseen.
  const range = document.createRange()
  range.selectNodeContents(text)
  return [...range.getClientRects()].some(({ width, height }) => width > 1 && height > 1)
}

/**
 * Prefers the element itself, then the first control inside it, and falls back to the element if
 * there is none.
 */
function controlOf(element: HTMLElement) {
  if (element.matches(`${CONTROL}, [role="button"]`)) return element
  return element.querySelector<HTMLElement>(CONTROL) ?? element
}

function isCutOff(element: Element) {
  if (element.scrollWidth > element.clientWidth + 1) return true
  // Clamped lines are cut at the bottom, which the width doesn't show.
  if (element.matches('.line-clamp-1, .line-clamp-2') && isTooTall(element)) return true
  return [...element.querySelectorAll(CUTTING)].some(
    (inner) => inner.scrollWidth > inner.clientWidth + 1 || isTooTall(inner),
  )
}

const isTooTall = (element: Element) => element.scrollHeight > element.clientHeight + 1
const isDisabled = (element: Element) =>
  element.matches(':disabled') || element.getAttribute('aria-disabled') === 'true'
/**
 * Evens out line breaks and double spaces, so that tooltip, label and visible text can be compared
 * with `===`.
 */
const tidy = (text: string | null | undefined) => (text ?? '').replace(/\s+/g, ' ').trim()
