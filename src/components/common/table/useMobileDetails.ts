import { computed, ref, watch } from 'vue'
import type { TableColumn } from '@/core/tableTypes'
import { readStored, writeStored } from '@/utils/storedText'

const session = () => sessionStorage

/** Whether phone cards show the secondary fields of a list. */
export function useMobileDetails(
  table: Readonly<{ key: string; columns: TableColumn[]; visibleColumns: string[] }>,
) {
  const key = computed(() => `BaseTable_mobileDetails:${table.key}`)
  const offered = computed(() =>
    table.columns.some(
      (column) => column.mobileSecondary && table.visibleColumns.includes(column.accessorKey),
    ),
  )
  const visible = ref(false)
  watch(key, () => (visible.value = readStored(key.value, session) === 'true'), { immediate: true })
  return { offered, visible, toggle }

  function toggle() {
    visible.value = !visible.value
    writeStored(key.value, String(visible.value), session)
  }
}
