import { nextTick } from 'vue'

/**
 * Runs work that locks its form meanwhile: a locked field loses the focus, and whoever types on would type into nothing.
 * `field` is the one that had it before a question came up.
 */
export async function keepFocus(work: () => Promise<unknown>, field = document.activeElement) {
  await work()
  await nextTick()
  if (document.activeElement === document.body && field instanceof HTMLElement) field.focus()
}
