import { computed, toValue } from 'vue'
import { onPageReturn } from '@/core/pageReturn'
import { hasUnsavedInput } from '@/core/session/unsavedInput'
import { useUserStore } from '@/core/session/userStore'
import { afterPicture } from '@/utils/afterPicture'
import { useLoad, type LoadKey } from '../useLoad'
import { enterPageCache, guardPageCache, isOutdated, pageCache } from './pagedListCache'

/** The rows of a list that is read at once; the table searches, sorts and pages them. */
export function useWholeList<Row extends Record<string, any>, const Key extends LoadKey>({
  matches = () => true,
  copyOf,
  ...options
}: Parameters<typeof useLoad<Row[], Key>>[0] & {
  /** Keeps the rows that the list's filters ask for. */
  matches?: (row: Row) => boolean
  /** The centre's list of this name stands at once as it was a moment ago, while it is read anew. */
  copyOf?: { center: string; name: string }
}) {
  let copy = copyOf && takeCopy(copyOf.center, copyOf.name)
  let loadedAt = 0
  const { data, loading, error, reload, refresh } = useLoad({ ...options, read })
  const rows = computed(() => (data.value ?? (loading.value ? copy : undefined) ?? []).filter(matches))
  onPageReturn(() => {
    const isShown = toValue(options.open ?? true) && !hasUnsavedInput()
    if (isShown && isOutdated(data.value ?? [], loadedAt)) void refresh()
  })
  return { rows, loading, error, reload }

  async function read(key: Key, signal: AbortSignal) {
    const { revision } = pageCache
    try {
      if (copy) await afterPicture()
      const results = await options.read(key, signal)
      const page = { results, count: results.length, page: 1, page_size: results.length }
      loadedAt = Date.now()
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
