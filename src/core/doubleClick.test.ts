import { beforeAll, expect, it, vi } from 'vitest'
import { guardDoubleClicks } from './doubleClick'

beforeAll(guardDoubleClicks)
let time = 0

/**
 * Dispatches the clicks in turn and returns the ids of the elements that received one. `at`: x position,
 * `after`: milliseconds since the last click.
 */
function pressed(page: string, halves: { on: string; detail: number; at?: number; after?: number }[]) {
  document.body.innerHTML = page
  const found: string[] = []
  document.body.onclick = ({ target }) => void found.push((target as Element).id)
  for (const { on, detail, at: clientX = 100, after = 5000 } of halves) {
    const click = new MouseEvent('click', { detail, clientX, bubbles: true, cancelable: true })
    Object.defineProperty(click, 'timeStamp', { value: (time += after) })
    document.getElementById(on)!.dispatchEvent(click)
  }
  return found
}

const rows = '<button id="first"></button><button id="second"></button>'
it.each([
  ['meets only what its first half has met', rows, 'second', 100, 200, ['first']],
  ['presses a button twice that counts', rows, 'first', 100, 200, ['first', 'first']],
  ['is two taps when it comes elsewhere', rows, 'second', 180, 200, ['first', 'second']],
  ['is two presses when there was time to look', rows, 'second', 100, 400, ['first', 'second']],
  ['goes one step on', `<footer data-once>${rows}</footer>`, 'first', 100, 200, ['first']],
  ['presses nothing new', `${rows}<i style="--unnoticed: 1" id="new"></i>`, 'new', 110, 900, ['first']],
  [
    'presses a new button elsewhere',
    `${rows}<i style="--unnoticed: 1" id="new"></i>`,
    'new',
    180,
    900,
    ['first', 'new'],
  ],
  [
    'presses nothing that closes',
    `<div role="dialog" data-state="closed">${rows}</div>`,
    'first',
    100,
    200,
    [],
  ],
])('a double click %s', (_does, page, second, at, after, expected) => {
  expect(
    pressed(page, [
      { on: 'first', detail: 1 },
      { on: second, detail: 2, at, after },
    ]),
  ).toEqual(expected)
})

it('presses a new button in the same place once something was typed for it', () => {
  const type = (data: string) => window.dispatchEvent(new InputEvent('beforeinput', { data }))
  const press = () =>
    pressed('<button style="--unnoticed: 1" id="next"></button>', [{ on: 'next', detail: 1 }])
  pressed(rows, [{ on: 'first', detail: 1 }])
  type(' ')
  expect(press()).toEqual([])
  type('8')
  expect(press()).toEqual(['next'])
})

it('toggles a checkbox by its label as by its box', () => {
  document.body.innerHTML = '<label for="box"></label><button id="box"></button>'
  const ticked = vi.fn()
  document.getElementById('box')!.onclick = ticked
  for (const detail of [1, 2])
    document.querySelector('label')!.dispatchEvent(new MouseEvent('click', { detail, bubbles: true }))
  expect(ticked).toHaveBeenCalledTimes(2)
})
