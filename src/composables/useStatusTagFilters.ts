import { computed, ref, toValue, type MaybeRefOrGetter } from 'vue'
import type { Tag } from '@/api/tags'
import type { TableFilterChip } from '@/core/tableTypes'
import { useListViewState } from './useListViewState'

interface StatusTagFilterOptions {
  /** Names what the list remembers of its filters. */
  memory: string
  statuses: { label: string; value: string }[]
  /** The status that counts as no filter. */
  usualStatus: string
  tagOptions?: MaybeRefOrGetter<Tag[] | undefined>
}

/** The status and the tags that a list is narrowed to. */
export function useStatusTagFilters({ memory, statuses, usualStatus, tagOptions }: StatusTagFilterOptions) {
  const status = ref(usualStatus)
  /** Keys as text, whatever form the server gives them. */
  const tags = ref<string[]>([])
  useListViewState(memory, { status, tags })

  const chips = computed<TableFilterChip[]>(() => {
    const state = statuses.find(({ value }) => value === status.value)
    const chosen = tags.value.map((id) => ({
      id: `tag:${id}`,
      label: `태그: ${toValue(tagOptions)?.find((tag) => String(tag.id) === id)?.name ?? id}`,
      clear: () => (tags.value = tags.value.filter((one) => one !== id)),
    }))
    if (status.value === usualStatus) return chosen
    return [{ id: 'status', label: `상태: ${state?.label}`, clear: clearStatus }, ...chosen]
  })
  return { status, tags, chips, reset }

  function clearStatus() {
    status.value = usualStatus
  }

  function reset() {
    clearStatus()
    tags.value = []
  }
}
