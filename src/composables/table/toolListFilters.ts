import type { TableFilterChip } from '@/core/tableTypes'

type Value = string | number | boolean | null | undefined
/** A filter of a list, as its chip tells of it. The control stands in the filter menu. */
export interface ToolListFilter {
  id: string | number
  label?: string
  value?: Value
  /** The value that filters nothing. */
  defaultValue?: Value
  /** The choices, for the label of the chosen one. */
  options?: { value: Value; label: string }[]
  /** The whole text of the chip. */
  text?: string
  visible?: boolean
  disabled?: boolean
  clear: () => void
}

/** A chip for every filter in force. */
export const filterChips = (filters: ToolListFilter[]): TableFilterChip[] =>
  filters.filter(isInForce).map(({ id, disabled, clear, ...filter }) => ({
    id,
    label: chipText(filter),
    disabled,
    clear,
  }))

function isInForce({ visible, value, defaultValue }: ToolListFilter) {
  if (visible === false || (value ?? undefined) === undefined) return false
  return String(value) !== String(defaultValue ?? '') && (value !== false || defaultValue !== undefined)
}

function chipText({
  text,
  label,
  value,
  options,
}: Pick<ToolListFilter, 'text' | 'label' | 'value' | 'options'>) {
  return (
    text || `${label}: ${options?.find((option) => String(option.value) === String(value))?.label ?? value}`
  )
}
