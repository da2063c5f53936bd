/*
 * Plays a thousand numbered stories in which a guardian presses the button up to twelve times over
 * a changing connection. Whatever happens, only the current consents may be sent, the result must
 * admit it if the server holds others, and the guardian must get an answer in the end.
 */
import { expect, it } from 'vitest'
import { createChance, createConnection, refusal } from '../../../tests/stories'
import { createSignedWrite } from './signedWrite'

/** A guardian signs a form that accepts one signature, and changes a consent between attempts. */
async function sign(story: number) {
  const chance = createChance(story)
  const connection = createConnection(chance)
  let stored: { consents: string[] } | undefined
  const consents = ['photo']
  const signed = createSignedWrite(() => connection.request(() => (stored ? 'received' : undefined)))
  const send = (body: { consents: string[] }) =>
    signed.sign(body, () => {
      expect(body.consents, `story ${story}: sends what was taken back`).toEqual(consents)
      return connection.request(() => {
        // A form that is already signed is refused, which makes `sign` look for the earlier
        // signature. On a bad connection a refusal may also come by chance.
        if (stored || (!connection.isGood && chance.once(6))) throw refusal(400)
        stored = body
        return 'received'
      })
    })
  for (let press = 0; press < 12; press++) {
    // Presses 10 and 11 have a good connection, so a story that still isn't over by then has
    // failed.
    connection.isGood = press > 9
    // Switches the consent: `photo` is taken out if present and put back if not.
    if (chance.once(2)) consents.splice(0, 1, ...(consents.length ? [] : ['photo']))
    try {
      const { isEarlier } = await send({ consents: [...consents] })
      // Without `isEarlier`, the stored consents must be those on screen now.
      if (!isEarlier) expect(stored, `story ${story}: tells of what it doesn't hold`).toEqual({ consents })
      return
    } catch {
      // Ignore the error: the form has reported that nothing was submitted.
    }
  }
  expect.fail(`story ${story}: nobody gets out of it`)
}
it('submits the latest signed version, or says that an earlier one was submitted', async () => {
  for (let story = 0; story < 1000; story++) await sign(story)
})
