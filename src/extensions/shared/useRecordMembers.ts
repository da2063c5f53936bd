import { computed } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { useToolList, type ToolListOptions } from '@/composables/useToolList'
import type { RevisionRef } from './revisions'
import { useChosenRows, type ChosenRowsOptions } from './useChosenRows'

/** Of the choice; by itself it takes everything that the list's search and filters find. */
interface ChoiceOptions<Row> extends Partial<Omit<ChosenRowsOptions<Row>, 'all'>> {
  /** What is asked for "all results", out of what the list asks for. */
  all?: (query: Record<string, unknown>) => Record<string, unknown>
}

/**
 * The page of one record and its members: the record with the settings that tell what the user may do, the declared list of
 * the members, those that were chosen across its pages, and the way to see all of it as it is by now.
 */
export function useRecordMembers<
  Settings,
  Subject extends { title: string },
  Row extends RevisionRef,
>(options: {
  settings: (signal: AbortSignal) => Promise<Settings>
  record: (signal: AbortSignal) => Promise<Subject>
  /** Says that the record could not be loaded. */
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
    tellsReason: true,
  })
  const list = useToolList<Row>({
    belongsTo: () => [base.data.value?.record.title],
    ...options.members,
    // Newer rows come with the newer record: what people type into them is saved with its revision.
    async readAlong(signal) {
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

  /** The record as a write has answered it: it shows at once. */
  function replace(record: Subject) {
    if (base.data.value) base.data.value = { ...base.data.value, record }
  }

  /** Reads record and members anew, and empties the selection, whose rows may have changed. */
  async function refresh() {
    choice.clear()
    await Promise.all([base.reload(), list.records.reload()])
  }
}
