/*
 * Plays a form whose saves get scripted answers, and compares what reaches the server. Each entry
 * joins the text and the revision sent with it, so a repeated `a1` is the same body once more, and
 * `b2` shows that the form took over the revision stored by the earlier one.
 */
import { expect, it } from 'vitest'
import { ClientError } from '@/utils/clientError'
import { createSavesInOrder } from './savesInOrder'

/**
 * An error without a response leaves open whether the body was stored.
 */
const LOST = new Error('Network Error')
const refusal = (status: number) => Object.assign(new Error(), { response: { status } })

/** A record in a form that is saved after each change; `answers` are those of the server in their order, else the next revision. */
function form(answers: (Error | undefined)[]) {
  const sent: string[] = []
  let revision = 1
  const saves = createSavesInOrder({
    async send(body: { text: string; revision: number }) {
      sent.push(`${body.text}${body.revision}`)
      const answer = answers.shift()
      if (answer) throw answer
      return { revision: body.revision + 1 }
    },
    follow: (stored) => (revision = stored.revision),
  })
  // The body is built inside the callback, so it picks up the revision that `follow` has just set.
  // Errors are dropped because only the sent bodies matter here.
  const save = (text: string) => saves.save(() => ({ text, revision })).catch(() => {})
  return { sent, save }
}

// With two lost answers, the save of `b` only repeats `a1` and then fails, so `b` itself isn't
// sent. The save of `c` repeats `a1` once more, learns revision 2 and sends `c2`.
it.each<[string, (Error | undefined)[], string[]]>([
  ['follow their own earlier ones', [LOST], ['a1', 'a1', 'b2']],
  ['wait until that is settled', [LOST, LOST], ['a1', 'a1', 'a1', 'c2']],
  ['wait while only a gateway answers', [LOST, refusal(503)], ['a1', 'a1', 'a1', 'c2']],
  ['wait for a session', [LOST, refusal(401)], ['a1', 'a1', 'a1', 'c2']],
  ['take the place of what the server refuses', [LOST, refusal(400)], ['a1', 'a1', 'b1']],
  ['take the place of what the server stumbles over', [refusal(500), refusal(500)], ['a1', 'a1', 'b1']],
  ['go alone after a refusal', [refusal(400)], ['a1', 'b1']],
  ['are refused because of a colleague', [LOST, refusal(409), refusal(409)], ['a1', 'a1', 'b1', 'c1']],
])('new words %s', async (_what, answers, expected) => {
  const { sent, save } = form(answers)
  await save('a')
  await save('b')
  // A third save is made only in the cases that expect another entry.
  if (sent.length < expected.length) await save('c')
  expect(sent).toEqual(expected)
})

it('remembers what was sent when the client itself refuses the next attempt, and sends the same only once more', async () => {
  // The second `a` equals the unanswered body, so it is sent directly, without a repetition ahead
  // of it. The client's refusal settles nothing, so `a1` still goes before `b2`.
  const { sent, save } = form([LOST, new ClientError('이미지를 저장하고 있습니다.')])
  for (const text of ['a', 'a', 'b']) await save(text)
  expect(sent).toEqual(['a1', 'a1', 'a1', 'b2'])
})
