/**
 * Moves the focus to the next or previous row after a row was removed by its own button. Without this the
 * focus would start again at the top of the page. It goes to the row itself and none of its buttons, so
 * that an Enter held too long doesn't remove another row. Rows often disappear only after a question and
 * the server's response.
 */
export function keepFocusNearRemovedRows() {
  let pressed: { button: Element; rows: ReturnType<typeof rowsAround>; page: string } | undefined
  const changes = new MutationObserver(() => {
    if (pressed && !pressed.button.isConnected) requestAnimationFrame(goOn)
  })
  window.addEventListener(
    'click',
    ({ target }) => {
      const button = (target as Element).closest('button')
      const rows = button ? rowsAround(button) : []
      // Ignore buttons outside of rows, such as "삭제" in the confirmation: `pressed` must stay the row's button.
      if (!button || !rows.some(({ neighbours }) => neighbours.length)) return
      pressed = { button, rows, page: location.pathname }
      changes.observe(document.body, { childList: true, subtree: true })
    },
    true,
  )

  function goOn() {
    if (!pressed) return
    const { rows, page } = pressed
    const next = rows.findLast(({ row }) => !row.isConnected)?.neighbours.find((row) => row.isConnected)
    const { activeElement } = document
    // The browser has lost the focus if it is on the page or dialog around the row, not on a control.
    const isLost = !!next && !!activeElement?.contains(next)
    // Wait while the question is still closing.
    if (!isLost && activeElement?.closest(PANEL)) return
    pressed = undefined
    changes.disconnect()
    if (isLost && location.pathname === page) focusOn(next)
  }
}
const PANEL = '[role$=dialog], [role=menu]'

/** Returns the elements around a button, each with those neighbours that have a button of the same name. */
function rowsAround(button: Element) {
  const isAlike = (row: Element | null): row is HTMLElement =>
    [...(row?.querySelectorAll('button') ?? [])].some((one) => one.textContent === button.textContent)
  const rows = []
  const end = button.closest(PANEL) ?? document.body
  for (let row = button.parentElement; row && row !== end; row = row.parentElement)
    rows.push({ row, neighbours: [row.nextElementSibling, row.previousElementSibling].filter(isAlike) })
  return rows
}

function focusOn(row: HTMLElement) {
  if (row.tabIndex < 0) row.tabIndex = -1
  row.focus({ preventScroll: true })
}
