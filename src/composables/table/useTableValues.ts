import { reactive, ref } from 'vue'
import type { TableRowKey } from '@/core/tableTypes'
import { formatTablePhone, formatTableValue, tableTags } from '@/utils/tableRows'

type Row = Record<string, any>
interface TableValuesOptions {
  photoConverter?: ((photo: any) => string | null | undefined) | null
}
const FOLDED_TAGS = 6

/** How the values of a list's rows are shown. */
export function useTableValues(options: Readonly<TableValuesOptions>, getRowKey: (row: Row) => TableRowKey) {
  const photoModalUrl = ref<string | null>(null)
  const unfolded = reactive(new Set<TableRowKey>())
  const isTagExpanded = (row: Row) => unfolded.has(getRowKey(row))

  return {
    photoModalUrl,
    getTags: tableTags,
    shouldShowTags: (row: Row) => tableTags(row).length > 0,
    visibleTags: (row: Row) => (isTagExpanded(row) ? tableTags(row) : tableTags(row).slice(0, FOLDED_TAGS)),
    isTagExpanded,
    expandTags: (row: Row) => unfolded.add(getRowKey(row)),
    collapseTags: (row: Row) => unfolded.delete(getRowKey(row)),
    formatPhone: formatTablePhone,
    /** Takes a row or key and its value, or the value alone. */
    formatValue: (...input: unknown[]) => formatTableValue(input.at(-1)),
    getVisiblePhotoUrl,
    openPhotoModal,
  }

  function getVisiblePhotoUrl(value: any): string | null {
    if (typeof value === 'string') return value
    if (options.photoConverter) return options.photoConverter(value) ?? null
    return value?.photo ?? value?.photo_url ?? value?.image ?? null
  }

  function openPhotoModal(url: string | null | undefined) {
    if (url) photoModalUrl.value = url
  }
}
