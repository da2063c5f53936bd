import { computed, shallowRef, watch, type Ref } from 'vue'
import type { TableRowKey } from '@/core/tableTypes'

/** Keeps the selected rows of a paged list, including those of other pages, as they were last loaded. */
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

  /** Adds rows of other pages that are about to be selected. */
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
