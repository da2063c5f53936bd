import { expect, test } from 'vitest'
import { isAllowedExternalUrl, isInternalUrl, pageSource } from './addresses'
import { isOwnPage, pagesArgument } from './pagesArgument'

const packaged = pageSource(true, '')
const development = pageSource(false, 'http://localhost:5173/')

test.each([
  // Columns: the address, and whether the packaged window, the window in development and the operating
  // system may open it.
  ['orvena://app/privacy.html', true, false, false],
  ['http://localhost:5173/login', false, true, true],
  ['http://localhost:51730/', false, false, true],
  ['http://localhost:5173@evil.example/', false, false, true],
  ['HTTPS://example.com/', false, false, true],
  ['mailto:a@example.com', false, false, true],
  ['tel:0212345678', false, false, true],
  ['file:///home/a/report.pdf', true, false, false],
  ['file://server/share/report.pdf', false, false, false],
  ['file:////server/share/report.pdf', false, false, false],
  ['javascript:alert(1)', false, false, false],
  ['data:text/html,x', false, false, false],
  ['about:blank', false, false, false],
  ['/login', false, false, false],
  ['', false, false, false],
])('%j', (url, inPackaged, inDevelopment, outside) => {
  expect([isInternalUrl(url, packaged), isInternalUrl(url, development), isAllowedExternalUrl(url)]).toEqual([
    inPackaged,
    inDevelopment,
    outside,
  ])
})

test('only the client’s own pages get the bridge', () => {
  const hasBridge = (start: string, address: string) =>
    isOwnPage(['--type=renderer', pagesArgument(start)], address)
  expect([
    hasBridge(packaged.start, 'orvena://app/index.html#/login'),
    hasBridge(packaged.start, 'file:///home/a/page.html'),
    hasBridge(development.start, 'http://localhost:5173/login'),
    hasBridge(development.start, 'http://localhost:51730/'),
    isOwnPage([], 'orvena://app/index.html'),
  ]).toEqual([true, false, true, false, false])
})
