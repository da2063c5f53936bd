import { computed, proxyRefs, ref, shallowRef, watch } from 'vue'
import { useWrite } from './useWrite'

const FAILED = '최신 정보를 불러오지 못했습니다. 다시 시도해 주세요.'

/** Returns a warning that names the fields which a colleague has changed differently than the form. */
export const contestedText = (names: readonly string[]) =>
  names.length ? `다른 사람도 바꾼 항목: ${names.join(', ')}. 저장하면 내가 입력한 내용으로 바뀝니다.` : ''

/** Texts of `RecordConflictAlert`. The defaults fit any record. */
export interface ConflictWords {
  /** Says what the user can do after the refused save. */
  changed?: string
  /** Label of the button that loads the latest record. */
  read?: string
  /** Shown after the edits have been merged into the latest record. */
  merged?: string
  /** With `isShownFirst`: labels of the buttons that discard or keep the edits. An empty label hides its button. */
  replace?: string
  keep?: string
  /** Note below these buttons. */
  note?: string
}
export type RecordConflict<Latest = any> = ReturnType<typeof useRecordConflict<Latest>>

/**
 * Resolves a conflict after a save was refused because the record has changed elsewhere: loads the latest record and lets the
 * form merge its edits into it (`mergeRecord`). Until then every save would be refused. Show it with `RecordConflictAlert`.
 */
export function useRecordConflict<Latest>(
  { busy, problem, error, reset }: Pick<ReturnType<typeof useWrite>, 'busy' | 'problem' | 'error' | 'reset'>,
  options: {
    read: () => Promise<Latest>
    /**
     * Returns whether the record exists on the server. While it doesn't, a refused save can't be due to a
     * colleague's change, and is reported like any other failure.
     */
    exists?: () => boolean
    /**
     * Puts the latest record into the form, and keeps the user's edits if `keepsEdits`. Returns the names of fields that a
     * colleague has changed differently (`contested` of `mergeRecord`): the next save would overwrite them.
     */
    take: (
      latest: Latest,
      keepsEdits: boolean,
    ) => readonly string[] | void | Promise<readonly string[] | void>
    /**
     * Shows the latest record and lets the user decide whether to keep the edits. By default they are merged
     * into it without asking.
     */
    isShownFirst?: boolean
  },
) {
  /**
   * "open": the latest record must be loaded. "shown": it is displayed, and the user must choose. "merged": it is in the form
   * together with the edits, which the user should check.
   */
  const state = ref<'none' | 'open' | 'shown' | 'merged'>('none')
  const latest = shallowRef<Latest>()
  watch(problem, (kind) => kind === 'conflict' && options.exists?.() !== false && open(), { flush: 'sync' })
  /** Why the record wasn't saved. Shown inside the conflict alert instead of in an alert of its own. */
  const reason = ref('')
  watch(error, (text) => text && state.value === 'open' && !reason.value && takeOver(text), { flush: 'sync' })
  const reading = useWrite(FAILED, { busy, uncertain: FAILED, tell: (text) => (error.value = text) })
  /** Fields in which the form and a colleague differ, until the form is saved. */
  const contested = ref<readonly string[]>([])
  return proxyRefs({
    state,
    /** Whether saving is blocked until the user has dealt with the latest record. */
    isWaiting: computed(() => state.value === 'open' || state.value === 'shown'),
    reason,
    busy,
    latest,
    contested,
    resolve,
    choose,
    tell,
    forget,
  })

  function open() {
    state.value = 'open'
    reason.value = ''
    latest.value = undefined
  }

  function takeOver(text: string) {
    reason.value = text
    error.value = ''
  }

  async function resolve() {
    await reading.run(options.read, async (record) => {
      latest.value = record
      if (options.isShownFirst) state.value = 'shown'
      else await take(record, true)
    })
  }

  async function choose(keepsEdits: boolean) {
    if (busy.value || state.value !== 'shown') return
    await take(latest.value!, keepsEdits)
  }

  async function take(record: Latest, keepsEdits: boolean) {
    const names = await options.take(record, keepsEdits)
    reset()
    latest.value = undefined
    state.value = options.isShownFirst ? 'none' : 'merged'
    tell(names || [])
  }

  /** Warns of fields that a colleague has changed differently. Forms can call it after loading the record again themselves. */
  function tell(names: readonly string[]) {
    contested.value = names
    if (names.length) state.value = 'merged'
  }

  /** Call this when another record is loaded into the form. */
  function forget() {
    state.value = 'none'
    latest.value = undefined
    contested.value = []
  }
}
