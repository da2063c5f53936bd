import type { AttemptRecord, AttemptSave, ExamAnswers } from './records'

export interface AttemptPorts {
  client: {
    read: () => Promise<AttemptRecord>
    start: () => Promise<AttemptRecord>
    save: (body: AttemptSave) => Promise<AttemptRecord>
  }
  /** Answers stored on this device, by account. Any call may throw if the storage is full or blocked. */
  drafts: {
    read: (account: number) => string | null
    write: (account: number, draft: string) => void
    remove: (account: number) => void
    removeOthers: (account: number) => void
  }
  clock: {
    /** Milliseconds. */
    now: () => number
    /** Returns a function that cancels the timer. */
    after: (milliseconds: number, run: () => void) => () => void
  }
}

type SaveStatus = '저장 완료' | '저장 중' | '연결 확인 필요'

export type AttemptState = ReturnType<typeof newAttemptState>
export const newAttemptState = () => ({
  record: undefined as AttemptRecord | undefined,
  answers: {} as ExamAnswers,
  flags: [] as string[],
  status: '저장 완료' as SaveStatus,
  /** Server time in milliseconds. */
  time: 0,
  isLoading: false,
  /** Whether the attempt is being started or submitted. */
  isBusy: false,
  isPolling: false,
  /** Whether a Korean syllable is being typed. */
  isComposing: false,
  /**
   * The attempt was changed on another device while this one has unsent answers: the member has to choose.
   */
  hasConflict: false,
  serverCopy: undefined as AttemptRecord | undefined,
  /** Numbers of the questions whose answers arrived too late. */
  lost: [] as number[],
  error: '',
  storageWarning: '',
})
