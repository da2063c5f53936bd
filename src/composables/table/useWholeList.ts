import { computed, toValue } from 'vue'
import { onPageReturn } from '@/core/pageReturn'
import { hasUnsavedInput } from '@/core/session/unsavedInput'
import { useUserStore } from '@/core/session/userStore'
import { afterPaint } from '@/utils/afterPaint'
import { useLoad, type LoadKey } from '../useLoad'
import { enterPageCache, guardPageCache, isOutdated, pageCache } from './pagedListCache'

/** Rows of a list that is loaded completely and searched, sorted and paged in the browser. */
export function useWholeList<Row extends Record<string, any>, const Key extends LoadKey>({
  matches = () => true,
  copyOf,
  ...options
}: Parameters<typeof useLoad<Row[], Key>>[0] & {
  /** Returns whether a row matches the list's filters. */
  matches?: (row: Row) => boolean
  /** Shows the cached copy of this list, if there is a recent one, while it loads again. */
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
      if (copy) await afterPaint()
      const results = await options.read(key, signal)
      const page = { results, count: results.length, page: 1, page_size: results.length }
      loadedAt = Date.now()
      if (copyOf) pageCache.put(copyOf.name, page, revision)
      return results
    } finally {
      // Don't show the copy again when the user retries after an error.
      copy = undefined
    }
  }
}

function takeCopy(center: string, name: string) {
  guardPageCache()
  enterPageCache(center, useUserStore())
  return pageCache.get(name)?.results
}
