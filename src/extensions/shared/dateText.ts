/** A day as servers take it, "YYYY-MM-DD"; empty for anything else that a field may hold. */
export function toDateText(value: unknown) {
  if (typeof value === 'string') return /^\d{4}-\d\d-\d\d$/.test(value) ? value : ''
  if (!(value instanceof Date) || Number.isNaN(value.getTime())) return ''
  const parts = [value.getFullYear(), value.getMonth() + 1, value.getDate()]
  return parts.map((part) => String(part).padStart(2, '0')).join('-')
}
