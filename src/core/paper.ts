import { applyTheme, currentTheme, type Theme } from './theme'

/** Pixels of an A4 sheet within the margins that browsers leave. */
const A4 = { short: 718, long: 1047 }
/** Of the height: for the title of the page, what was chosen, and a note below. */
const HEAD = 280
/** So much browsers reduce by themselves before letters get small. */
const REDUCTION = 1.25
const WIDE = "table, [class*='overflow-auto'] > *, [class*='overflow-x-auto'] > *"

/**
 * Paper is white, whatever the screen. It lies where something needs the width, and what is wider still is reduced until it is
 * whole. A box with `data-one-sheet` is a picture that must not be divided.
 */
export function preparePaper() {
  const root = document.documentElement
  let shown: Theme
  // Before everybody else: charts read their colours from the page.
  window.addEventListener('beforeprint', prepare, { capture: true })
  window.addEventListener('afterprint', putBack, { capture: true })
  // By then the page has the width of the sheet, and the browser has reduced it as far as it does.
  window.matchMedia('print').addEventListener('change', ({ matches }) => reduce(matches))

  function prepare() {
    shown = currentTheme()
    applyTheme('light')
    const isLying = neededWidth() > A4.short * REDUCTION
    root.toggleAttribute('data-lying-paper', isLying)
    const height = (isLying ? A4.short : A4.long) - HEAD
    for (const board of boards()) board.style.zoom = String(Math.min(1, height / board.scrollHeight))
  }

  function putBack() {
    applyTheme(shown)
    root.removeAttribute('data-lying-paper')
    for (const board of boards()) board.style.zoom = ''
  }
}

const boards = () => document.querySelectorAll<HTMLElement>('[data-one-sheet]')

function reduce(isPaper: boolean) {
  const { clientWidth, scrollWidth, style } = document.body
  // Small letters need a little more room.
  style.zoom = isPaper && scrollWidth > clientWidth ? String((clientWidth / scrollWidth) * 0.96) : ''
}

function neededWidth() {
  const scope = document.querySelector('body > [role=dialog]') ?? document.querySelector('[data-page-area]')
  return Math.max(0, ...[...(scope?.querySelectorAll<HTMLElement>(WIDE) ?? [])].map(leastWidth))
}

function leastWidth(box: HTMLElement) {
  const { width } = box.style
  box.style.width = 'min-content'
  const least = box.offsetWidth
  box.style.width = width
  const tools = [...box.querySelectorAll<HTMLElement>("th:is([data-cell='select'], [data-cell='actions'])")]
  return tools.reduce((left, { offsetWidth }) => left - offsetWidth, least)
}
