import type { Question, useAsk } from '@/core/overlay/ask'

interface Words extends Pick<Question, 'late'> {
  title: string
  /** Whom it doesn't fit, and why. */
  message: NonNullable<Question['message']>
  /** The answers: only whom it fits, and all. */
  only: string
  all: string
  /** Where it may fit nobody: those all the same. */
  anyway?: string
}

/** Asks whether something also goes to those whom it doesn't fit; `fitting` is the number of the others. Undefined: to nobody. */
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
