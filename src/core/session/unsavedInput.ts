/** What a form, or whoever guards one, tells of its input. */
interface GuardedInput {
  isUnsaved: () => boolean
  /** From now on everybody may leave without a question. */
  release: () => void
}

const inputs = new Set<GuardedInput>()

export function guardInput(input: GuardedInput) {
  inputs.add(input)
  return () => void inputs.delete(input)
}

export const hasUnsavedInput = () => [...inputs].some((input) => input.isUnsaved())
export const releaseInput = () => inputs.forEach((input) => input.release())
