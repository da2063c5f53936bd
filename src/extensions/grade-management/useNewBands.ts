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
  const showNow = computed(() => Object.values(originals.value).some((entry) => regrade(entry) !== entry))
  watch(showNow, (now) => now && (areNew.value = true))
  /** Entries on other pages as stored on the server, by id. */
  const others = shallowRef(new Map<string, GradeEntry>())
  const regraded = computed(() =>
    [...others.value.values()].map((entry) => regrade(entry)).filter((entry) => !isStored(entry)),
  )
  const isStored = (entry: GradeEntry) => others.value.get(entry.id) === entry
  /** Entries on other pages may get another grade. */
  const concernOthers = computed(
    () => areNew.value && exam.value?.state === 'open' && exam.value.counts.total > rows.value.length,
  )

  if (areNew.value) void check()

  return {
    concernOthers,
    others,
    regraded,
    readOthers,
    settle,
  }

  /** Checks whether grades still need an update: after a page reload the address still says so, even if they have been saved. */
  async function check() {
    await until(exam).toBeTruthy()
    // Ignore a failure: the next save loads the entries again.
    await readOthers().then(
      () => settle([]),
      () => {},
    )
  }

  async function readOthers() {
    const all = await fetchAllPages<GradeEntry>({
      fetchPage: (params, signal) => api.entries(code, id, params, signal),
      signal: new AbortController().signal,
    })
    others.value = new Map(all.flatMap((one) => (originals.value[one.id] ? [] : [[one.id, one]])))
  }

  /** Removes saved entries from `others`. Clears `areNew` if none of the remaining ones gets another grade. */
  function settle(saved: readonly { id: string }[]) {
    // Without other entries, either they haven't been loaded, or this page shows them all.
    if (!others.value.size && (concernOthers.value || showNow.value)) return
    const ids = new Set(saved.map((one) => one.id))
    others.value = new Map([...others.value].filter(([entryId]) => !ids.has(entryId)))
    if (!regraded.value.length) areNew.value = false
  }
}
