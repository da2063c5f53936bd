/*
 * Checks partial, already hyphenated and overlong input; digits after the tenth are dropped.
 */
import { expect, test } from 'vitest'
import { formatBusinessNumber } from './businessNumber'

test.each([
  ['123', '123'],
  ['12345', '123-45'],
  ['123-456', '123-45-6'],
  ['123456789012', '123-45-67890'],
])('a business number %s reads %s', (given, shown) => expect(formatBusinessNumber(given)).toBe(shown))
