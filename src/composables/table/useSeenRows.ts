import { computed, shallowRef, watch, type Ref } from 'vue'
import type { TableRowKey } from '@/core/tableTypes'

/** The selected rows of a list of which only one page is at hand: each as it was last seen on any page. */
export function useSeenRows<Row extends { id: TableRowKey }>(
  selectedIds: Ref<TableRowKey[]>,
  rows: Ref<Row[]>,
) {
  const seen = shallowRef(new Map<string, Row>())
  watch([() => [...selectedIds.value], rows], remember)
  return computed(() => selectedIds.value.flatMap((id) => seen.value.get(String(id)) ?? []))

  function remember() {
    const known = new Map(seen.value)
    for (const row of rows.value) known.set(String(row.id), row)
    const ids = new Set(selectedIds.value.map(String))
    seen.value = new Map([...known].filter(([id]) => ids.has(id)))
  }
}
