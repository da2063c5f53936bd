import { computed, ref, shallowRef, watch } from 'vue'
import { useWrite } from '@/composables/useWrite'
import { applyCurrentMemberTitle } from '@/utils/memberTerminology'
import { conflictLines } from './conflictLines'
import type { GradeEntries, GradeSnapshot } from './useGradeEntries'

const FAILED = '최신 내용을 불러오지 못했습니다. 다시 시도해 주세요.'
const GONE = '변경한 회원이 최신 목록에서 빠졌습니다. 입력 내용을 확인한 뒤 최신 내용으로 교체해 주세요.'

/** State of a conflict after a colleague has saved: loads the latest version, shows both, and lets the user choose. */
export function useGradeConflict(entries: GradeEntries, isBusy: () => boolean) {
  const isRaised = ref(false)
  const latest = shallowRef<GradeSnapshot>()
  const { busy, error, run } = useWrite(FAILED, { uncertain: false })
  // Newly loaded entries end the conflict.
  watch(entries.originals, clear, { flush: 'sync' })

  const newer = computed(() => new Map(latest.value?.page.results.map((entry) => [entry.id, entry])))
  return {
    isRaised,
    isSeen: computed(() => !!latest.value),
    busy,
    error,
    lines: computed(() => {
      const { exam, settings, originals, typed, regrade, distinctName } = entries
      if (!latest.value || !exam.value) return []
      const words = { subjects: exam.value.subjects, staff: settings.value?.staff, distinctName }
      return typed.value.flatMap((mine) =>
        conflictLines(words, regrade(originals.value[mine.id]!), mine, newer.value.get(mine.id)),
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
    await run(
      () => entries.readLatest(),
      (snapshot) => (latest.value = snapshot),
    )
  }

  /** Applies the latest version, with or without the local edits. Returns whether it did. */
  function resolve(keepsMine: boolean) {
    const snapshot = latest.value
    if (!snapshot || isBusy()) return false
    if (keepsMine && entries.typed.value.some(({ id }) => !newer.value.has(id))) {
      error.value = applyCurrentMemberTitle(GONE)
      return false
    }
    entries.take(snapshot, () => keepsMine, true)
    return true
  }
}
