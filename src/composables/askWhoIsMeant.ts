import type { useAsk } from '@/core/overlay/ask'

interface Words {
  title: string
  /** Whom it doesn't fit, and why. */
  message: () => string
  /** The answers: only whom it fits, all, and, where it fits nobody, those all the same. */
  only: string
  all: string
  anyway: string
}

/** Asks whether something also goes to those whom it doesn't fit; `fitting` is the number of the others. Undefined: to nobody. */
export async function askWhoIsMeant(
  ask: ReturnType<typeof useAsk>,
  fitting: number,
  { title, message, only, all, anyway }: Words,
): Promise<'fitting' | 'all' | undefined> {
  const question = { title, message, type: 'warning' as const }
  if (!fitting) return (await ask({ ...question, confirmText: anyway })) ? 'all' : undefined
  let isForAll = false
  const other = { label: all, choose: () => (isForAll = true) }
  const isForFitting = await ask({ ...question, confirmText: only, other })
  return isForAll ? 'all' : isForFitting ? 'fitting' : undefined
}
