import { nextTick, watch } from 'vue'
import { until } from '@vueuse/core'
import { findOpener } from './overlay'

/**
 * Runs work that locks its form, then returns the focus to the field that had it: a locked field loses the
 * focus, and people would type into nothing. Pass `field` if a question has taken the focus before. Doesn't
 * scroll, because a message may just have scrolled into view.
 */
export async function keepFocus<Answer>(work: () => Promise<Answer>, field = document.activeElement) {
  const answer = await work()
  await nextTick()
  if (document.activeElement === document.body && field instanceof HTMLElement)
    field.focus({ preventScroll: true })
  return answer
}

/**
 * Returns the focus to its field each time that the form has been locked and unlocked. For forms that are
 * locked from outside. Uses `findOpener`, because a closing dialog may not have returned the focus yet.
 */
export const keepFocusWhile = (isLocked: () => boolean) =>
  watch(isLocked, (starts) => starts && keepFocus(() => until(isLocked).toBe(false), findOpener()))
