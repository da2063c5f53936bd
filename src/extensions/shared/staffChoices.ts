/**
 * Returns the employees to choose from. Adds the current person in charge if they have left the centre, so
 * that the field isn't shown as empty.
 */
export function staffChoices(
  staff: readonly { id: number; name: string }[],
  inCharge?: { id: number | '' | null | undefined; name?: string },
) {
  const { id, name } = inCharge ?? {}
  const hasLeft = id && !staff.some((one) => one.id === id)
  const people = hasLeft ? [{ id, name: name || '이전 담당자' }, ...staff] : staff
  return people.map((one) => ({ value: one.id, label: one.name }))
}
