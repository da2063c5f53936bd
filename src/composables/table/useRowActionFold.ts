import { computed, ref, type Ref, type Slots } from 'vue'
import { useEventListener } from '@vueuse/core'
import type { TableRowKey } from '@/core/tableTypes'
import { visibleElements } from './slotElements'

/** Where scrolling belongs to what the user is doing with the actions. */
const STAYS_OPEN =
  'input, textarea, [contenteditable]:not([contenteditable=false]), [data-app-overlay], [role=menu]'

/** On phones the actions of one row at a time are unfolded; scrolling on folds them. */
export function useRowActionFold(root: Ref<HTMLElement | null>, slots: Readonly<Slots>) {
  const openMobileActionRowKey = ref<TableRowKey | null>(null)

  const whileOpen = <Target>(target: () => Target) =>
    computed(() => (openMobileActionRowKey.value === null ? null : target()))
  const page = whileOpen(() => window)
  useEventListener(page, 'scroll', foldOnScroll, { passive: true, capture: true })
  useEventListener(page, 'close-base-table-dropdown', closeMobileActionRow)
  useEventListener(
    whileOpen(() => root.value),
    'wheel',
    foldOnScroll,
    { passive: true },
  )

  return { openMobileActionRowKey, toggleMobileActionRow, closeMobileActionRow, shouldWrapMobileActions }

  function toggleMobileActionRow(key: TableRowKey) {
    openMobileActionRowKey.value = openMobileActionRowKey.value === key ? null : key
  }

  function closeMobileActionRow() {
    openMobileActionRowKey.value = null
  }

  function foldOnScroll({ target }: Event) {
    if (!(target instanceof Element && target.closest(STAYS_OPEN))) closeMobileActionRow()
  }

  /** More than one visible action needs a line of its own. */
  function shouldWrapMobileActions(row: Record<string, any>) {
    return visibleElements(slots['cell-actions']?.({ row, value: row.actions })).length > 1
  }
}
