import type { QuickEditField, QuickEditValues } from '@/composables/quick-edit/listQuickEdit'
import type { QuickEditOption, QuickEditRow } from '@/composables/quick-edit/useListQuickEdit'
import { writtenTime } from '@/utils/dates'
import { formatPhoneNumber } from '@/utils/phone'

export interface QuickEditChoice {
  value: string
  label: string
  disabled?: boolean
}

const GENDERS = [
  { value: '', label: '미입력' },
  { value: '남자', label: '남자' },
  { value: '여자', label: '여자' },
]
const NO_DRIVER = { value: '', label: '미지정' }

/** Returns the options of a cell. A value that is no longer offered stays visible, but can't be chosen again. */
export function choicesOf(
  { key, type }: QuickEditField,
  row: QuickEditRow,
  value: string,
  options: Record<string, QuickEditOption[]>,
): QuickEditChoice[] {
  if (!['select', 'color', 'multiple'].includes(type)) return []
  const offered = (options[key] ?? []).map((option) => ({ ...option, value: String(option.value) }))
  if (key === 'gender') offered.unshift(...GENDERS)
  if (key === 'driver') offered.unshift(NO_DRIVER)
  const isOffered = (wanted: string) => offered.some((choice) => choice.value === wanted)
  if (type === 'multiple') {
    const own = (row.tags_detail ?? []) as { id: unknown; name: string }[]
    const missing = own.filter(({ id }) => !isOffered(String(id)))
    return [...offered, ...missing.map(({ id, name }) => ({ value: String(id), label: name }))]
  }
  if (!value || isOffered(value)) return offered
  return [
    ...offered,
    { value, label: type === 'color' ? '현재 색상' : row.driver_name || value, disabled: true },
  ]
}

/** Returns a cell's value as the user reads it. */
export function displayOf(
  { key, type }: QuickEditField,
  values: QuickEditValues,
  choices: QuickEditChoice[],
): string {
  const value = values[key] ?? ''
  const labelOf = (wanted: string) => choices.find((choice) => choice.value === wanted)?.label
  if (type === 'tel') return formatPhoneNumber(value)
  if (type === 'address') return [value, values.address_detail].filter(Boolean).join(' ')
  if (type === 'select' || type === 'color') return labelOf(value) ?? '미지정'
  if (type === 'multiple')
    return value
      .split(',')
      .filter(Boolean)
      .map((id) => labelOf(id) ?? id)
      .join(', ')
  return (type === 'datetime' && writtenTime(value)) || value
}
