import { computed, ref } from 'vue'
import { useUserStore } from '@/core/session/userStore'
import type { TableRowKey } from '@/core/tableTypes'
import { afterPicture } from '@/utils/afterPicture'
import { tableRowKey } from '@/utils/tableRows'
import { useLoad, type LoadKey } from '../useLoad'
import { enterPageCache, guardPageCache, pageCache } from './pagedListCache'

/** The rows of a list that is read at once; the table searches, sorts and pages them. */
export function useWholeList<Row extends Record<string, any>, const Key extends LoadKey>({
  matches = () => true,
  rowKey,
  copyOf,
  ...options
}: Parameters<typeof useLoad<Row[], Key>>[0] & {
  /** Keeps the rows that the list's filters ask for. */
  matches?: (row: Row) => boolean
  rowKey?: string
  /** The centre's list of this name stands at once as it was a moment ago, while it is read anew. */
  copyOf?: { center: string; name: string }
}) {
  let copy = copyOf && takeCopy(copyOf.center, copyOf.name)
  const { data, loading, error, reload } = useLoad({ ...options, read })
  const rows = computed(() => (data.value ?? (loading.value ? copy : undefined) ?? []).filter(matches))
  const selectedIds = ref<TableRowKey[]>([])
  const selectedRows = computed(() => {
    const ids = new Set(selectedIds.value.map(String))
    return rows.value.filter((row) => ids.has(String(tableRowKey(row, rowKey))))
  })
  return { rows, selectedIds, selectedRows, loading, error, reload }

  async function read(key: Key, signal: AbortSignal) {
    const { revision } = pageCache
    try {
      if (copy) await afterPicture()
      const results = await options.read(key, signal)
      const page = { results, count: results.length, page: 1, page_size: results.length }
      if (copyOf) pageCache.put(copyOf.name, page, revision)
      return results
    } finally {
      // A second try after a refusal must not show it again.
      copy = undefined
    }
  }
}

function takeCopy(center: string, name: string) {
  guardPageCache()
  enterPageCache(center, useUserStore())
  return pageCache.get(name)?.results
}
