import { computed, ref, shallowRef, watch, type Ref } from 'vue'
import { useLoad } from '@/composables/useLoad'
import type { PagedListPage } from '@/core/tableTypes'

/** Loads a record's change history in a dialog, latest first and page by page. */
export function useHistory<Row extends { id: unknown }>(
  open: Ref<boolean>,
  fetchPage: (page: number, signal: AbortSignal) => Promise<PagedListPage<Row>>,
  failure: string,
) {
  const page = ref(1)
  const pages = shallowRef<Row[][]>([])
  const count = ref(0)
  const { data, loading, error, reload } = useLoad({
    open,
    key: page,
    read: fetchPage,
    failure,
    showsServerReason: true,
  })
  watch(data, (answer) => {
    if (!answer) return
    pages.value = [...pages.value, answer.results]
    count.value = answer.count
  })

  return {
    // Remove duplicates: entries added since the first page was loaded move others to the next page.
    rows: computed(() => [...new Map(pages.value.flat().map((row) => [row.id, row])).values()]),
    hasMore: computed(() => pages.value.flat().length < count.value),
    loading,
    error,
    reload,
    readOn: () => page.value++,
  }
}
