/*
 * Checks that a 4-character ending leaves 96 of 100 characters for the name.
 */
import { expect, it } from 'vitest'
import { withEnding } from './withEnding'

it('shortens a long name, but keeps the ending', () => {
  expect(withEnding('심사', ' 재심사')).toBe('심사 재심사')
  expect(withEnding('가'.repeat(100), ' 재심사')).toBe(`${'가'.repeat(96)} 재심사`)
})
