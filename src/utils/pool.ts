/** How many requests of one task may be under way at once. */
const AT_ONCE = 4

/**
 * Does the same with many things, four at a time: the next begins as soon as one has ended. Answers in the order of the items; the
 * first failure is that of all, and nothing more begins after it.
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
 * The same where each counts by itself: answers as `Promise.allSettled` does. To stop half-way, let `work` end without doing
 * anything.
 */
export function settleInPool<Item, Answer>(
  items: readonly Item[],
  work: (item: Item) => Promise<Answer>,
): Promise<PromiseSettledResult<Answer>[]> {
  return mapInPool(items, async (item) => (await Promise.allSettled([work(item)]))[0])
}
