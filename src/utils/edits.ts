/** The fields that differ from an earlier state. */
export const editedFields = <State extends object>(form: State, before: State) =>
  (Object.keys(form) as (keyof State)[]).filter(
    (field) => JSON.stringify(form[field]) !== JSON.stringify(before[field]),
  )

/** Returns the newer record with the edited fields of the form. */
export function mergeEdits<State extends object>(
  record: State,
  form: State,
  edited: Iterable<keyof State>,
): State {
  const merged = { ...record }
  for (const field of edited) merged[field] = form[field]
  return merged
}

/**
 * Whether a value is empty or masked. Masked values, such as "010-****-9474", hide what this account may
 * not see.
 */
export const isBlankOrMasked = (value: unknown) =>
  value === '' || value == null || (typeof value === 'string' && value.includes('*'))

/**
 * Whether the server hides a field from this account: it is missing in the record, or masked ("2016-**-**"). "**중요**" is a note, not a
 * mask.
 */
export const isHidden = (value: unknown) =>
  value === undefined || (typeof value === 'string' && /^[\w.@*-]*\*\*[\w.@*-]*$/.test(value))
