import { showObjection } from '@/core/overlay/fieldObjections'

/**
 * Looks for a number field that the browser can't read, such as "8+": its value is empty, and saving would lose it. Answers
 * whether there is one, and takes the user there.
 */
export const showUnreadNumber = (within: ParentNode | null | undefined) =>
  show(within, ({ validity }) => validity.badInput)

/** The same, also of one beyond its limits: for forms that don't check their numbers by themselves. */
export const showWrongNumber = (within: ParentNode | null | undefined) =>
  show(within, (field) => {
    const { badInput, rangeUnderflow, rangeOverflow } = field.validity
    return badInput || rangeUnderflow || rangeOverflow || isBetweenSteps(field)
  })

function show(within: ParentNode | null | undefined, isWrong: (field: HTMLInputElement) => boolean) {
  const fields = within?.querySelectorAll<HTMLInputElement>('input[type=number]') ?? []
  // A disabled field counts for nothing, whatever is still in it.
  const field = [...fields].find((one) => one.willValidate && isWrong(one))
  if (field) showObjection(field)
  return !!field
}

function isBetweenSteps({ value, min, step }: HTMLInputElement) {
  const steps = (Number(value) - Number(min)) / Number(step || 1)
  return value !== '' && Math.abs(steps - Math.round(steps)) > 1e-6
}
