/*
 * Checks request ids, the keeper that reuses them for an unchanged body, and the digit filter for
 * input fields.
 */
import { expect, it } from 'vitest'
import { applyDigitInput, digitsOnly } from './digits'
import { createRequestId, createRequestIdKeeper } from './requestIdentity'

it('creates version 4 ids even without `randomUUID`', () => {
  // All bytes are 0xff, so the `4` and the `b` in the expected id can come only from the version
  // and variant bits.
  const random = { getRandomValues: <T>(bytes: T) => (bytes as Uint8Array).fill(0xff) as T }
  expect(createRequestId(random as never)).toBe('ffffffff-ffff-4fff-bfff-ffffffffffff')
  expect(createRequestId()).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/)
})

it('keeps the identity exactly as long as the body', () => {
  let made = 0
  const stamp = createRequestIdKeeper(() => `id${++made}`)
  const bodies = [
    { a: 1, b: 2 },
    { a: 1, b: 2 },
    { a: 1, b: 3 },
    { b: 3, a: 1 },
    { a: 1, b: 2 },
  ]
  // Bodies are compared as JSON text, so another order of keys already makes a new id. Only the
  // last body is remembered: the first one gets `id4` when it returns.
  expect(bodies.map((body) => stamp(body).request_id)).toEqual(['id1', 'id1', 'id2', 'id3', 'id4'])
  // The id goes into a copy, and the caller's body stays as it was.
  expect(bodies[0]).toEqual({ a: 1, b: 2 })
  expect(createRequestIdKeeper(() => 'first')({})).toEqual({ request_id: 'first' })
})

it('keeps digits only, also in the field itself', () => {
  expect([digitsOnly('010-1234-5678', 11), digitsOnly('a12b34567', 5), digitsOnly(undefined)]).toEqual([
    '01012345678',
    '12345',
    '',
  ])
  const field = Object.assign(document.createElement('input'), { value: '12 34' })
  let answer = ''
  field.addEventListener('input', (event) => (answer = applyDigitInput(event, 8)))
  field.dispatchEvent(new Event('input'))
  expect([field.value, answer]).toEqual(['1234', '1234'])
})
