import { computed, shallowRef, watch, type Ref } from 'vue'
import type { TableRowKey } from '@/core/tableTypes'

/**
 * The selected rows of a list of which only one page is at hand: each as it was last seen on any page, or when all were read.
 */
export function useSeenRows<Row extends { id: TableRowKey }>(
  selectedIds: Ref<TableRowKey[]>,
  rows: Ref<Row[]>,
) {
  const seen = shallowRef(new Map<string, Row>())
  watch([() => [...selectedIds.value], rows], remember)
  return {
    selectedRows: computed(() => selectedIds.value.flatMap((id) => seen.value.get(String(id)) ?? [])),
    see,
  }

  /** Rows that are no page of the list, and about to be selected. */
  function see(others: Row[]) {
    seen.value = new Map([...seen.value, ...others.map((row) => [String(row.id), row] as const)])
  }

  function remember() {
    const known = new Map(seen.value)
    for (const row of rows.value) known.set(String(row.id), row)
    const ids = new Set(selectedIds.value.map(String))
    seen.value = new Map([...known].filter(([id]) => ids.has(id)))
  }
}
