const LOST = Object.assign(new Error('Network Error'), { isAxiosError: true })
export const refusal = (status: number, data: unknown = {}) =>
  Object.assign(new Error(`${status}`), { isAxiosError: true, response: { status, data } })

/** Creates a random generator that returns the same sequence for the same number. */
export function createChance(story: number) {
  let seed = story * 7919 + 1
  const next = () => (seed = (seed * 48_271) % 2_147_483_647)
  for (let warmUp = 0; warmUp < 5; warmUp++) next()
  return {
    /** Returns true once in `times` calls on average. */
    once: (times: number) => next() % times === 0,
    any: <One>(list: readonly One[]) => list[next() % list.length]!,
  }
}
export type Chance = ReturnType<typeof createChance>

/**
 * Simulates a bad connection: a request is answered, lost on its way, or carried out without a response,
 * at once or later. Late requests are carried out before the next one, or when `arrive` is called.
 */
export function createConnection(chance: Chance) {
  let late: (() => unknown)[] = []
  const connection = { isGood: false, arrive, request }
  return connection

  function arrive() {
    const waiting = late
    late = []
    for (const one of waiting)
      try {
        one()
      } catch {
        // Ignore refusals: the client no longer waits for this request.
      }
  }

  async function request<Answer>(carryOut: () => Answer): Promise<Answer> {
    arrive()
    const fate = connection.isGood
      ? 'answered'
      : chance.any(['answered', 'answered', 'unanswered', 'lost', 'late'])
    if (fate === 'lost') throw LOST
    if (fate === 'late') late.push(carryOut)
    if (fate === 'late') throw LOST
    const answer = carryOut()
    if (fate === 'unanswered') throw LOST
    return answer
  }
}
