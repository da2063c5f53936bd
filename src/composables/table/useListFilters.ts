import { computed, reactive, toRefs, toValue, type MaybeRefOrGetter } from 'vue'
import type { TableFilterChip } from '@/core/tableTypes'
import { useListViewState } from '../useListViewState'

interface FilterChoice {
  label: string
  value: string
  /** Colour of a tag, as #RRGGBB. */
  color?: string
}
export interface ListFilter {
  /** Heading in the filter menu and first word of the chip. */
  label: string
  /** First word of the chip, if it differs from `label`. */
  chipLabel?: string
  /** Whole text of the chip, for a filter with a single choice. */
  chipText?: string
  /** Accessible name of the control, if `label` is too short for screen readers. */
  ariaLabel?: MaybeRefOrGetter<string>
  /** Whether this user may use the filter. */
  visible?: MaybeRefOrGetter<boolean>
  /** Text shown if there are no choices. */
  emptyText?: MaybeRefOrGetter<string>
  /** Leave it out if the screen draws the control itself: see the slots of `ListPage` and `FilterFields`. */
  choices?: MaybeRefOrGetter<FilterChoice[]>
  /** Adds a search field to the choices. Only for lists of extensions. */
  searchable?: boolean
  /** Shows a checkbox; its value is "true" when ticked. Only for lists of extensions. */
  tick?: boolean
  /** Several choices can be selected. Records that match any of them are listed. */
  several?: boolean
  /** Default choice, without a chip. Choosing "" lists all records. */
  usual?: string
  /** Accessible name of the tabs above the list that show the same choices. */
  tabs?: MaybeRefOrGetter<string>
  /** Error message if the choices couldn't be loaded; `retry` loads them again. */
  error?: MaybeRefOrGetter<string>
  retry?: () => unknown
  /**
   * Compares a record with a choice, for lists that are filtered in the browser. Default: the field named like the filter equals
   * the choice.
   */
  matches?: (row: any, chosen: string) => boolean
}
type Fields = Record<string, ListFilter>
type Values<Declared extends Fields> = {
  -readonly [Name in keyof Declared]: Declared[Name] extends { several: true } ? string[] : string
}
type AnyValues = Record<string, string | string[]>
export type ListFilters = ReturnType<typeof listFilters>

/** Filters of a list. `memory` is the key under which they are remembered while the user opens a record and comes back. */
export function useListFilters<const Declared extends Fields>(memory: string, fields: Declared) {
  const filters = listFilters(fields)
  useListViewState(memory, toRefs(filters.values))
  return filters
}

/**
 * Like `useListFilters`, but not remembered. With `own`, the caller stores the values and decides about each
 * change, for example after a question.
 */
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
  /** Query parameters for the server. */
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

  /** Returns a chip for each selected choice. */
  function chipsOf({ name, ...field }: ListFilter & { name: string }): TableFilterChip[] {
    const { chipLabel = field.label, usual = '', several, choices, tick } = field
    const { chipText = tick ? chipLabel : undefined } = field
    const chosen = [values[name]!].flat().filter((value) => value !== usual)
    return chosen.map((value) => ({
      id: several ? `${name}:${value}` : name,
      // Read the choices only for selected values: otherwise the list would be drawn again whenever choices load.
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
