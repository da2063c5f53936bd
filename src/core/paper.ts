import { applyTheme, currentTheme, type Theme } from './theme'

/** Pixels of an A4 sheet within the margins that browsers leave. */
const A4 = { short: 718, long: 1047 }
/** Height in pixels that the page's title, the chosen filters and a note below need on the first sheet. */
const HEAD = 280
/** Factor by which browsers shrink a wide page on their own. Letters stay readable at that size. */
const REDUCTION = 1.25
const WIDE = "table, [class*='overflow-auto']:not([data-one-sheet]) > *, [class*='overflow-x-auto'] > *"

/**
 * Prepares pages for printing: always in the light theme, and in landscape if something needs the width.
 * Anything still wider is shrunk until it fits. A box with `data-one-sheet` must not be divided: it gets
 * the orientation that leaves it larger, and `--reduction` tells its text by how much it was shrunk.
 */
export function preparePaper() {
  const root = document.documentElement
  let shown: Theme
  // `capture`: the light theme has to be set before charts read their colours for printing.
  window.addEventListener('beforeprint', prepare, { capture: true })
  window.addEventListener('afterprint', putBack, { capture: true })
  // When this event arrives, the page is as wide as the sheet, and the browser has already shrunk it, at most by
  // `REDUCTION`.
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
  // 0.96: shrunk letters are a little wider than the factor says.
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
