import { ref, watch } from 'vue'
import { readStored, writeStored } from '@/utils/storedText'
import { SORT_COLUMNS } from './monthRows'

const KEY = 'attendanceCalendarPreferences:v1'
export const USUAL_SORT = 'member_name|asc'

/** This device's settings for monthly tables: the initial sort order and whether totals are shown. */
export function useMonthPreferences() {
  const stored = read()
  const savedSort = ref(isSort(stored.sort) ? stored.sort : USUAL_SORT)
  const hasSummary = ref(stored.summary !== false)
  watch([savedSort, hasSummary], ([sort, summary]) => writeStored(KEY, JSON.stringify({ sort, summary })))
  return { savedSort, hasSummary }
}

function read(): { sort?: unknown; summary?: unknown } {
  try {
    return JSON.parse(readStored(KEY) ?? '') ?? {}
  } catch {
    return {}
  }
}

function isSort(value: unknown): value is string {
  const [key, direction, ...rest] = String(value).split('|')
  const isKnown = SORT_COLUMNS.some(({ accessorKey }) => accessorKey === key)
  return isKnown && !rest.length && (direction === 'asc' || direction === 'desc')
}
