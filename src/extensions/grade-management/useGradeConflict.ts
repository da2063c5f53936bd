import { computed, ref, shallowRef, watch } from 'vue'
import { isCancelled } from '@/core/errors'
import { extensionErrorText } from '../shared/extensionClient'
import { conflictLines } from './conflictLines'
import type { GradeEntries, GradeSnapshot } from './useGradeEntries'

const GONE = '변경한 회원이 최신 목록에서 빠졌습니다. 입력 내용을 확인한 뒤 최신 내용으로 교체해 주세요.'

/** Somebody else has saved in between: both are shown, and the user decides. */
export function useGradeConflict(entries: GradeEntries, isBusy: () => boolean) {
  const isRaised = ref(false)
  const latest = shallowRef<GradeSnapshot>()
  const busy = ref(false)
  const error = ref('')
  // Whatever is read anew ends it.
  watch(entries.exam, clear, { flush: 'sync' })

  const newer = computed(() => new Map(latest.value?.page.results.map((entry) => [entry.id, entry])))
  return {
    isRaised,
    isSeen: computed(() => !!latest.value),
    busy,
    error,
    lines: computed(() => {
      const { exam, settings, originals, changed } = entries
      if (!latest.value || !exam.value) return []
      const words = { subjects: exam.value.subjects, staff: settings.value?.staff }
      return changed.value.flatMap((mine) =>
        conflictLines(words, originals.value[mine.id]!, mine, newer.value.get(mine.id)),
      )
    }),
    raise,
    look,
    resolve,
  }

  function clear() {
    isRaised.value = false
    latest.value = undefined
    error.value = ''
  }

  function raise() {
    latest.value = undefined
    isRaised.value = true
  }

  async function look() {
    if (isBusy()) return
    busy.value = true
    error.value = ''
    try {
      latest.value = await entries.readLatest()
    } catch (cause) {
      error.value = isCancelled(cause) ? '' : await extensionErrorText(cause)
    }
    busy.value = false
  }

  /** Answers whether the latest state was taken over: with the edits laid over it, or without them. */
  function resolve(keepsMine: boolean) {
    const snapshot = latest.value
    if (!snapshot || isBusy()) return false
    if (keepsMine && entries.changed.value.some(({ id }) => !newer.value.has(id))) {
      error.value = GONE
      return false
    }
    entries.take(snapshot, () => keepsMine, true)
    return true
  }
}
