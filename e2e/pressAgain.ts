import type { Locator } from '@playwright/test'

/**
 * Clicks a button in the place of the last click. Tests do that sooner than people can have noticed the button. Until its animation
 * ends, such a click counts as the second one of somebody impatient and is dropped.
 */
export async function pressAgain(button: Locator) {
  await button.evaluate((one) => Promise.all(one.getAnimations().map(({ finished }) => finished)))
  await button.click()
}
