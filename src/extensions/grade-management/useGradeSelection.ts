import { computed, reactive } from 'vue'
import type { EntryList } from './useEntryList'
import type { GradeEntries } from './useGradeEntries'

/** The chosen entries, kept across the pages of an exam. */
export function useGradeSelection(entries: GradeEntries, choice: EntryList['choice']) {
  const ids = computed(() => new Set(choice.rows.value.map(({ id }) => id)))

  return {
    ...choice,
    ids,
    /** The chosen entries as stored on the server. */
    rows: computed(() => choice.rows.value.map((row) => entries.originals.value[row.id] ?? row)),
    /** The entries on the current page, without unsaved edits. */
    page: reactive({
      rows: computed(() => Object.values(entries.originals.value)),
      count: entries.count,
      loading: entries.loading,
    }),
    tick,
    tickPage: (ticked: boolean) => tick(Object.keys(entries.originals.value), ticked),
    /** Returns the chosen entries with their unsaved edits, and with grades by the exam's current score limits. */
    edited: () => {
      const shown = new Map(entries.rows.value.map((entry) => [entry.id, entry]))
      return choice.rows.value.map((row) => shown.get(row.id) ?? entries.regrade(row))
    },
  }

  function tick(of: string[], ticked: boolean) {
    if (entries.loading.value) return
    for (const id of of) {
      const entry = entries.originals.value[id]
      if (entry && ids.value.has(id) !== ticked) choice.toggle(entry)
    }
  }
}
