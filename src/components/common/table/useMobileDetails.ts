import { computed, ref, watch } from 'vue'
import { useRoute } from 'vue-router'
import type { TableColumn } from '@/core/tableTypes'
import { readStored, writeStored } from '@/utils/storedText'

const session = () => sessionStorage

/** Whether phone cards show the secondary fields of a list. */
export function useMobileDetails(
  props: Readonly<{ visibleColumnsKey?: string; columns?: TableColumn[] }>,
  table: Readonly<{ visibleColumns: string[] }>,
) {
  const route = useRoute()
  const key = computed(() => `BaseTable_mobileDetails:${props.visibleColumnsKey || route.path}`)
  const offered = computed(() =>
    props.columns!.some(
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
