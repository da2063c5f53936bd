import { computed, ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { until } from '@vueuse/core'
import { fetchAllPages } from '@/composables/table/fetchAllPages'
import { gradeManagementApi as api } from './api'
import type { GradeEntry } from './records'
import type { GradeEntries } from './useGradeEntries'

/** Finds entries on other pages whose grades change because the score limits (bands) of the exam's grades have changed. */
export function useNewBands(code: string, id: string, { exam, rows, originals, regrade }: GradeEntries) {
  /** Whether score limits may have changed: the exam's form has added this to the address, or a shown entry gets another grade. */
  const areNew = ref(useRoute().query.bands === 'changed')
  const showNow = computed(() => Object.values(originals.value).some(isOutdated))
  watch(showNow, (now) => now && (areNew.value = true))
  /** Entries on other pages that get another grade, as stored on the server. Undefined until they have been loaded. */
  const others = shallowRef<GradeEntry[]>()
  /** Entries on other pages may get another grade. */
  const concernOthers = computed(
    () => areNew.value && exam.value?.state === 'open' && exam.value.counts.total > rows.value.length,
  )

  if (areNew.value) void check()

  return {
    concernOthers,
    others,
    regraded: computed(() => (others.value ?? []).map((entry) => regrade(entry))),
    readOthers,
    settle,
  }

  /** Checks whether grades still need an update: after a page reload the address still says so, even if they have been saved. */
  async function check() {
    await until(exam).toBeTruthy()
    // Ignore a failure: the next save loads the entries again.
    if (concernOthers.value) await readOthers().catch(() => {})
    settle([])
  }

  async function readOthers() {
    const all = await fetchAllPages<GradeEntry>({
      fetchPage: (params, signal) => api.entries(code, id, params, signal),
      signal: new AbortController().signal,
    })
    others.value = all.filter((entry) => !originals.value[entry.id] && isOutdated(entry))
  }

  function isOutdated(entry: GradeEntry) {
    return regrade(entry) !== entry
  }

  /** Removes saved entries from `others`. Clears `areNew` once no entry is left that gets another grade. */
  function settle(saved: readonly { id: string }[]) {
    const ids = new Set(saved.map((one) => one.id))
    others.value = others.value?.filter((entry) => !ids.has(entry.id))
    const areElsewhere = others.value ? others.value.length > 0 : concernOthers.value
    // Shown entries count, too: a filter may hide them.
    if (!areElsewhere && !showNow.value) areNew.value = false
  }
}
