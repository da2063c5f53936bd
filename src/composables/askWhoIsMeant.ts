import type { Question, useAsk } from '@/core/overlay/ask'

interface Words extends Pick<Question, 'late'> {
  title: string
  /** Lists the people it doesn't fit, with the reason. */
  message: NonNullable<Question['message']>
  /** Labels of the two answers: only the people it fits, or everybody. */
  only: string
  all: string
  /** Label of the confirm button when it fits nobody. */
  anyway?: string
}

/**
 * Asks whether an action also goes to people it doesn't fit. `fitting` is the number of people it does fit. Returns `undefined`
 * if the user cancels.
 */
export async function askWhoIsMeant(
  ask: ReturnType<typeof useAsk>,
  fitting: number,
  { title, message, only, all, anyway, late }: Words,
): Promise<'fitting' | 'all' | undefined> {
  if (!fitting)
    return (await ask({ title, message, confirmText: anyway, type: 'warning', late })) ? 'all' : undefined
  let isForAll = false
  const other = { label: all, choose: () => (isForAll = true) }
  const isForFitting = await ask({ title, message, confirmText: only, other, late })
  return isForAll ? 'all' : isForFitting ? 'fitting' : undefined
}
