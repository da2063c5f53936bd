/** Employees to choose from, and whoever is in charge by now: they may have left the centre, which isn't "nobody". */
export function staffChoices(
  staff: readonly { id: number; name: string }[],
  inCharge?: { id: number | '' | null | undefined; name?: string },
) {
  const { id, name } = inCharge ?? {}
  const hasLeft = id && !staff.some((one) => one.id === id)
  const people = hasLeft ? [{ id, name: name || '이전 담당자' }, ...staff] : staff
  return people.map((one) => ({ value: one.id, label: one.name }))
}
