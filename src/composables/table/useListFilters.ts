import { computed, reactive, toRefs, toValue, type MaybeRefOrGetter } from 'vue'
import type { TableFilterChip } from '@/core/tableTypes'
import { useListViewState } from '../useListViewState'

interface FilterChoice {
  label: string
  value: string
  /** #RRGGBB, of a tag. */
  color?: string
}
export interface ListFilter {
  /** Heading in the filter menu and first word of the chip. */
  label: string
  /** The chip's own first word. */
  chipLabel?: string
  /** In place of the choices when there are none. */
  emptyText?: MaybeRefOrGetter<string>
  /** Without them the screen draws the control itself, in the slot `filters`. */
  choices?: MaybeRefOrGetter<FilterChoice[]>
  /** More than one can be chosen; a record needs one of them. */
  several?: boolean
  /** The choice that stands while nobody has chosen; no chip tells of it. */
  usual?: string
  /** The choices also stand above the list as tabs, under this name for those who hear them. */
  tabs?: MaybeRefOrGetter<string>
  /** Why the choices are missing, and another try. */
  error?: MaybeRefOrGetter<string>
  retry?: () => unknown
  /** Lists that hold all their records: how a record is compared, unless its field has the filter's name. */
  matches?: (row: any, chosen: string) => boolean
}
type Fields = Record<string, ListFilter>
type Values<Declared extends Fields> = {
  [Name in keyof Declared]: Declared[Name] extends { several: true } ? string[] : string
}
export type ListFilters = ReturnType<typeof useListFilters>

/** What a list is narrowed to. `memory` names what is remembered of it while the user reads a record and comes back. */
export function useListFilters<const Declared extends Fields>(memory: string, fields: Declared) {
  const names = Object.keys(fields)
  const values = reactive(Object.fromEntries(names.map((name) => [name, usualOf(name)]))) as Record<
    string,
    string | string[]
  >
  useListViewState(memory, toRefs(values))

  const chips = computed(() => names.flatMap(chipsOf))
  /** As the server is asked. */
  const query = computed(() =>
    Object.fromEntries(names.map((name) => [name, [values[name]].flat().join(',')])),
  )
  return { fields: fields as Fields, values: values as Values<Declared>, chips, query, reset, matches }

  function usualOf(name: string) {
    const { several, usual = '' } = fields[name]!
    return several ? [] : usual
  }

  function reset() {
    for (const name of names) values[name] = usualOf(name)
  }

  function chipsOf(name: string): TableFilterChip[] {
    const { label, chipLabel = label, usual = '', several, choices } = fields[name]!
    const textOf = (value: string) =>
      `${chipLabel}: ${toValue(choices)?.find((choice) => choice.value === value)?.label ?? value}`
    const chosen = values[name]!
    if (several)
      return [chosen].flat().map((value) => ({
        id: `${name}:${value}`,
        label: textOf(value),
        clear: () => (values[name] = [values[name]!].flat().filter((one) => one !== value)),
      }))
    if (chosen === usual) return []
    return [{ id: name, label: textOf(String(chosen)), clear: () => (values[name] = usual) }]
  }

  function matches(row: any) {
    return names.every((name) => {
      const { matches: isMatch = (record: any, value: string) => String(record[name]) === value } =
        fields[name]!
      const chosen = [values[name]!].flat().filter(Boolean)
      return !chosen.length || chosen.some((value) => isMatch(row, value))
    })
  }
}
