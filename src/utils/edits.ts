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

/** Whether a value says nothing about the stored one. "010-****-9474" is only the masked form that this account may see. */
export const isBlankOrMasked = (value: unknown) =>
  value === '' || value == null || (typeof value === 'string' && value.includes('*'))
