/*
 * Checks how digits are grouped with hyphens, for partly typed numbers as well as full ones.
 */
import { expect, test } from 'vitest'
import { formatBusinessNumber } from '@/utils/businessNumber'
import { formatCenterContact } from './centerContact'

// `02` is a group of its own. Nine digits then split as 2-3-4, and a tenth makes the middle group
// four long.
test.each([
  ['', ''],
  ['02', '02'],
  ['02312', '02-312'],
  ['023124567', '02-312-4567'],
  ['0231245678', '02-3124-5678'],
  ['031', '031'],
  ['0313124', '031-3124'],
  ['0313124567', '031-312-4567'],
  ['010.2954.8813', '010-2954-8813'],
  ['1588-1234', '1588-1234'],
  ['0507-123-4567', '0507-123-4567'],
  ['0507-1234-5678', '0507-1234-5678'],
])('a centre number %s is stored as %s', (given, stored) => expect(formatCenterContact(given)).toBe(stored))

// Digits after the tenth are dropped.
test.each([
  ['123', '123'],
  ['12345', '123-45'],
  ['123-456', '123-45-6'],
  ['123456789012', '123-45-67890'],
])('a business number %s reads %s', (given, shown) => expect(formatBusinessNumber(given)).toBe(shown))
