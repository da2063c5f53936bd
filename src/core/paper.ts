import { applyTheme, currentTheme, type Theme } from './theme'

/** Pixels of an A4 sheet within the margins that browsers leave. */
const A4 = { short: 718, long: 1047 }
/** Of the height: for the title of the page, what was chosen, and a note below. */
const HEAD = 280
/** So much browsers reduce by themselves before letters get small. */
const REDUCTION = 1.25
const WIDE = "table, [class*='overflow-auto']:not([data-one-sheet]) > *, [class*='overflow-x-auto'] > *"

/**
 * Paper is white, whatever the screen. It lies where something needs the width, and what is wider still is reduced until it is
 * whole. A box with `data-one-sheet` is a picture that must not be divided: it lies where that leaves it larger, and `--reduction`
 * tells its letters by how much it shrank.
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
    let isLying = neededWidth() > A4.short * REDUCTION
    for (const board of boards()) {
      const width = leastWidth(board)
      const fit = (wide: number, high: number) =>
        Math.min(1, wide / width, (high - HEAD) / board.scrollHeight)
      const [upright, lying] = [fit(A4.short, A4.long), fit(A4.long, A4.short)]
      isLying ||= lying > upright
      const reduction = isLying ? lying : upright
      board.style.cssText = `zoom: ${reduction}; --reduction: ${reduction}`
    }
    root.toggleAttribute('data-lying-paper', isLying)
  }

  function putBack() {
    applyTheme(shown)
    root.removeAttribute('data-lying-paper')
    for (const board of boards()) board.removeAttribute('style')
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
