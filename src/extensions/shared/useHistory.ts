import { computed, ref, shallowRef, watch, type Ref } from 'vue'
import { useLoad } from '@/composables/useLoad'
import type { PagedListPage } from '@/core/tableTypes'

/** What was recorded of something, the latest first, in a dialog that reads on at request. */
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
    tellsReason: true,
  })
  watch(data, (answer) => {
    if (!answer) return
    pages.value = [...pages.value, answer.results]
    count.value = answer.count
  })

  return {
    // Whatever was recorded meanwhile has moved some rows on to the next page.
    rows: computed(() => [...new Map(pages.value.flat().map((row) => [row.id, row])).values()]),
    hasMore: computed(() => pages.value.flat().length < count.value),
    loading,
    error,
    reload,
    readOn: () => page.value++,
  }
}
