import { computed } from 'vue'
import { listTags, type TagArea } from '@/api/tags'
import { afterPicture } from '@/utils/afterPicture'
import type { ListFilter } from './table/useListFilters'
import { useLoad } from './useLoad'

/** The tags of an area, and the filter of its list by them. An area may have a word of its own for them. */
export function useTagFilter(
  area: TagArea,
  center: string,
  failure: string,
  { label, waiting } = { label: '태그', waiting: '태그를 불러오는 중' },
) {
  const { data, loading, error, reload } = useLoad({
    key: center,
    // The filter menu is opened after the list has been drawn: the list goes first.
    read: (code, signal) => afterPicture().then(() => listTags(code, area, signal)),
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

  /** Before tags are chosen elsewhere: a list that did not come would look like a centre without tags. */
  function readMissing() {
    if (error.value) void reload()
  }
}
