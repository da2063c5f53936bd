import {
  failureKind,
  isCancelled,
  isAccessLostOrGone,
  isSignedOut,
  statusOf,
  UNCERTAIN_BUT_REPEATABLE,
} from '@/core/errors'
import { copyOf } from '@/utils/copyOf'
import { timestampOf } from '@/utils/dates'
import { extensionErrorText } from '../shared/extensionClient'
import { createAnswerDrafts, parseDraft, type AnswerDraft } from './answerDrafts'
import { differingNumbers, secondsLeft, startObstacle } from './attemptRules'
import { newAttemptState, type AttemptPorts } from './attemptState'
import { createExamItemId } from './questions'
import type { AttemptRecord, AttemptSave, ExamAnswer, ExamAnswers } from './records'

type Action = AttemptSave['action']

const PAUSE = 600
/** First and longest delay before a failed request is repeated. It doubles each time, to spare an overloaded server. */
const FIRST_RETRY = 2_000
const LAST_RETRY = 15_000
/**
 * At the deadline, a device that was only viewing waits this long, so that the one used for typing submits
 * first.
 */
const PRECEDENCE = 5_000
/** Longest time that a response is expected to take. */
const LONGEST_WAY = 15_000
const UNCERTAIN: Record<Action | 'start', string> = {
  start: '시작했는지 확인하지 못했습니다. 응시 시작을 다시 눌러 주세요.',
  save: UNCERTAIN_BUT_REPEATABLE,
  submit: '제출했는지 확인하지 못했습니다. 답안은 그대로이니 다시 제출해 주세요.',
}
const UNREADABLE = '기기의 임시 답안을 읽을 수 없어 서버에 저장된 답안으로 표시합니다.'

/**
 * Logic of one member's attempt at an exam. Each change is stored on the device immediately and sent after a
 * pause. A request stays queued with its `request_id` until the server has responded, so that nothing is lost
 * or saved twice. Deadlines follow the server's clock.
 */
export function createAttempt({ client, drafts, clock }: AttemptPorts, state = newAttemptState()) {
  const kept = createAnswerDrafts(drafts, state)
  /** The answers that the server hasn't confirmed yet, as stored on this device. */
  let draft: AnswerDraft | undefined
  /** Increased when pending responses must be ignored. */
  let generation = 0
  let isGone = false
  /** Difference between the server's clock and the device's. */
  let offset = -Infinity
  let isSaving = false
  let isSubmitWanted = false
  /** Whether the latest answers came from another device. */
  let isOnlooker = false
  /** Number of consecutive failed requests. */
  let failures = 0
  /** The deadline at which an automatic submission has already been sent. */
  let closedDeadline: string | null = null
  let stopPause = () => {}

  return {
    state,
    load,
    start,
    answer: (id: string, value: ExamAnswer) =>
      change(() => (state.answers = { ...state.answers, [id]: value })),
    toggleFlag: (id: string) =>
      change(() => {
        const others = state.flags.filter((one) => one !== id)
        state.flags = others.length < state.flags.length ? others : [...others, id]
      }),
    beginComposition: () => void (state.isComposing = true),
    endComposition,
    save: () => save(),
    submit: () => save('submit'),
    tick,
    poll,
    wake,
    readServerCopy,
    takeServerAnswers: () => decide(false),
    keepOwnAnswers: () => decide(true),
    dispose() {
      isGone = true
      stopPause()
    },
  }

  function begin() {
    generation++
    return stillCurrent()
  }
  function stillCurrent() {
    const mine = generation
    return () => !isGone && mine === generation
  }

  async function load() {
    const isCurrent = begin()
    state.isLoading = true
    state.error = ''
    try {
      const record = await client.read()
      if (!isCurrent()) return
      state.isLoading = false
      open(record)
    } catch (cause) {
      if (!isCurrent()) return
      state.isLoading = false
      await tell(cause)
    }
  }

  function open(record: AttemptRecord) {
    setClock(record)
    const text = kept.read(record.user_id)
    const found = parseDraft(text)
    if (found && record.state === 'submitted' && record.owns_attempt)
      state.lost = differingNumbers(record, found.answers, record.answers)
    apply(record, { withAnswers: true })
    if (!canAnswer()) return
    if (found) return restore(found, record)
    if (text) {
      removeDraft()
      state.storageWarning = UNREADABLE
    }
    tick()
  }

  function restore(found: AnswerDraft, record: AttemptRecord) {
    draft = found
    state.answers = found.answers
    state.flags = found.flags
    state.status = '연결 확인 필요'
    if (!found.queued && found.revision !== record.revision) openConflict(record)
    else void save()
  }

  async function start() {
    const { record } = state
    if (!record?.enabled || state.isBusy || startObstacle(record, state.time)) return
    const isCurrent = begin()
    state.isBusy = true
    state.error = ''
    state.lost = []
    try {
      const begun = await client.start()
      if (!isCurrent()) return
      setClock(begun)
      apply(begun, { withAnswers: true })
    } catch (cause) {
      if (isCurrent()) void tell(cause, UNCERTAIN.start)
    } finally {
      state.isBusy = false
    }
  }

  function change(edit: () => void) {
    // A syllable that is still being typed belongs to the answer even if the field has just been locked.
    if (!canAnswer() || ((state.isBusy || state.hasConflict) && !state.isComposing)) return
    edit()
    isOnlooker = false
    if (!state.hasConflict) state.status = '저장 중'
    writeDraft()
    saveAfterPause()
  }

  function saveAfterPause() {
    stopPause()
    if (!state.isComposing) stopPause = clock.after(PAUSE, () => void save())
  }

  function endComposition() {
    if (!state.isComposing) return
    state.isComposing = false
    if (isSubmitWanted) void save('submit')
    else if (draft) saveAfterPause()
  }

  async function save(asked: Action = 'save'): Promise<void> {
    if (!canSend()) return
    // After the deadline the server accepts only a submission.
    const action = isOver() ? 'submit' : asked
    if (isOver()) closedDeadline = state.record!.deadline
    if (isSaving || state.isComposing) {
      // Submit later, after the current response or syllable.
      if (action === 'submit') isSubmitWanted = state.isBusy = true
      return
    }
    const isCurrent = begin()
    stopPause()
    isSaving = true
    isSubmitWanted = false
    state.isBusy = action === 'submit'
    state.error = ''
    let next: Action | undefined
    try {
      next = await send(action, isCurrent)
    } catch (cause) {
      if (isCurrent()) takeFailure(cause, action)
    }
    isSaving = false
    if (isGone) return
    state.isBusy = isSubmitWanted
    if (isSubmitWanted) next = 'submit'
    if (next) await save(next)
    else if (state.hasConflict && !state.serverCopy) await poll()
  }

  /** Sends the answers. Returns the action that must follow immediately. */
  async function send(action: Action, isCurrent: () => boolean): Promise<Action | undefined> {
    let queued = draft?.queued
    if (queued?.action === 'submit' && isChangedSince(queued)) {
      // Repeating this request would submit outdated answers: check the server's state first.
      const record = await client.read()
      if (!isCurrent()) return
      setClock(record)
      if (record.state !== 'active') return close(record)
      if (record.revision !== queued.revision) return openConflict(record)
      // If the old request still arrives, the server will refuse its outdated revision.
      queued = null
      apply(record)
      writeDraft({ queued })
      if (state.isComposing) return
    }
    const body = queued ?? {
      action,
      revision: (draft ?? state.record!).revision,
      answers: copyOf(state.answers),
      flags: copyOf(state.flags),
      request_id: createExamItemId(),
    }
    state.status = '저장 중'
    writeDraft({ queued: body })
    const record = await client.save(body)
    failures = 0
    if (isCurrent()) return takeAnswer(record, body, { action, isRepeated: !!queued })
  }

  function takeAnswer(
    record: AttemptRecord,
    body: AttemptSave,
    { action, isRepeated }: { action: Action; isRepeated: boolean },
  ): Action | undefined {
    // The response to a repeated request may contain the old answers and time.
    if (!isRepeated) setClock(record)
    if (record.state !== 'active') return close(record)
    if (isRepeated && record.revision > body.revision + 1 && differs(record, body.answers)) {
      // The first request had arrived, and another device has saved since.
      if (isChangedSince(body)) {
        writeDraft({ queued: null })
        return openConflict(record)
      }
      apply(record, { withAnswers: true })
      markSaved()
      return isOver() ? 'submit' : undefined
    }
    apply(record)
    if (isChangedSince(body) || (action === 'submit' && body.action === 'save')) {
      writeDraft({ revision: record.revision, queued: null })
      return action
    }
    markSaved()
  }

  function takeFailure(cause: unknown, action: Action) {
    if (isAccessLostOrGone(cause)) return reset(cause)
    const kind = failureKind(cause)
    state.status = '연결 확인 필요'
    // A refused request would be refused again: drop it. After a temporary failure it stays queued unchanged.
    const isFinal = kind === 'conflict' || (kind === 'refused' && !isPassing(cause))
    writeDraft(isFinal ? { queued: null } : {})
    if (kind === 'conflict') openConflict()
    else if (kind === 'uncertain' || isPassing(cause)) saveAfterFailure()
    void tell(cause, UNCERTAIN[action])
  }

  /** Retries automatically, because a member who is answering doesn't watch the status. */
  function saveAfterFailure() {
    // Don't repeat a submission automatically: the member may want to change answers first.
    const queued = draft?.queued
    if (queued?.action === 'submit' && !isChangedSince(queued) && !isOver()) return
    stopPause()
    stopPause = clock.after(Math.min(FIRST_RETRY * 2 ** failures++, LAST_RETRY), () => void save())
  }

  /** Called every second, even while the window is hidden. Submits at the deadline. */
  function tick() {
    state.time = clock.now() + offset
    const isDue = canSend() && isOver(isOnlooker ? PRECEDENCE : 0)
    if (isDue && closedDeadline !== state.record!.deadline) void save('submit')
  }

  /** Called when the user returns to the page or the connection is back. */
  function wake() {
    tick()
    if (canSend() && draft) void save()
    else void poll()
  }

  async function poll(isAsked = false) {
    if (!state.record || state.isLoading || state.isBusy || state.isPolling || isSaving || isGone) return
    await loadAgain(follow, isAsked)
  }

  async function readServerCopy() {
    if (isSaving || state.isPolling) return
    await loadAgain((record) => {
      if (record.state === 'active') state.serverCopy = record
      else close(record)
    }, true)
  }

  async function loadAgain(take: (record: AttemptRecord) => void, isAsked: boolean) {
    const isCurrent = stillCurrent()
    state.isPolling = true
    if (isAsked) state.error = ''
    try {
      const record = await client.read()
      if (!isCurrent()) return
      setClock(record)
      take(record)
    } catch (cause) {
      if (!isCurrent()) return
      if (isAccessLostOrGone(cause)) reset(cause)
      else if (isAsked) void tell(cause)
    } finally {
      state.isPolling = false
    }
  }

  function follow(record: AttemptRecord) {
    const last = state.record!
    if (record.state !== 'active') return close(record)
    if (record.revision === last.revision && record.state === last.state)
      state.record = { ...last, deadline: record.deadline, enabled: record.enabled }
    else if (!draft) {
      isOnlooker ||= differs(record, state.answers)
      apply(record, { withAnswers: true })
    }
    // The change may be our own, with a lost response: repeat the request to find out.
    else if (draft.queued && !state.hasConflict) void save()
    else openConflict(record)
    // If only the deadline has changed, there is nothing to choose.
    const isBasis = draft?.revision === last.revision && heldBy(record) === heldBy(last)
    if (state.serverCopy && isBasis) decide(true)
  }

  function openConflict(copy?: AttemptRecord): undefined {
    state.hasConflict = true
    state.status = '연결 확인 필요'
    state.serverCopy = copy
    isSubmitWanted = false
  }

  function decide(isOurs: boolean) {
    const copy = state.serverCopy
    if (!copy || isSaving) return
    begin()
    closedDeadline = null
    state.hasConflict = false
    state.serverCopy = undefined
    state.error = ''
    apply(copy, { withAnswers: !isOurs })
    if (isOurs) {
      writeDraft({ revision: copy.revision, queued: null })
      void save()
    } else {
      markSaved()
      tick()
    }
  }

  function apply(record: AttemptRecord, { withAnswers = false } = {}) {
    if (record.state !== state.record?.state) state.error = ''
    state.record = record
    if (withAnswers) {
      state.answers = copyOf(record.answers)
      state.flags = copyOf(record.flags)
    }
    if (record.state === 'active') return
    isSubmitWanted = state.hasConflict = false
    state.serverCopy = undefined
    markSaved()
  }

  /** Handles the end of the attempt, which may have been submitted elsewhere. */
  function close(record: AttemptRecord): undefined {
    if (draft) state.lost = differingNumbers(record, state.answers, record.answers)
    apply(record, { withAnswers: true })
  }

  /** Clears everything when the account has lost access to the exam. */
  function reset(cause: unknown) {
    begin()
    stopPause()
    // Keep the draft when only the session has ended: the member continues after signing in.
    if (!isSignedOut(cause)) removeDraft()
    draft = undefined
    isSubmitWanted = false
    Object.assign(state, newAttemptState())
    void tell(cause)
  }

  function markSaved() {
    state.status = '저장 완료'
    removeDraft()
  }

  /** Stores the answers on the device. `changes` are those to the revision that they are based on and to the queued request. */
  function writeDraft(changes: Partial<Pick<AnswerDraft, 'revision' | 'queued'>> = {}) {
    const { answers, flags, record } = state
    const { revision, user_id } = record!
    draft = { revision, queued: null, ...draft, ...changes, answers, flags, at: clock.now() }
    kept.write(user_id, draft)
  }

  function removeDraft() {
    draft = undefined
    if (state.record) kept.remove(state.record.user_id)
  }

  function setClock({ server_time }: AttemptRecord) {
    const seen = timestampOf(server_time) - clock.now()
    // A server time is outdated by as long as its response took. Keep the most accurate one, or the remaining
    // time would be wrong on a slow connection.
    if (seen > offset || offset - seen > LONGEST_WAY) offset = seen
    state.time = clock.now() + offset
  }

  async function tell(cause: unknown, uncertain = '') {
    if (isCancelled(cause)) return
    const isCurrent = stillCurrent()
    const isUncertain = uncertain && failureKind(cause) === 'uncertain'
    const text = isUncertain ? uncertain : await extensionErrorText(cause)
    if (isCurrent()) state.error = text
  }

  function canAnswer() {
    return !isGone && state.record?.state === 'active' && state.record.owns_attempt
  }
  function canSend() {
    return canAnswer() && !state.hasConflict
  }
  function isOver(since = 0) {
    return secondsLeft(state.record!, clock.now() + offset - since) === 0
  }
  function isChangedSince({ answers, flags }: AttemptSave) {
    return JSON.stringify([state.answers, state.flags]) !== JSON.stringify([answers, flags])
  }
  function differs(record: AttemptRecord, answers: ExamAnswers) {
    return differingNumbers(record, answers, record.answers).length > 0
  }
}

const heldBy = ({ answers, flags }: AttemptRecord) => JSON.stringify([answers, flags])
/** Temporary failures: no connection, a long wait for a sign-in or too many requests. The same request can be repeated. */
const isPassing = (cause: unknown) => [0, 429].includes(statusOf(cause))
