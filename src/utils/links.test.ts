/*
 * Checks which addresses from records may be followed as links, and which may be opened where only
 * https is accepted.
 */
import { expect, it } from 'vitest'
import { safeLink, secureAddress } from './links'

// The base has a scheme of its own, so a relative path resolves to the client and is allowed.
// `URL` drops the tab in "java\tscript:", which reveals the forbidden scheme.
it.each([
  ['https://drive.google.com/file/d/1', true],
  [' /center/a/member ', true],
  ['orvena://app/center/a', true],
  ['mailto:a@example.com', true],
  ['tel:010', false],
  ['java\tscript:alert(1)', false],
  ['data:text/html,x', false],
  ['blob:https://a.example/1', false],
  ['orvena://other/', false],
  ['', false],
  [{ href: 'https://a.example' }, false],
])('%j: %s', (address, isSafe) => {
  expect(safeLink(address, ['mailto:'], 'orvena://app/index.html')).toBe(
    isSafe ? String(address).trim() : undefined,
  )
})

it.each([
  ['https://pay.example/point', 'https://pay.example/point'],
  ['http://pay.example/point', undefined],
  ['https://pay.example@elsewhere.example/', undefined],
  ['https://:secret@pay.example/', undefined],
  ['/point', undefined],
  [undefined, undefined],
])('%j opens as %s', (address, opened) => expect(secureAddress(address)).toBe(opened))
