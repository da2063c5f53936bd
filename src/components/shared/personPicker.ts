import type { FetchPersonPage, PersonKey } from '@/utils/personSearch'

export interface PersonOption {
  value: number | string
  label: string
  /** Distinguishes people with the same name. */
  detail?: string | number
}
/** An additional filter of a people search, chosen from a list. */
export interface PersonFilter {
  /** The query field that the filter sets. */
  key: string
  label: string
  /** Label of the option that doesn't filter. */
  allLabel?: string
  options: { value: number | string; label: string }[]
}
interface PersonSource {
  scopeKey?: unknown
  query?: Record<string, unknown>
  entityLabel?: string
  label?: string
  placeholder?: string
  disabled?: boolean
  pageSize?: number
  itemKey?: PersonKey
}
export interface PersonDropdownProps extends PersonSource {
  /** With `options`: an option's value. With `fetchPage`: the chosen row, or an object with its id and name. */
  modelValue?: string | number | object | null
  required?: boolean
  error?: string
  clearable?: boolean
  options?: PersonOption[]
  /** `false`: the parent handles `search` and changes the options. */
  clientFilter?: boolean
  layer?: 'page' | 'modal' | 'confirm' | 'loading'
  fetchPage?: FetchPersonPage
  emptyText?: string
  minSearchLength?: number
  paginated?: boolean
  formatDetail?: (row: any) => string
}
export interface PersonPanelProps extends PersonSource {
  modelValue?: any[]
  fetchPage: FetchPersonPage
  /** Ignored: a panel always takes several people. `PersonPicker` passes it on. */
  multiple?: boolean
  maxSelection?: number
  filters?: PersonFilter[]
  allowSelectAll?: boolean
  showSelected?: boolean
  selectionKey?: PersonKey
  toSelection?: (row: any) => any
  isOptionDisabled?: (row: any) => boolean
}

interface Titled {
  id: number | string
  title?: string
  name?: string
}
/** The two usual filters of member searches. */
export function memberSelectionFilters({
  lessons = [],
  tags = [],
}: {
  lessons?: Titled[]
  tags?: Titled[]
}): PersonFilter[] {
  const option = ({ id, title, name = '' }: Titled) => ({ value: id, label: title || name })
  return [
    { key: 'lesson', label: '대상 수업', allLabel: '전체 수업', options: lessons.map(option) },
    {
      key: 'tag',
      label: '대상 태그',
      allLabel: '전체 태그',
      options: tags.map(({ id, name = '' }) => ({ value: id, label: name })),
    },
  ]
}

/** A chosen member as screens store it. `member_id` is the member's `id`, so `selectionKey` is "member_id". */
export const toMemberSelection = ({ id, name }: { id: number | string; name: string }) => ({
  member_id: id,
  name,
})
