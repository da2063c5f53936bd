import type { Question, useAsk } from '@/core/overlay/ask'

interface Words extends Pick<Question, 'late'> {
  title: string
  /** Lists the people whom the action doesn't fit, with the reason. */
  message: NonNullable<Question['message']>
  /** Labels of the two answers. `only`: leave these people out. `all`: include them. */
  only: string
  all: string
  /** Label of the confirm button if the action fits none of the selected people. */
  anyway?: string
}

/**
 * Asks whether to include the people whom an action doesn't fit. `fitting` is the number of people whom it
 * fits. Returns `undefined` if the user cancels.
 */
export async function askWhomToInclude(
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
