import type { AttemptRecord, AttemptSave, ExamAnswers } from './records'

export interface AttemptPorts {
  client: {
    read: () => Promise<AttemptRecord>
    start: () => Promise<AttemptRecord>
    save: (body: AttemptSave) => Promise<AttemptRecord>
  }
  /** Answers on this device, by account. Any call may throw: storages are full, or blocked. */
  drafts: {
    read: (account: number) => string | null
    write: (account: number, draft: string) => void
    remove: (account: number) => void
    removeOthers: (account: number) => void
  }
  clock: {
    /** In milliseconds. */
    now: () => number
    /** Returns what stops the waiting. */
    after: (milliseconds: number, run: () => void) => () => void
  }
}

export type SaveStatus = '저장 완료' | '저장 중' | '연결 확인 필요'

export const newAttemptState = () => ({
  record: undefined as AttemptRecord | undefined,
  answers: {} as ExamAnswers,
  flags: [] as string[],
  status: '저장 완료' as SaveStatus,
  /** By the server's clock. */
  time: 0,
  isLoading: false,
  /** Beginning, or handing in. */
  isBusy: false,
  isPolling: false,
  /** A syllable is open in the answer box. */
  isComposing: false,
  /** The attempt was changed elsewhere while this device holds unsent answers: the member decides. */
  hasConflict: false,
  serverCopy: undefined as AttemptRecord | undefined,
  /** Numbers of the questions whose answers came too late. */
  lost: [] as number[],
  error: '',
  storageWarning: '',
})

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
