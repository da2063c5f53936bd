import { showObjection } from '@/core/overlay/fieldObjections'

/**
 * Takes the user to a number or date that the browser can't read, such as "8+" or a date without its year: its value is empty, and
 * saving would lose it. Returns whether there is one.
 */
export const showUnreadField = (within: ParentNode | null | undefined) =>
  show(within, ({ validity }) => validity.badInput)

/** Like `showUnreadField`, also for a number beyond its limits. For forms that don't check their numbers themselves. */
export const showWrongNumber = (within: ParentNode | null | undefined) =>
  show(within, (field) => {
    const { badInput, rangeUnderflow, rangeOverflow } = field.validity
    // `BaseDatePicker` contains a hidden date field. Forms check its limits themselves.
    if (field.type === 'date') return badInput
    return badInput || rangeUnderflow || rangeOverflow || isBetweenSteps(field)
  })

function show(within: ParentNode | null | undefined, isWrong: (field: HTMLInputElement) => boolean) {
  const fields = within?.querySelectorAll<HTMLInputElement>('input:is([type=number], [type=date])') ?? []
  // Disabled fields don't count, whatever they contain.
  const field = [...fields].find((one) => one.willValidate && isWrong(one))
  if (field) showObjection(field)
  return !!field
}

function isBetweenSteps({ value, min, step }: HTMLInputElement) {
  const steps = (Number(value) - Number(min)) / Number(step || 1)
  return value !== '' && Math.abs(steps - Math.round(steps)) > 1e-6
}
