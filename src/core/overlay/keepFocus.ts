import { nextTick, watch } from 'vue'
import { until } from '@vueuse/core'
import { findOpener } from './overlay'

/**
 * Runs work that locks its form meanwhile, and then gives the focus back to the field that had it: a locked field loses it, and
 * people would type on into nothing. `field` is the one that had it before a question came up. It doesn't scroll: a message may just
 * have come into sight.
 */
export async function keepFocus<Answer>(work: () => Promise<Answer>, field = document.activeElement) {
  const answer = await work()
  await nextTick()
  if (document.activeElement === document.body && field instanceof HTMLElement)
    field.focus({ preventScroll: true })
  return answer
}

/** The same for a frame whose owner says when it is locked. A dialog that is just closing may not yet have put the focus back into it. */
export const keepFocusWhile = (isLocked: () => boolean) =>
  watch(isLocked, (starts) => starts && keepFocus(() => until(isLocked).toBe(false), findOpener()))
