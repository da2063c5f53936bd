import { createHash, randomBytes } from 'node:crypto'
import { expect, it, vi } from 'vitest'
import { sha256 } from './sha256'
import { digestInSoftware } from './sha256Software'

const expected = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex')

it('returns the same digest with and without `crypto.subtle`', async () => {
  const file = new Uint8Array(randomBytes(100_000))
  expect(await sha256(file)).toBe(expected(file))
  vi.stubGlobal('crypto', {})
  expect(await sha256(file)).toBe(expected(file))
  vi.unstubAllGlobals()
})

it.each([0, 1, 55, 56, 63, 64, 119, 120])('fills up the last block of %i bytes', (length) => {
  const bytes = new Uint8Array(length).fill(0xa5)
  expect(Buffer.from(digestInSoftware(bytes)).toString('hex')).toBe(expected(bytes))
})
