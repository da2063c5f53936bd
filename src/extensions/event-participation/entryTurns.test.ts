/*
 * Checks the order in which entries without a result come up, using an in-memory list that is
 * paged like the server's.
 */
import { expect, it } from 'vitest'
import { createNextEntryFinder } from './entryTurns'
import type { EventEntryRow } from './records'

/** Creates entries without a result, 100 per page. Removing an id from `empty` records its result. */
function turnsOf(count: number) {
  const empty = new Set(Array.from({ length: count }, (_, at) => at + 1))
  const turns = createNextEntryFinder(async ({ page }: any) => ({
    results: [...empty].slice((page - 1) * 100, page * 100).map((id) => ({ id }) as EventEntryRow),
    count: empty.size,
  }))
  return { empty, turns, next: async (saved: number) => (await turns.after(saved))?.id }
}

// No result is recorded here, so after 100 turns page 1 holds only shown entries and entry 101
// must come from page 2.
it('skips nobody, even if the first page is left without results', async () => {
  const { turns, next } = turnsOf(150)
  turns.begin(1)
  const seen = [1]
  for (let at = 1; at < 150; at++) seen.push((await next(seen.at(-1)!))!)
  expect(new Set(seen).size).toBe(150)
})

it('returns to skipped entries in turn, and ends when none is left', async () => {
  const { empty, turns, next } = turnsOf(3)
  turns.begin(1)
  // After 3 all have been shown, so the one shown longest ago follows: 1, then 2, then 3.
  expect([await next(1), await next(2), await next(3), await next(1), await next(2)]).toEqual([2, 3, 1, 2, 3])
  empty.delete(3)
  empty.delete(1)
  expect(await next(3)).toBe(2)
  expect(await next(2)).toBeUndefined()
})
