/*
 * Runs `createAttempt` against a simulated server, device storage and clock, so that lost
 * responses, reloads and deadlines can be put in any order. `takeExam` passes these in as ports: a
 * save joins a queue, and the server handles it only when the test delivers it. Time stands still
 * until a test moves it. Some tests send many orders of events through `survives`, while others
 * compare the exact requests, the conflicts between two devices or the stored drafts. Each `open`
 * replaces `exam.attempt`, so a `state` taken earlier belongs to the old page.
 */
import { describe, expect, it } from 'vitest'
import { ClientError } from '@/utils/clientError'
import { copyOf } from '@/utils/copyOf'
import { createAttempt } from './attempt'
import type { AttemptPorts } from './attemptState'
import { createQuestion } from './questions'
import type { AttemptRecord, AttemptSave } from './records'

const BEGIN = Date.parse('2026-03-02T01:00:00Z')
const ACCOUNT = 5
/**
 * Time after the deadline during which the simulated server still accepts answers.
 */
const GRACE = 5_000
/** Milliseconds by which the device's clock is ahead: no more than the delay of a slow response. */
const AHEAD = 10_000
/**
 * Has the form of a failed HTTP response. The tests expect its `detail` as the error shown to the
 * member.
 */
const refusal = (status: number) => ({ response: { status, data: { detail: '안 됩니다.' } } })
/**
 * `setImmediate` runs after the pending promise callbacks, so every chain that needs neither a
 * timer nor a delivery has ended by then.
 */
const settled = () => new Promise((done) => setImmediate(done))

/**
 * Simulates an exam on a server and a device with storage. Each save waits until the test delivers it, drops
 * it or loses its response. Loading works whenever the device is online.
 */
function takeExam(more: Partial<AttemptRecord> = {}) {
  const exam = {
    now: BEGIN,
    isOnline: true,
    /** How long a response takes. */
    way: 0,
    /** Whether the server answers a repeated request with the first response, or with the current state. */
    repeatsItself: true,
    record: {
      user_id: ACCOUNT,
      owns_attempt: true,
      state: 'active',
      exam_state: 'open',
      enabled: true,
      mode: 'online',
      deadline: new Date(BEGIN + 600_000).toISOString(),
      revision: 1,
      answers: {},
      flags: [],
      paper: { questions: ['a', 'b'].map((id) => ({ ...createQuestion('short'), id })), passages: [] },
      ...more,
    } as unknown as AttemptRecord,
    stored: new Map<number, string>(),
    sent: [] as AttemptSave[],
    attempt: undefined as unknown as ReturnType<typeof createAttempt>,
    open,
    through: () => next((take, { resolve }) => resolve(take())),
    // The server handles the request and stores the answers, but the device sees only a network
    // error. With `drop`, the device sees the same error although the server got nothing.
    loseAnswer: () =>
      next((take, { reject }) => {
        take()
        reject(new Error('Network Error'))
      }),
    drop: () => next((_take, { reject }) => reject(new Error('Network Error'))),
    refuse: (status: number) => next((_take, { reject }) => reject(refusal(status))),
    /** The request has waited too long for a sign-in. */
    refuseLate: () => next((_take, { reject }) => reject(new ClientError('다시 시도해 주세요.'))),
    async pass(milliseconds: number) {
      exam.now += milliseconds
      // A timer is removed before it runs, so it can't run twice. The clock jumps in one step: a
      // timer set during this loop counts from the new time, so even `pass(60_000)` runs a
      // repeating timer only once.
      for (const timer of timers) if (timer.at <= exam.now && timers.delete(timer)) timer.run()
      exam.attempt.tick()
      await settled()
    },
    saveElsewhere(answers: AttemptRecord['answers']) {
      exam.record = { ...exam.record, answers, revision: exam.record.revision + 1 }
    },
    // Reads the queue `way` declared below, not the delay `exam.way`.
    isWaiting: () => way.length > 0,
  }
  type Way = { resolve: (record: AttemptRecord) => void; reject: (cause: unknown) => void }
  let way: (Way & { take: () => AttemptRecord })[] = []
  const timers = new Set<{ at: number; run: () => void }>()
  // The first response to each request that was stored, by `request_id`. `take` uses it to
  // recognize repeats.
  const answered = new Map<string, AttemptRecord>()
  return exam

  function shown() {
    const { record, now } = exam
    // The server closes the exam only when someone looks at it. With a deadline at 600,000 ms, it
    // is still active at 604,999 and submitted at 605,000, with the revision raised by one and
    // only the answers stored so far.
    if (record.state === 'active' && record.deadline && now >= Date.parse(record.deadline) + GRACE)
      exam.record = { ...record, state: 'submitted', revision: record.revision + 1 }
    // The response was written `way` milliseconds before it arrives, so its time is that much
    // behind. The copy keeps the page from sharing objects with the server.
    return { ...copyOf(exam.record), server_time: new Date(exam.now - exam.way).toISOString() }
  }
  function take({ action, revision, answers, flags, request_id }: AttemptSave) {
    const known = answered.get(request_id)
    // Must come before the revision check. A save on revision 1 raises the record to 2, so its
    // repeat would otherwise be refused with 409 although the answers were stored.
    if (known) return exam.repeatsItself ? known : shown()
    const record = shown()
    // An exam that is already closed is no error: the device gets the closed record, and the
    // answers it sent are not stored.
    if (record.state !== 'active') return record
    if (record.revision !== revision) throw refusal(409)
    const state = action === 'submit' ? 'submitted' : 'active'
    exam.record = { ...exam.record, state, answers, flags, revision: revision + 1 }
    answered.set(request_id, shown())
    return shown()
  }
  // Handles the oldest waiting request. With an empty queue it only lets promises settle, so an
  // event such as `drop` may occur at any point in a sequence.
  async function next(handle: (take: () => AttemptRecord, way: Way) => void) {
    const first = way.shift()
    try {
      if (first) handle(first.take, first)
    } catch (cause) {
      // `take` throws when it refuses a request, and the device then receives that refusal, even
      // in `loseAnswer`.
      first!.reject(cause)
    }
    await settled()
  }
  /** Opens a new page. Only the device's storage is kept. */
  async function open() {
    exam.attempt?.dispose()
    // Requests without a response vanish with the old page. The server never handles them, so only
    // the stored draft can bring their answers back.
    way = []
    timers.clear()
    const answer = async () => {
      if (!exam.isOnline) throw new Error('Network Error')
      return shown()
    }
    const ports: AttemptPorts = {
      client: {
        read: answer,
        start: answer,
        save: (body) => {
          // Copied, because the page may go on changing the objects in the body while the request
          // waits.
          exam.sent.push(copyOf(body))
          return new Promise((resolve, reject) =>
            way.push({
              resolve,
              reject,
              // Uses the first body sent with this `request_id`. If a repeat carried changed
              // answers under the same id, they would get lost here and the tests would notice.
              take: () => take(exam.sent.find((one) => one.request_id === body.request_id)!),
            }),
          )
        },
      },
      drafts: {
        // An absent draft must be `null`, not `undefined`, because `createAnswerDrafts` compares
        // the stored text with `kept`, which starts as `null`.
        read: (account) => exam.stored.get(account) ?? null,
        write: (account, text) => void exam.stored.set(account, text),
        remove: (account) => void exam.stored.delete(account),
        removeOthers: () => {},
      },
      clock: {
        // The device's clock is wrong on purpose, so a page that compared it directly with the
        // deadline would hand in 10 seconds early.
        now: () => exam.now + AHEAD,
        after(milliseconds, run) {
          const timer = { at: exam.now + milliseconds, run }
          timers.add(timer)
          return () => void timers.delete(timer)
        },
      },
    }
    exam.attempt = createAttempt(ports)
    await exam.attempt.load()
    await settled()
    return exam.attempt
  }
}
type Exam = ReturnType<typeof takeExam>

/** Events that can occur during an exam. */
const EVENTS = {
  type: ({ attempt }: Exam, step: number) => attempt.answer('a', `글 ${step}`),
  // Types into question `b`, while `type` uses `a`, so the check can tell a lost open syllable
  // from a lost finished answer.
  typeOpenSyllable({ attempt }: Exam, step: number) {
    attempt.beginComposition()
    attempt.answer('b', `ㅎ ${step}`)
  },
  endSyllable: ({ attempt }: Exam) => attempt.endComposition(),
  pause: (exam: Exam) => exam.pass(600),
  answer: (exam: Exam) => exam.through(),
  loseAnswer: (exam: Exam) => exam.loseAnswer(),
  drop: (exam: Exam) => exam.drop(),
  submit: ({ attempt }: Exam) => attempt.submit(),
  poll: ({ attempt }: Exam) => attempt.poll(),
  wake: ({ attempt }: Exam) => attempt.wake(),
  reload: (exam: Exam) => exam.open(),
  // Jumps to the deadline itself, where the grace period begins. If the deadline has passed, no
  // time is added, because the clock must not run backwards.
  deadline: (exam: Exam) => exam.pass(Math.max(0, Date.parse(exam.record.deadline!) - exam.now)),
  /** The teacher grants more time. */
  extend(exam: Exam) {
    if (exam.record.state !== 'active') return
    const deadline = new Date(exam.now + 300_000).toISOString()
    exam.record = { ...exam.record, deadline, revision: exam.record.revision + 1 }
  },
  close(exam: Exam) {
    if (exam.record.state !== 'active') return
    exam.record = { ...exam.record, state: 'submitted', revision: exam.record.revision + 1 }
  },
  /** Resolves a conflict by keeping the answers of this device. */
  async decide({ attempt }: Exam) {
    await attempt.readServerCopy()
    attempt.keepOwnAnswers()
  },
}
type Event = keyof typeof EVENTS

/**
 * Runs the events, and checks that no answer is reported as saved before the server has it, and that every
 * lost answer is reported.
 */
async function survives(events: Event[]) {
  const exam = takeExam()
  await exam.open()
  let typed: AttemptRecord['answers'] = {}
  let named: number[] = []
  // Keeps the last report that wasn't empty, because a reload replaces the state that held it.
  const listen = () => (named = exam.attempt.state.lost.length ? exam.attempt.state.lost : named)
  for (const [step, event] of events.entries()) {
    const { state } = exam.attempt
    // Not awaited: a submit may wait for a delivery that only a later event brings, and the
    // sequence would hang.
    void EVENTS[event](exam, step)
    // Taken at once, before a response can change the answers. Typing counts only while the page
    // shows an active exam.
    if (event.startsWith('type') && state.record?.state === 'active') typed = copyOf(state.answers)
    await settled()
    listen()
    // Read again, because `reload` has replaced the attempt that `state` belongs to.
    const now = exam.attempt.state
    // A status of saved together with a report of lost answers makes no claim about those answers,
    // so it isn't compared. Neither is an open syllable, which isn't sent until it is finished.
    const isSaved = now.status === '저장 완료' && !now.lost.length
    if (isSaved && !now.isComposing) expect(exam.record.answers, events.join()).toEqual(now.answers)
  }
  // The field is left and the connection works again.
  exam.attempt.endComposition()
  for (let turn = 0; turn < 8; turn++) {
    await exam.pass(600)
    // A loop, because one response can release the next request, such as a submit that waited for
    // a save.
    while (exam.isWaiting()) await exam.through()
    exam.attempt.wake()
    await settled()
    await EVENTS.decide(exam)
    await settled()
  }
  listen()
  const { state } = exam.attempt
  // Question numbers start at 1, so a missing answer to `b` gives `[2]`. The comparison below
  // works both ways: a loss that isn't reported fails, and so does a report without a loss.
  // `events` is included so that a failure shows its sequence.
  const missing = ['a', 'b'].flatMap((id, at) => (exam.record.answers[id] === typed[id] ? [] : [at + 1]))
  expect({ events, missing: named, hasConflict: state.hasConflict }).toEqual({
    events,
    missing,
    hasConflict: false,
  })
  if (exam.now > Date.parse(exam.record.deadline!)) expect(state.record?.state).toBe('submitted')
}

/**
 * Returns every order of the items: 3 items give 6 orders and 6 items give 720. `toSpliced` leaves
 * the list itself unchanged. Equal items count separately, so a list that contains `type` twice
 * runs each order twice.
 */
const orders = <Item>(items: Item[]): Item[][] =>
  items.length < 2
    ? [items]
    : items.flatMap((first, at) => orders(items.toSpliced(at, 1)).map((rest) => [first, ...rest]))

describe('an attempt', () => {
  it.each<[string, Event[]]>([
    [
      'typing, an answer, a failure, a submit and the deadline',
      ['type', 'pause', 'answer', 'drop', 'submit', 'deadline'],
    ],
    ['a lost answer while typing goes on', ['type', 'pause', 'loseAnswer', 'type', 'poll', 'answer']],
    ['an open syllable at the end', ['typeOpenSyllable', 'submit', 'endSyllable', 'drop', 'deadline']],
    ['a reload under way', ['type', 'pause', 'reload', 'answer', 'submit', 'loseAnswer']],
  ])('loses nothing in any order of %s', async (_name, events) => {
    for (const order of orders(events)) await survives(order)
  })

  it('loses nothing in long random sequences of events', async () => {
    const names = Object.keys(EVENTS) as Event[]
    let seed = 7
    // Computes the next number from the last one, so every run has the same sequences and a
    // failure can be repeated. The seed must not be 0, or it would stay 0. From 7 it becomes
    // 337,897, which leaves 7 when divided by the 15 events: `submit`. It carries on from one
    // sequence to the next, so they differ.
    const any = () => names[(seed = (seed * 48_271) % 2_147_483_647) % names.length]!
    for (let way = 0; way < 400; way++) await survives(Array.from({ length: 14 }, any))
  })
})

describe('what an attempt sends', () => {
  const bodies = ({ sent }: Exam) =>
    sent.map(({ action, revision, answers }) => [action, revision, answers.a])

  it.each<{ name: string; steps: (exam: Exam) => Promise<unknown>; sent: unknown[] }>([
    {
      name: 'waits for a pause, and for the end of a syllable',
      async steps(exam) {
        exam.attempt.answer('a', '가')
        await exam.pass(500)
        exam.attempt.beginComposition()
        exam.attempt.answer('a', '가ㄴ')
        await exam.pass(5_000)
        exam.attempt.endComposition()
        await exam.pass(600)
      },
      sent: [['save', 1, '가ㄴ']],
    },
    {
      name: 'repeats what had no answer unchanged, then sends what was typed since',
      // The server stores `1` and moves to revision 2, but the device doesn't learn of it. It
      // therefore repeats the request on revision 1, gets the first response again, and only then
      // sends `2` on revision 2.
      async steps(exam) {
        exam.attempt.answer('a', '1')
        await exam.pass(600)
        await exam.loseAnswer()
        exam.attempt.answer('a', '2')
        await exam.pass(600)
        await exam.through()
      },
      sent: [
        ['save', 1, '1'],
        ['save', 1, '1'],
        ['save', 2, '2'],
      ],
    },
    {
      name: 'goes out again by itself, less and less often',
      // The first repeat goes out within 2 seconds. After the second failure 2 seconds are not
      // enough, but 4 are. The last minute shows that nothing more is sent after a success.
      async steps(exam) {
        exam.attempt.answer('a', '1')
        await exam.pass(600)
        await exam.drop()
        await exam.pass(2_000)
        await exam.drop()
        await exam.pass(2_000)
        expect(exam.sent).toHaveLength(2)
        await exam.pass(2_000)
        await exam.through()
        await exam.pass(60_000)
        expect(exam.attempt.state).toMatchObject({ status: '저장 완료', error: '' })
      },
      sent: [
        ['save', 1, '1'],
        ['save', 1, '1'],
        ['save', 1, '1'],
      ],
    },
    {
      name: 'hands in again by itself only once time is up',
      // Nothing goes out until exactly 600,000 ms. The repeat after that arrives at 602,000, still
      // within the grace period, so no answer is lost.
      async steps(exam) {
        exam.attempt.answer('a', '1')
        void exam.attempt.submit()
        await exam.drop()
        await exam.pass(590_000)
        expect(exam.sent).toHaveLength(1)
        await exam.pass(10_000)
        await exam.drop()
        await exam.pass(2_000)
        await exam.through()
        expect(exam.attempt.state).toMatchObject({ lost: [], record: { state: 'submitted' } })
      },
      sent: [
        ['submit', 1, '1'],
        ['submit', 1, '1'],
        ['submit', 1, '1'],
      ],
    },
    {
      name: 'hands in on time, however slow the answers are',
      // The load without delay shows that the device is 10 seconds ahead. The slow poll makes it
      // look like 18. A page that trusted the later value would hand in at 608,000 ms, after the
      // grace period has ended at 605,000.
      async steps(exam) {
        exam.way = 8_000
        await exam.attempt.poll()
        await exam.pass(599_000)
        expect(exam.sent).toEqual([])
        await exam.pass(1_000)
      },
      sent: [['submit', 1, undefined]],
    },
    {
      name: 'does not repeat what was refused',
      async steps(exam) {
        exam.attempt.answer('a', 'too long')
        await exam.pass(600)
        await exam.refuse(400)
        exam.attempt.answer('a', '1')
        await exam.pass(600)
      },
      sent: [
        ['save', 1, 'too long'],
        ['save', 1, '1'],
      ],
    },
    {
      name: 'hands in at the deadline with the syllable that is still open',
      // At the deadline the submit waits for the open syllable, so the single request contains the
      // finished `한` and not `하`.
      async steps(exam) {
        exam.attempt.beginComposition()
        exam.attempt.answer('a', '하')
        await exam.pass(600_000)
        expect(exam.attempt.state.isBusy).toBe(true)
        exam.attempt.answer('a', '한')
        exam.attempt.endComposition()
      },
      sent: [['submit', 1, '한']],
    },
    {
      name: 'hands in after the save that is under way',
      async steps(exam) {
        exam.attempt.answer('a', '1')
        await exam.pass(600)
        void exam.attempt.submit()
        await exam.through()
      },
      sent: [
        ['save', 1, '1'],
        ['submit', 2, '1'],
      ],
    },
    {
      name: 'repeats a failed submit as it was',
      async steps(exam) {
        exam.attempt.answer('a', '1')
        void exam.attempt.submit()
        await exam.drop()
        void exam.attempt.submit()
      },
      sent: [
        ['submit', 1, '1'],
        ['submit', 1, '1'],
      ],
    },
    {
      name: 'is no mere save after a submit that has waited too long for a sign-in',
      // A minute passes without a repeat, since this error isn't a failed connection. The next
      // attempt must still be a submit with the same id, not a save.
      async steps(exam) {
        exam.attempt.answer('a', '1')
        void exam.attempt.submit()
        await exam.refuseLate()
        await exam.pass(60_000)
        expect(exam.attempt.state).toMatchObject({ status: '연결 확인 필요', error: '다시 시도해 주세요.' })
        void exam.attempt.submit()
      },
      sent: [
        ['submit', 1, '1'],
        ['submit', 1, '1'],
      ],
    },
    {
      name: 'gives up a failed submit once the answers have changed',
      async steps(exam) {
        exam.attempt.answer('a', '1')
        void exam.attempt.submit()
        await exam.drop()
        exam.attempt.answer('a', '2')
        await exam.pass(600)
      },
      sent: [
        ['submit', 1, '1'],
        ['save', 1, '2'],
      ],
    },
    {
      name: 'hands in what is opened after its deadline',
      // Sets the clock directly instead of calling `pass`, so that the first page doesn't notice
      // the deadline and hand in itself.
      async steps(exam) {
        exam.now += 600_000
        await exam.open()
      },
      sent: [['submit', 1, undefined]],
    },
    {
      name: 'never hands in by itself without a deadline',
      async steps(exam) {
        exam.record.deadline = null
        await exam.open()
        await exam.pass(9e9)
      },
      sent: [],
    },
  ])('$name', async ({ steps, sent }) => {
    const exam = takeExam()
    await exam.open()
    await steps(exam)
    await settled()
    expect(bodies(exam)).toEqual(sent)
    // Equal rows in the table must have the same `request_id`, so that the server recognizes the
    // repeat. Different rows must have different ids, or the server would take the second for the
    // first.
    const [first, second] = exam.sent
    if (first && second)
      expect(first.request_id === second.request_id).toBe(JSON.stringify(sent[0]) === JSON.stringify(sent[1]))
  })
})

describe('an attempt on two devices', () => {
  /** Creates a conflict: the other device saves while this one has an unsent answer. */
  async function disagree() {
    const exam = takeExam()
    const { state } = await exam.open()
    exam.attempt.answer('a', 'ours')
    exam.saveElsewhere({ a: 'theirs' })
    // The save goes out on revision 1 while the server is already at 2, so its delivery ends in a
    // 409 and the conflict.
    await exam.pass(600)
    await exam.through()
    expect(state.hasConflict).toBe(true)
    await exam.attempt.readServerCopy()
    return exam
  }

  it('loads answers from another device without asking if nothing is unsent', async () => {
    const exam = takeExam()
    const { state } = await exam.open()
    exam.saveElsewhere({ a: 'theirs' })
    await exam.attempt.poll()
    expect(state).toMatchObject({ answers: { a: 'theirs' }, hasConflict: false })
  })

  it('lets the device on which the user is typing submit last', async () => {
    const exam = takeExam()
    await exam.open()
    exam.saveElsewhere({ a: 'theirs' })
    await exam.attempt.poll()
    // The answers came from the other device, so this one holds back at the deadline and sends
    // only 5 seconds later. Without an update from elsewhere, it would send at once.
    await exam.pass(600_000)
    expect(exam.sent).toEqual([])
    await exam.pass(5_000)
    expect(exam.sent).toMatchObject([{ action: 'submit', answers: { a: 'theirs' } }])
  })

  it('does not ask when only the deadline has changed', async () => {
    const exam = takeExam()
    const { state, answer, poll } = await exam.open()
    answer('a', '하나')
    EVENTS.extend(exam)
    await poll()
    await settled()
    expect([state.hasConflict, state.answers]).toEqual([false, { a: '하나' }])
    // Change the deadline again. Now the device learns of it when it saves, not by polling.
    EVENTS.extend(exam)
    // The waiting save has a revision below the server's 3 and is refused. The answers on the
    // server haven't changed, so the device sends again without asking, and the second delivery
    // stores them.
    await exam.through()
    expect(state.hasConflict).toBe(false)
    await exam.through()
    expect([state.status, exam.record.answers]).toEqual(['저장 완료', { a: '하나' }])
  })

  it('does not ask after a reload when only the deadline has changed since', async () => {
    const exam = takeExam()
    const { answer } = await exam.open()
    answer('a', '하나')
    const { state } = await exam.open()
    EVENTS.extend(exam)
    await exam.through()
    expect([state.hasConflict, state.answers]).toEqual([false, { a: '하나' }])
  })

  it('lets the member choose', async () => {
    const taken = await disagree()
    taken.attempt.answer('a', 'ignored')
    expect(taken.attempt.state.answers).toEqual({ a: 'ours' })
    taken.attempt.takeServerAnswers()
    expect(taken.attempt.state).toMatchObject({ answers: { a: 'theirs' }, status: '저장 완료' })
    expect(taken.stored.size).toBe(0)

    const kept = await disagree()
    kept.attempt.keepOwnAnswers()
    // No time passes before this delivery, so `keepOwnAnswers` has to send at once rather than
    // wait for a pause in typing.
    await kept.through()
    expect(kept.record.answers).toEqual({ a: 'ours' })
    expect(kept.attempt.state).toMatchObject({ hasConflict: false, status: '저장 완료' })
  })

  it('asks again after a reload', async () => {
    const { state } = await (await disagree()).open()
    expect(state).toMatchObject({ hasConflict: true, answers: { a: 'ours' }, serverCopy: { revision: 2 } })
  })

  it.each([true, false])('never overwrites newer answers with old ones (%s)', async (repeatsItself) => {
    // The device was switched off before the response arrived, and the exam continued on another one.
    const exam = takeExam()
    // The lost save made revision 2, and the other device made 3. With `true`, the repeat is
    // answered with the outdated revision 2, so the member has to be asked. With `false`, the
    // response already contains the newer answers, and `b` can be added to them.
    exam.repeatsItself = repeatsItself
    await exam.open()
    exam.attempt.answer('a', 'old')
    await exam.pass(600)
    await exam.loseAnswer()
    exam.saveElsewhere({ a: 'newer', b: 'more' })
    await exam.open()
    await exam.through()
    exam.attempt.answer('b', 'typed on the old device')
    await exam.pass(600)
    await exam.through()
    expect(exam.record.answers.a).toBe('newer')
    expect(exam.attempt.state.hasConflict).toBe(repeatsItself)
  })
})

describe('answers on the device', () => {
  it.each([
    [401, 'stay for whoever signs in again', 1],
    [403, 'go with the right to see the exam', 0],
  ])('after a %i %s', async (status, _what, kept) => {
    const exam = takeExam()
    const { state } = await exam.open()
    exam.attempt.answer('a', '1')
    await exam.pass(600)
    await exam.refuse(status)
    expect(state).toMatchObject({ record: undefined, answers: {}, error: '안 됩니다.' })
    expect(exam.stored.size).toBe(kept)
  })

  it.each([
    '{"answers":[]',
    '{"answers":{},"flags":[],"revision":"1"}',
    '{"answers":[],"flags":[],"revision":1}',
  ])("are replaced by the server's if they are invalid: %s", async (text) => {
    const exam = takeExam({ answers: { a: 'stored' } })
    exam.stored.set(ACCOUNT, text)
    const { state } = await exam.open()
    expect(state.answers).toEqual({ a: 'stored' })
    // Differs from the warning that `createAnswerDrafts` sets when the storage throws. Here
    // reading works, but the text isn't a valid draft.
    expect(state.storageWarning).toContain('임시 답안을 읽을 수 없어')
    expect(exam.stored.size).toBe(0)
  })

  it("can't be stored if the storage is full, but the exam continues", async () => {
    const exam = takeExam()
    const { state } = await exam.open()
    exam.stored.set = () => {
      throw new Error('QuotaExceededError')
    }
    exam.attempt.answer('a', '1')
    expect(state.storageWarning).toContain('화면을 닫지 말고')
    await exam.pass(600)
    await exam.through()
    expect(exam.record.answers).toEqual({ a: '1' })
  })

  it('are kept if another tab has stored them', async () => {
    const exam = takeExam()
    const { state } = await exam.open()
    exam.attempt.answer('a', '1')
    await exam.pass(600)
    // The stored text no longer equals what this page wrote last, so `remove` leaves it alone
    // after the save succeeds.
    exam.stored.set(ACCOUNT, 'of another tab')
    await exam.through()
    expect(state.status).toBe('저장 완료')
    expect(exam.stored.get(ACCOUNT)).toBe('of another tab')
  })

  it('are reported by question number if they arrive too late', async () => {
    const exam = takeExam()
    await exam.open()
    exam.attempt.answer('b', 'late')
    // Affects only loading and starting. The save that goes out during the jump in time still
    // joins the queue and has to be dropped separately.
    exam.isOnline = false
    await exam.pass(600_000 + GRACE)
    await exam.drop()
    exam.isOnline = true
    const { state } = await exam.open()
    expect(state).toMatchObject({ lost: [2], record: { state: 'submitted' }, answers: {} })
  })
})
