/**
 * Whoever takes a row out by its own button would lose the focus with it, and begin at the top of the page again. It goes on to
 * the next row, or the one before: to the row and none of its buttons, so that an Enter held too long takes out no second one.
 */
export function keepFocusNearRemovedRows() {
  window.addEventListener(
    'click',
    ({ target }) => {
      const button = (target as Element).closest('button')
      if (!button) return
      const address = location.href
      const rows = [...rowsAround(button)]
      requestAnimationFrame(() => {
        if (button.isConnected || document.activeElement !== document.body || location.href !== address)
          return
        const place = rows.findLast(({ row }) => !row.isConnected)?.neighbours.find((row) => row.isConnected)
        if (place) focusOn(place)
      })
    },
    true,
  )
}

/** What stands around a button, and beside it others of its kind, each with a button of the same name. */
function* rowsAround(button: Element) {
  const isAlike = (row: Element | null): row is HTMLElement =>
    [...(row?.querySelectorAll('button') ?? [])].some((one) => one.textContent === button.textContent)
  for (let row = button.parentElement; row && row !== document.body; row = row.parentElement)
    yield { row, neighbours: [row.nextElementSibling, row.previousElementSibling].filter(isAlike) }
}

function focusOn(row: HTMLElement) {
  if (row.tabIndex < 0) row.tabIndex = -1
  row.focus({ preventScroll: true })
}
