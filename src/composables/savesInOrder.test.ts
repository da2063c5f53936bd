/*
 * Checks what a save does when the outcome of an earlier request is unknown. The outcome of that
 * request has to be settled first, by repeating the request or by reading the record, so that the
 * new text goes out with the right revision. Fake servers note what reaches them, and the tests
 * compare this with the expected sequence or look at the stored record. Revisions link the steps:
 * a stored save raises the revision by one, and `follow` hands the result of a settled request
 * back to the form.
 */
import { expect, it } from 'vitest'
import { ClientError } from '@/utils/clientError'
import { createChance, createConnection, refusal } from '../../tests/stories'
import { createSavesInOrder } from './savesInOrder'

/**
 * An error without a response says nothing about whether the server has stored the request, unlike
 * a refusal with a status.
 */
const LOST = new Error('Network Error')

/**
 * A form that saves after each change. `answers` are the server's responses in order; `undefined` saves and returns the next
 * revision.
 */
function form(answers: (Error | undefined)[]) {
  const sent: string[] = []
  let revision = 1
  const saves = createSavesInOrder({
    async send(body: { text: string; revision: number }) {
      // Noted before the answer is chosen, so requests that fail are listed too. Text a with
      // revision 1 becomes "a1". Once `answers` is used up, `shift` returns `undefined` and
      // requests succeed.
      sent.push(`${body.text}${body.revision}`)
      const answer = answers.shift()
      if (answer) throw answer
      return { revision: body.revision + 1 }
    },
    follow: (stored) => (revision = stored.revision),
  })
  // The body is passed as a function because the revision may change during the save: after a lost
  // a1, the repeat raises it to 2, and only then is b2 built. Errors are dropped, as these tests
  // judge by `sent` alone.
  const save = (text: string) => saves.save(() => ({ text, revision })).catch(() => {})
  return { sent, save }
}

// A repeated request stays unsettled after silence, a 503 or a 401, so the next save repeats it
// again. A 400, 409 or second 500 settles it, and the new text follows at once with the old
// revision. A first 500 still leaves the outcome open, whereas a first 400 doesn't.
it.each<[string, (Error | undefined)[], string[]]>([
  ['follow their own earlier ones', [LOST], ['a1', 'a1', 'b2']],
  ['wait until that is settled', [LOST, LOST], ['a1', 'a1', 'a1', 'c2']],
  ['wait while only a gateway answers', [LOST, refusal(503)], ['a1', 'a1', 'a1', 'c2']],
  ['wait for a session', [LOST, refusal(401)], ['a1', 'a1', 'a1', 'c2']],
  ['take the place of what the server refuses', [LOST, refusal(400)], ['a1', 'a1', 'b1']],
  ['take the place of what the server stumbles over', [refusal(500), refusal(500)], ['a1', 'a1', 'b1']],
  ['go alone after a refusal', [refusal(400)], ['a1', 'b1']],
  ['are refused because of a colleague', [LOST, refusal(409), refusal(409)], ['a1', 'a1', 'b1', 'c1']],
])('new text after an earlier save: %s', async (_what, answers, expected) => {
  const { sent, save } = form(answers)
  await save('a')
  await save('b')
  // Rows whose first two saves already give the full sequence stop here, since a third would add a
  // request.
  if (sent.length < expected.length) await save('c')
  expect(sent).toEqual(expected)
})

// The client's own error tells nothing about the lost a1, which therefore stays open. The third
// save repeats it, gets revision 2 and sends b2.
it('repeats a request without a response after the client itself has refused an attempt, and only once', async () => {
  const { sent, save } = form([LOST, new ClientError('이미지를 저장하고 있습니다.')])
  for (const text of ['a', 'a', 'b']) await save(text)
  expect(sent).toEqual(['a1', 'a1', 'a1', 'b2'])
})

/** Creates a record whose people can't be changed later. Each step is the form's content at one press of "save". */
async function register(answers: (Error | undefined)[], steps: string[]) {
  const sent: string[] = []
  let revision: number | undefined
  const saves = createSavesInOrder({
    async send({ text, revision: seen }: { text: string; revision?: number }) {
      // Without a revision the request creates a record, noted as "a kim". With one it changes the
      // record, noted as "b kim in 1".
      sent.push(seen ? `${text} in ${seen}` : text)
      const answer = answers.shift()
      if (answer) throw answer
      return { revision: (seen ?? 0) + 1 }
    },
    follow: (stored) => void (revision = stored.revision),
    // The second word stands for the people, so "a kim" and "b kim" can be the same record, but "a
    // lee" can't.
    lasting: ({ text }) => text.split(' ')[1],
  })
  const fixed: boolean[] = []
  for (const text of steps) {
    await saves.save(() => ({ text, revision })).catch(() => {})
    // Read after each step, whether the save succeeded or not, so `fixed` has one entry per step.
    fixed.push(saves.isFixed.value)
  }
  return { sent, fixed }
}

// While a creation is in doubt, its people are fixed, because a repeat must not create a second
// record. A second silence or a second 500 frees them, and "a lee" is then sent without repeating
// "a kim" first.
it.each<[string, (Error | undefined)[], string[], string[], boolean[]]>([
  ['is made once', [LOST], ['a kim', 'a kim'], ['a kim', 'a kim'], [true, false]],
  ['is made once, then changed', [LOST], ['a kim', 'b kim'], ['a kim', 'a kim', 'b kim in 1'], [true, true]],
  [
    'keeps its people while a change is lost',
    [LOST, undefined, LOST],
    ['a kim', 'b kim', 'c kim'],
    ['a kim', 'a kim', 'b kim in 1', 'b kim in 1', 'c kim in 2'],
    [true, true, true],
  ],
  [
    'is another one for other people, who are free after a second silence',
    [LOST, LOST],
    ['a kim', 'a kim', 'a lee'],
    ['a kim', 'a kim', 'a lee'],
    [true, false, false],
  ],
  [
    'takes other people when the server stumbles over every title',
    [refusal(500), refusal(500), refusal(500)],
    ['a kim', 'b kim', 'b lee'],
    ['a kim', 'a kim', 'b kim', 'b lee'],
    [true, false, false],
  ],
  [
    'waits for nothing after a refusal',
    [refusal(400)],
    ['a kim', 'a lee'],
    ['a kim', 'a lee'],
    [false, false],
  ],
])('a new record %s', async (_what, answers, steps, sent, fixed) => {
  expect(await register(answers, steps)).toEqual({ sent, fixed })
})

/** A record on a server without idempotency keys. It refuses saves with an old revision, and any response can be lost. */
function keylessRecord() {
  const server = { text: '', revision: 1, lost: false, unread: false, saves: 0 }
  const form = { text: '', revision: 1 }
  const saves = createSavesInOrder({
    async send({ text, revision }: typeof form) {
      if (revision !== server.revision) throw refusal(409)
      // The write is applied before the response is lost, so a lost save still raises the revision
      // and the count.
      server.saves++
      Object.assign(server, { text, revision: revision + 1 })
      if (server.lost) throw LOST
      return { text, revision: server.revision }
    },
    async read() {
      if (server.unread) throw LOST
      return { text: server.text, revision: server.revision }
    },
    follow: ({ revision }) => (form.revision = revision),
  })
  async function save(text: string) {
    form.text = text
    try {
      form.revision = (await saves.save(() => form)).revision
      return 'saved'
    } catch (cause) {
      return (cause as { response?: { status: number } }).response?.status ?? 'lost'
    }
  }
  return { server, form, saves, save }
}

// The failed read stops the second save before anything is written. The next read finds a with
// revision 2, so b is sent with 2, which makes two writes in total.
it('loads the record after a request without a response, then saves the new text', async () => {
  const { server, save } = keylessRecord()
  server.lost = true
  expect(await save('a')).toBe('lost')
  Object.assign(server, { lost: false, unread: true })
  expect(await save('b')).toBe('lost')
  server.unread = false
  expect(await save('b')).toBe('saved')
  expect(server).toMatchObject({ text: 'b', saves: 2 })
})

it('treats a save that has already succeeded as saved, and reports a conflict only for a colleague’s text', async () => {
  const { server, save } = keylessRecord()
  server.lost = true
  await save('a')
  server.lost = false
  expect(await save('a')).toBe('saved')
  expect(server.saves).toBe(1)
  server.lost = true
  await save('b')
  Object.assign(server, { lost: false, text: 'a colleague', revision: 9 })
  // The record now holds a text that this form never sent, so revision 9 must not be adopted.
  // Otherwise c would overwrite the colleague's text instead of being refused.
  expect(await save('c')).toBe(409)
  expect(server.text).toBe('a colleague')
})

it('uses the new revision that another write without a response has given to the record', async () => {
  const { server, form, saves, save } = keylessRecord()
  await save('a')
  server.revision++
  // Without this call, b would go out with revision 2 while the server is at 3, and would be
  // refused.
  saves.doubt(form)
  expect(await save('b')).toBe('saved')
})

interface Note {
  text: string
  revision: number
}
/**
 * Somebody writes a note and keeps changing it, while responses are lost and a colleague saves the same note. A server with
 * idempotency keys returns the earlier response to a repeated request; one without them refuses old revisions.
 */
async function writeNote(story: number, hasKeys: boolean) {
  const chance = createChance(story)
  const connection = createConnection(chance)
  const notes: Note[] = []
  const known = new Map<string, Note>()
  const form = { text: 'a', revision: 0 }
  let hasColleagueSaved = false
  const saves = createSavesInOrder<Note, Note>({
    send: (body) =>
      connection.request(() => {
        const key = JSON.stringify(body)
        const earlier = hasKeys && known.get(key)
        // Looked up before the revision check: a repeat of a stored request carries an old
        // revision and would otherwise get a 409.
        if (earlier) return earlier
        if (chance.once(8)) throw refusal(400)
        if ((notes[0]?.revision ?? 0) !== body.revision) throw refusal(409)
        const stored = { text: body.text, revision: body.revision + 1 }
        notes[0] = stored
        known.set(key, stored)
        return stored
      }),
    follow: ({ revision }) => void (form.revision = revision),
    ...(!hasKeys && { read: () => connection.request(() => notes[0]) }),
  })
  for (let step = 0; step < 12; step++) {
    // The connection is good for the last two of the twelve steps.
    connection.isGood = step > 9
    if (chance.once(2)) form.text += chance.any(['b', 'c', 'd'])
    // A colleague can only change a note that exists. This raises the revision, so the form's own
    // one is out of date.
    if (notes[0] && chance.once(10)) {
      notes[0] = { text: 'a colleague', revision: notes[0].revision + 1 }
      hasColleagueSaved = true
    }
    try {
      const answer = await saves.save(() => ({ ...form }))
      form.revision = answer.revision
      if (!hasColleagueSaved) expect(notes[0], `story ${story}: told as saved`).toEqual(form)
    } catch (cause) {
      const isConflict = (cause as ReturnType<typeof refusal>).response?.status === 409
      // Until a colleague has saved, the form is the only writer, so a 409 would mean that its own
      // earlier write was mistaken for someone else's.
      expect(isConflict && !hasColleagueSaved, `story ${story}: one's own words are no colleague's`).toBe(
        false,
      )
    }
  }
}
it.each([
  ['that knows keys', true],
  ['that knows none', false],
])('reports the true result in random scenarios on a server %s', async (_server, hasKeys) => {
  for (let story = 0; story < 400; story++) await writeNote(story, hasKeys)
})
