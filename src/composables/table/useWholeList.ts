import { computed, ref } from 'vue'
import type { TableRowKey } from '@/core/tableTypes'
import { tableRowKey } from '@/utils/tableRows'
import { useLoad, type LoadKey } from '../useLoad'

/** The rows of a list that is read at once; the table searches, sorts and pages them. */
export function useWholeList<Row extends Record<string, any>, const Key extends LoadKey>({
  matches = () => true,
  rowKey,
  ...options
}: Parameters<typeof useLoad<Row[], Key>>[0] & {
  /** Keeps the rows that the list's filters ask for. */
  matches?: (row: Row) => boolean
  rowKey?: string
}) {
  const { data, loading, error, reload } = useLoad(options)
  const rows = computed(() => (data.value ?? []).filter(matches))
  const selectedIds = ref<TableRowKey[]>([])
  const selectedRows = computed(() => {
    const ids = new Set(selectedIds.value.map(String))
    return rows.value.filter((row) => ids.has(String(tableRowKey(row, rowKey))))
  })
  return { rows, selectedIds, selectedRows, loading, error, reload }
}
