import { expect, it } from 'vitest'
import { createChance, createConnection, refusal } from '../../tests/stories'
import { createIdempotentWrite } from './idempotentWrite'

interface Payment {
  amount: number
  key: string
}

/**
 * Simulates a user who records a payment over a bad connection and may correct the amount before trying again. Told to check the
 * payments, the user does so, and doesn't change one that is already recorded. `story` determines the random events.
 */
async function pay(story: number) {
  const chance = createChance(story)
  const connection = createConnection(chance)
  /** Some servers check the revision, the message points or the time before the idempotency key. */
  const refusesFirst = chance.once(2)
  const refuse = () => {
    if (!connection.isGood && chance.once(6)) throw refusal(chance.any([400, 403, 409, 429]))
  }
  const payments: Payment[] = []
  const { attempt, isUnsettled, note } = createIdempotentWrite((body: { amount: number }, key) =>
    connection.request(() => {
      if (refusesFirst) refuse()
      const known = payments.find((one) => one.key === key)
      if (known) return known
      if (!refusesFirst) refuse()
      payments.push({ ...body, key })
      return payments.at(-1)!
    }),
  )
  let amount = 1
  for (let press = 0; press < 12; press++) {
    connection.isGood = press > 9
    connection.arrive()
    // The amount can be changed: no request is pending, or the user has checked the payments.
    if (!isUnsettled.value && !payments.length && chance.once(2)) amount++
    try {
      const told = await attempt(() => ({ amount }))
      expect([payments, told.amount, note.value], `story ${story}`).toEqual([[told], amount, ''])
      return
    } catch {
      expect(payments.length, `story ${story}`).toBeLessThan(2)
    }
  }
  expect.fail(`story ${story}: nobody gets out of it`)
}
it('records a payment exactly once in random scenarios, and never locks the form for good', async () => {
  for (let story = 0; story < 1000; story++) await pay(story)
})
