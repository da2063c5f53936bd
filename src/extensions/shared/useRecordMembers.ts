import { computed } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { useToolList, type ToolListOptions } from '@/composables/useToolList'
import type { RevisionRef } from './revisions'
import { useChosenRows, type ChosenRowsOptions } from './useChosenRows'

/** Options of the selection. By default it uses the list's own search and filters. */
interface ChoiceOptions<Row> extends Partial<Omit<ChosenRowsOptions<Row>, 'all'>> {
  /** Turns the list's query into the one that loads all results. */
  all?: (query: Record<string, unknown>) => Record<string, unknown>
}

/**
 * Logic of a page for one record and its members: the record, the settings with the user's rights, the list
 * of members, the selection across its pages, and `refresh`.
 */
export function useRecordMembers<
  Settings,
  Subject extends { title: string },
  Row extends RevisionRef,
>(options: {
  settings: (signal: AbortSignal) => Promise<Settings>
  record: (signal: AbortSignal) => Promise<Subject>
  /** Shown when the record couldn't be loaded. */
  failure: string
  members: ToolListOptions<Row>
  choice?: ChoiceOptions<Row>
}) {
  const base = useLoad({
    key: 'record',
    read: async (_key, signal): Promise<{ settings: Settings; record: Subject }> => {
      const [settings, record] = await Promise.all([options.settings(signal), options.record(signal)])
      return { settings, record }
    },
    failure: options.failure,
    showsServerReason: true,
  })
  const list = useToolList<Row>({
    filenameParts: () => [base.data.value?.record.title],
    ...options.members,
    // Reload the record with the rows: edits to a row are saved with the record's revision.
    async readExtra(signal) {
      if (base.data.value && !base.loading.value) replace(await options.record(signal))
    },
  })
  const { all = (query: Record<string, unknown>) => query, ...limits } = options.choice ?? {}
  const choice = useChosenRows<Row>({
    fetchPage: options.members.fetchPage,
    scope: list.query,
    ...limits,
    all: () => all(list.query()),
  })

  return {
    base,
    settings: computed(() => base.data.value?.settings),
    record: computed(() => base.data.value?.record),
    list,
    choice,
    replace,
    refresh,
  }

  /** Shows the record that a write has returned, without loading it again. */
  function replace(record: Subject) {
    if (base.data.value) base.data.value = { ...base.data.value, record }
  }

  /** Loads the record and its members again, and clears the selection, whose rows may have changed. */
  async function refresh() {
    choice.clear()
    await Promise.all([base.reload(), list.records.reload()])
  }
}
