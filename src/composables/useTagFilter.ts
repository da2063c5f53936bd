import { computed } from 'vue'
import { listTags, type TagArea } from '@/api/tags'
import { afterPaint } from '@/utils/afterPaint'
import type { ListFilter } from './table/useListFilters'
import { useLoad } from './useLoad'

/** Loads the tags of an area and returns them as a filter for its list. `label` is the area's own word for tags. */
export function useTagFilter(
  area: TagArea,
  center: string,
  failure: string,
  { label, waiting } = { label: '태그', waiting: '태그를 불러오는 중' },
) {
  const { data, loading, error, reload } = useLoad({
    key: center,
    // Let the list load first: the filter menu is opened later.
    read: (code, signal) => afterPaint().then(() => listTags(code, area, signal)),
    failure,
  })
  const tags = computed(() => data.value ?? [])
  const filter = {
    label,
    several: true,
    emptyText: () => (loading.value ? waiting : '태그 없음'),
    choices: () => tags.value.map(({ id, name, color }) => ({ value: String(id), label: name, color })),
    error,
    retry: reload,
  } satisfies ListFilter
  return { tags, error, filter, readMissing }

  /**
   * Loads the tags again if they failed to load. Call it before showing them in a dialog, where the centre
   * would otherwise seem to have no tags.
   */
  function readMissing() {
    if (error.value) void reload()
  }
}
