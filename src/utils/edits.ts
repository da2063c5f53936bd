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
 * Whether a phone number, e-mail address or birthday is masked, such as "010-****-9474": this account may not see it. In other
 * fields, asterisks are people's own text.
 */
export const isMasked = (value: unknown) => typeof value === 'string' && value.includes('*')

export const isBlankOrMasked = (value: unknown) => value === '' || value == null || isMasked(value)
