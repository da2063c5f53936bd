import { nextTick, watch } from 'vue'
import { until } from '@vueuse/core'

/**
 * Runs work that locks its form meanwhile: a locked field loses the focus, and whoever types on would type into nothing.
 * `field` is the one that had it before a question came up.
 */
export async function keepFocus<Answer>(work: () => Promise<Answer>, field = document.activeElement) {
  const answer = await work()
  await nextTick()
  if (document.activeElement === document.body && field instanceof HTMLElement) field.focus()
  return answer
}

/** The same for a frame whose owner says when it is locked. */
export const keepFocusWhile = (isLocked: () => boolean) =>
  watch(isLocked, (starts) => starts && keepFocus(() => until(isLocked).toBe(false)))
