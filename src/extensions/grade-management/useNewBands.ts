import { computed, ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { until } from '@vueuse/core'
import { fetchAllPages } from '@/composables/table/fetchAllPages'
import { gradeManagementApi as api } from './api'
import type { GradeEntry } from './records'
import type { GradeEntries } from './useGradeEntries'

/** Grades that follow changed bands on the pages of an exam that aren't on screen. */
export function useNewBands(code: string, id: string, { exam, rows, originals, regrade }: GradeEntries) {
  /** Told by the exam's form, or by the grades of a page that was on screen. */
  const areNew = ref(useRoute().query.bands === 'changed')
  const showNow = computed(() => Object.values(originals.value).some((entry) => regrade(entry) !== entry))
  watch(showNow, (now) => now && (areNew.value = true))
  /** By id, as the server has them. */
  const others = shallowRef(new Map<string, GradeEntry>())
  const regraded = computed(() =>
    [...others.value.values()].map((entry) => regrade(entry)).filter((entry) => !isStored(entry)),
  )
  const isStored = (entry: GradeEntry) => others.value.get(entry.id) === entry

  if (areNew.value) void check()

  return {
    /** Entries that aren't on screen may get another grade. */
    concernOthers: computed(
      () => areNew.value && exam.value?.state === 'open' && exam.value.counts.total > rows.value.length,
    ),
    others,
    regraded,
    readOthers,
    settle,
  }

  /** Checks what the address says: after the grades were saved, a reload brings it up again. */
  async function check() {
    await until(exam).toBeTruthy()
    // Without an answer the next save looks for them.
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

  /** These were saved. Once no other entry waits for its grade, the bands are no longer new. */
  function settle(saved: readonly { id: string }[]) {
    if (!others.value.size) return
    const ids = new Set(saved.map((one) => one.id))
    others.value = new Map([...others.value].filter(([entryId]) => !ids.has(entryId)))
    if (!regraded.value.length) areNew.value = false
  }
}
