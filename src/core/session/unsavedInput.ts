/** A form's input, as registered with `guardInput`. */
interface GuardedInput {
  isUnsaved: () => boolean
  /** Lets people leave without a question from now on. */
  release: () => void
}

const inputs = new Set<GuardedInput>()

export function guardInput(input: GuardedInput) {
  inputs.add(input)
  return () => void inputs.delete(input)
}

export const hasUnsavedInput = () => [...inputs].some((input) => input.isUnsaved())
export const releaseInput = () => inputs.forEach((input) => input.release())
