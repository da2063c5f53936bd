/** How many requests of one task may be under way at once. */
const AT_ONCE = 4

/**
 * Does the same with many things, four at a time: the next begins as soon as one has ended. Answers as `Promise.allSettled`
 * does, in the order of the items. To stop half-way, let `work` end without doing anything.
 */
export async function settleInPool<Item, Answer>(
  items: readonly Item[],
  work: (item: Item) => Promise<Answer>,
): Promise<PromiseSettledResult<Answer>[]> {
  const outcomes: PromiseSettledResult<Answer>[] = []
  const waiting = items.entries()
  await Promise.all(Array.from({ length: AT_ONCE }, takeNext))
  return outcomes

  async function takeNext() {
    for (const [at, item] of waiting) [outcomes[at]] = await Promise.allSettled([work(item)])
  }
}
