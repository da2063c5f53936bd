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
  /** The chip's whole text, where only one choice has one. */
  chipText?: string
  /** The control's name for those who hear it, where the label is too short. */
  ariaLabel?: MaybeRefOrGetter<string>
  /** Whether this user may narrow the list by it. */
  visible?: MaybeRefOrGetter<boolean>
  /** In place of the choices when there are none. */
  emptyText?: MaybeRefOrGetter<string>
  /** Without them the screen draws the control itself: see the slots of `ListPage` and `FilterFields`. */
  choices?: MaybeRefOrGetter<FilterChoice[]>
  /** On an extension's list: many choices, such as people, are found by typing. */
  searchable?: boolean
  /** On an extension's list: a box to tick. Its value is then "true", and the label says all. */
  tick?: boolean
  /** More than one can be chosen; a record needs one of them. */
  several?: boolean
  /** The choice that stands while nobody has chosen; no chip tells of it. Another one then leads to all records. */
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
  -readonly [Name in keyof Declared]: Declared[Name] extends { several: true } ? string[] : string
}
type AnyValues = Record<string, string | string[]>
export type ListFilters = ReturnType<typeof listFilters>

/** What a list is narrowed to. `memory` names what is remembered of it while the user reads a record and comes back. */
export function useListFilters<const Declared extends Fields>(memory: string, fields: Declared) {
  const filters = listFilters(fields)
  useListViewState(memory, toRefs(filters.values))
  return filters
}

/** The same without a memory. A list that asks before it is narrowed gives its `own` values, and what changes them. */
export function listFilters<const Declared extends Fields>(
  fields: Declared,
  own?: { values: Values<Declared>; change: (by: Partial<Values<Declared>>) => unknown },
) {
  const names = Object.keys(fields)
  const values = (own?.values ?? reactive(usualValues())) as AnyValues
  const change = (by: AnyValues) =>
    own ? own.change(by as Partial<Values<Declared>>) : Object.assign(values, by)

  const shown = computed(() =>
    names.flatMap((name) => {
      const field = fields[name]!
      return toValue(field.visible) === false ? [] : [{ ...field, name }]
    }),
  )
  const chips = computed(() => shown.value.flatMap(chipsOf))
  /** As the server is asked. */
  const query = computed(() =>
    Object.fromEntries(names.map((name) => [name, [values[name]].flat().join(',')])),
  )
  return {
    shown,
    values: values as Values<Declared>,
    chips,
    query,
    change,
    reset: () => change(usualValues()),
    matches,
  }

  function usualValues(): AnyValues {
    return Object.fromEntries(
      Object.entries(fields).map(([name, { several, usual = '' }]) => [name, several ? [] : usual]),
    )
  }

  /** A chip for every choice in force. */
  function chipsOf({ name, ...field }: ListFilter & { name: string }): TableFilterChip[] {
    const { chipLabel = field.label, usual = '', several, choices, tick } = field
    const { chipText = tick ? chipLabel : undefined } = field
    const chosen = [values[name]!].flat().filter((value) => value !== usual)
    return chosen.map((value) => ({
      id: several ? `${name}:${value}` : name,
      // Choices that arrive later concern only what was chosen: else the list would be drawn again for them.
      label:
        chipText || `${chipLabel}: ${toValue(choices)?.find((one) => one.value === value)?.label ?? value}`,
      clear: () =>
        change({ [name]: several ? [values[name]!].flat().filter((one) => one !== value) : usual }),
    }))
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
