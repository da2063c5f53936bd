/** How many requests of one task may be under way at once. */
const AT_ONCE = 4

/**
 * Runs `work` for each item, four at a time. Returns the results in the order of the items. Rejects with the first failure, and
 * starts nothing more after it.
 */
export async function mapInPool<Item, Answer>(
  items: readonly Item[],
  work: (item: Item) => Promise<Answer>,
): Promise<Answer[]> {
  const answers: Answer[] = []
  const waiting = items.entries()
  let hasFailed = false
  await Promise.all(Array.from({ length: AT_ONCE }, takeNext))
  return answers

  async function takeNext() {
    for (const [at, item] of waiting) {
      if (hasFailed) return
      try {
        answers[at] = await work(item)
      } catch (cause) {
        hasFailed = true
        throw cause
      }
    }
  }
}

/**
 * Like `mapInPool`, but continues after a failure and returns the results of `Promise.allSettled`. To stop half-way, let `work`
 * return without doing anything.
 */
export function settleInPool<Item, Answer>(
  items: readonly Item[],
  work: (item: Item) => Promise<Answer>,
): Promise<PromiseSettledResult<Answer>[]> {
  return mapInPool(items, async (item) => (await Promise.allSettled([work(item)]))[0])
}
