import { computed, proxyRefs, ref, shallowRef, watch } from 'vue'
import { useWrite } from './useWrite'

const FAILED = '최신 정보를 불러오지 못했습니다. 다시 시도해 주세요.'

/** Of the fields in which a colleague has written something else than the form. */
export const contestedText = (names: readonly string[]) =>
  names.length ? `다른 사람도 바꾼 항목: ${names.join(', ')}. 저장하면 내가 입력한 내용으로 바뀝니다.` : ''

/** What the form says of its record; the usual words serve any. */
export interface ConflictWords {
  /** Why it was not saved, and what to do about it. */
  changed?: string
  /** Of the button that reads the latest record. */
  read?: string
  /** Once the edits lie over it. */
  merged?: string
  /** Where it is shown first: of the buttons that give up the edits, or keep them; an empty one is left out. */
  replace?: string
  keep?: string
  /** Below them. */
  note?: string
}
export type RecordConflict<Latest = any> = ReturnType<typeof useRecordConflict<Latest>>

/**
 * For a form whose save was refused because the record has changed elsewhere: reads it anew, and lets the form lay its edits
 * over it (`mergeRecord`). Until then every save would be refused. Show it with `RecordConflictAlert`.
 */
export function useRecordConflict<Latest>(
  { busy, problem, error, reset }: Pick<ReturnType<typeof useWrite>, 'busy' | 'problem' | 'error' | 'reset'>,
  options: {
    read: () => Promise<Latest>
    /** False as long as a new record isn't known to stand: what is refused then is no colleague's version of it. */
    exists?: () => boolean
    /**
     * Makes the latest record the form's own; the edits stay edits, unless people gave them up. Answers the names of the fields in
     * which a colleague has written something else (`contested` of `mergeRecord`): the next save would write over it.
     */
    take: (
      latest: Latest,
      keepsEdits: boolean,
    ) => readonly string[] | void | Promise<readonly string[] | void>
    /** People see the latest record first, and choose whether their edits are laid over it. */
    isShownFirst?: boolean
  },
) {
  /** "shown": the latest record waits for a choice. "merged": it is in the form, and waits to be looked through. */
  const state = ref<'none' | 'open' | 'shown' | 'merged'>('none')
  const latest = shallowRef<Latest>()
  watch(problem, (kind) => kind === 'conflict' && options.exists?.() !== false && open(), { flush: 'sync' })
  /** Why it was not saved: told together with the way out, not in an alert of its own. */
  const reason = ref('')
  watch(error, (text) => text && state.value === 'open' && !reason.value && takeOver(text), { flush: 'sync' })
  const reading = useWrite(FAILED, { busy, uncertain: FAILED, tell: (text) => (error.value = text) })
  /** Fields in which the form and a colleague differ, until the form is saved. */
  const contested = ref<readonly string[]>([])
  return proxyRefs({
    state,
    /** Nothing is saved before people have looked at the latest record. */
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

  /** Also for a form that has read the record anew for another reason. */
  function tell(names: readonly string[]) {
    contested.value = names
    if (names.length) state.value = 'merged'
  }

  /** Another record is in the form. */
  function forget() {
    state.value = 'none'
    latest.value = undefined
    contested.value = []
  }
}
