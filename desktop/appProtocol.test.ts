import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { answerAppRequest, isAppUrl } from './appProtocol'

const root = mkdtempSync(join(tmpdir(), 'bundle-'))
writeFileSync(join(root, 'index.html'), '<p>첫 화면</p>')
writeFileSync(join(root, '..hidden.js'), '')
afterAll(() => rmSync(root, { recursive: true }))

test.each([
  ['GET', 'orvena://app/', 200],
  ['GET', 'orvena://app/index.html?a=1#/center/A1/member', 200],
  ['HEAD', 'orvena://app/index.html', 200],
  ['GET', 'orvena://app/center/A1/member', 404],
  ['POST', 'orvena://other/', 405],
  ['GET', 'orvena://other/', 403],
  ['GET', 'orvena://app:80/', 403],
  ['GET', 'orvena://app/..%2f..%2f..%2fetc%2fpasswd', 403],
  ['GET', 'orvena://app/..hidden.js', 403],
  ['GET', 'orvena://app/x%2f..', 403],
  ['GET', 'orvena://app/a%5cb', 403],
  ['GET', 'orvena://app/a%00', 403],
  ['GET', 'orvena://app/c:/x', 403],
  ['GET', 'orvena://app/%E0%A4', 403],
])('%s %s answers %i', async (method, url, status) => {
  expect((await answerAppRequest(root, new Request(url, { method }))).status).toBe(status)
})

test('a response has the file’s type, and no content for a HEAD request', async () => {
  const get = await answerAppRequest(root, new Request('orvena://app/'))
  expect([get.headers.get('Content-Type'), await get.text()]).toEqual([
    'text/html; charset=utf-8',
    '<p>첫 화면</p>',
  ])
  const head = await answerAppRequest(root, new Request('orvena://app/', { method: 'HEAD' }))
  expect([head.headers.get('Content-Type'), await head.text()]).toEqual(['text/html; charset=utf-8', ''])
})

test('refuses an address with a user name', () => {
  expect(['ORVENA://app/x', 'orvena://me@app/', 'orvena://:pw@app/', 'app'].map(isAppUrl)).toEqual([
    true,
    false,
    false,
    false,
  ])
})
