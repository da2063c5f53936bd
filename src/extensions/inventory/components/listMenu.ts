import type { TableMenuAction } from '@/core/tableTypes'

/** Returns the menu entries that the list of items and the list of loans have in common. */
export const listMenu = (tasks: { history: () => unknown; import?: () => unknown }): TableMenuAction[] => [
  { label: '전체 이력', actionIcon: 'i-lucide-history', onSelect: () => void tasks.history() },
  ...(tasks.import
    ? [{ label: '엑셀 업로드', actionIcon: 'i-lucide-upload', onSelect: () => void tasks.import!() }]
    : []),
]
