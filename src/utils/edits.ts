/** The fields that differ from an earlier state. */
export const editedFields = <State extends object>(form: State, before: State) =>
  (Object.keys(form) as (keyof State)[]).filter(
    (field) => JSON.stringify(form[field]) !== JSON.stringify(before[field]),
  )

/** A newer record with what was edited in the form. */
export function mergeEdits<State extends object>(
  record: State,
  form: State,
  edited: Iterable<keyof State>,
): State {
  const merged = { ...record }
  for (const field of edited) merged[field] = form[field]
  return merged
}

/** Such a value says nothing of what is stored: "010-****-9474" is only how this account may see it. */
export const isBlankOrMasked = (value: unknown) =>
  value === '' || value == null || (typeof value === 'string' && value.includes('*'))
