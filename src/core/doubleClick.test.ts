import { beforeAll, expect, it } from 'vitest'
import { guardDoubleClicks } from './doubleClick'

beforeAll(guardDoubleClicks)

/** Each half of a click: what it meets, and where; the buttons that were pressed by it. */
function pressed(page: string, halves: { on: string; detail: number; at?: number }[]) {
  document.body.innerHTML = page
  const found: string[] = []
  document.body.onclick = ({ target }) => void found.push((target as Element).id)
  for (const { on, detail, at: clientX = 100 } of halves)
    document
      .getElementById(on)!
      .dispatchEvent(new MouseEvent('click', { detail, clientX, bubbles: true, cancelable: true }))
  return found
}

const rows = '<button id="first"></button><button id="second"></button>'
it.each([
  ['meets only what its first half has met', rows, 'second', 100, ['first']],
  ['presses a button twice that counts', rows, 'first', 100, ['first', 'first']],
  ['is two taps when it comes elsewhere', rows, 'second', 180, ['first', 'second']],
  ['goes one step on', `<footer data-once>${rows}</footer>`, 'first', 100, ['first']],
  ['presses nothing that closes', `<div role="dialog" data-state="closed">${rows}</div>`, 'first', 100, []],
])('a double click %s', (_does, page, second, at, expected) => {
  expect(
    pressed(page, [
      { on: 'first', detail: 1 },
      { on: second, detail: 2, at },
    ]),
  ).toEqual(expected)
})
