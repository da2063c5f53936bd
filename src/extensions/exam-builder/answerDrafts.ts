import type { AttemptPorts, AttemptState } from './attemptState'
import type { AttemptSave, ExamAnswers } from './records'

const UNREAD = '이 기기의 임시 답안을 읽지 못했습니다. 서버에 저장된 답안으로 표시합니다.'
const NOT_KEPT = '이 기기에 답안을 임시 보관하지 못했습니다. 화면을 닫지 말고 서버 저장 완료를 확인해 주세요.'

/** Answers stored on the device until the server has confirmed them. */
export interface AnswerDraft {
  answers: ExamAnswers
  flags: string[]
  /** Revision of the record that the answers are based on. */
  revision: number
  /** The request that is being sent or has no response yet. */
  queued: AttemptSave | null
  at: number
}

/** Returns `undefined` if the text isn't a valid draft. */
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

/**
 * Stores the answers on the device. If its storage fails, `state` contains a warning and the exam continues.
 */
export function createAnswerDrafts(storage: AttemptPorts['drafts'], state: AttemptState) {
  /** The text that this page last wrote to or read from the storage. */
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
      // Keep the draft if another tab has stored its own answers.
      if (storage.read(account) === kept) storage.remove(account)
    } catch {
      // If the storage doesn't work, there is no draft to remove.
    }
  }
}
