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

type SaveStatus = '저장 완료' | '저장 중' | '연결 확인 필요'

export type AttemptState = ReturnType<typeof newAttemptState>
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
