import type { AttemptPorts, AttemptState } from './attemptState'
import type { AttemptSave, ExamAnswers } from './records'

const UNREAD = '이 기기의 임시 답안을 읽지 못했습니다. 서버에 저장된 답안으로 표시합니다.'
const NOT_KEPT = '이 기기에 답안을 임시 보관하지 못했습니다. 화면을 닫지 말고 서버 저장 완료를 확인해 주세요.'

/** What a device keeps of the answers that the server hasn't acknowledged. */
export interface AnswerDraft {
  answers: ExamAnswers
  flags: string[]
  /** Of the record on which the answers rest. */
  revision: number
  /** On its way, or without an answer. */
  queued: AttemptSave | null
  at: number
}

/** Nothing for what is no such draft. */
export function parseDraft(text: string | null): AnswerDraft | undefined {
  try {
    const draft = JSON.parse(text ?? '') as AnswerDraft
    const { answers, flags, revision, queued } = draft
    const isSound = answers && typeof answers === 'object' && !Array.isArray(answers) && Array.isArray(flags)
    return isSound && Number.isInteger(revision)
      ? { ...draft, queued: queued?.request_id ? queued : null }
      : undefined
  } catch {
    return undefined
  }
}

/** The device's copy of the answers. Where its storage refuses, `state` tells the member, and the exam goes on. */
export function createAnswerDrafts(storage: AttemptPorts['drafts'], state: AttemptState) {
  /** What this page has written to the device, or found there. */
  let kept: string | null = null
  return { read, write, remove }

  function read(account: number) {
    try {
      storage.removeOthers(account)
      return (kept = storage.read(account))
    } catch {
      state.storageWarning = UNREAD
      return null
    }
  }

  function write(account: number, draft: AnswerDraft) {
    try {
      storage.write(account, (kept = JSON.stringify(draft)))
      if (state.storageWarning === NOT_KEPT) state.storageWarning = ''
    } catch {
      state.storageWarning = NOT_KEPT
    }
  }

  function remove(account: number) {
    try {
      // Another tab may wait there with answers of its own.
      if (storage.read(account) === kept) storage.remove(account)
    } catch {
      // A storage that refuses everything holds no draft either.
    }
  }
}
