import { computed } from 'vue'
import { listTags, type TagArea } from '@/api/tags'
import type { ListFilter } from './table/useListFilters'
import { useLoad } from './useLoad'

/** The tags of an area, and the filter of its list by them. */
export function useTagFilter(area: TagArea, center: string, failure: string) {
  const { data, error, reload } = useLoad({
    key: center,
    read: (code, signal) => listTags(code, area, signal),
    failure,
  })
  const tags = computed(() => data.value ?? [])
  const filter = {
    label: '태그',
    several: true,
    choices: () => tags.value.map(({ id, name, color }) => ({ value: String(id), label: name, color })),
    error,
    retry: reload,
  } satisfies ListFilter
  return { tags, error, filter }
}
