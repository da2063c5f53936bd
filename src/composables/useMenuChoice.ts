import { nextTick, onScopeDispose } from 'vue'

/**
 * What was chosen in a menu runs once the menu has gone and the focus is back at its button: a dialog that it opens
 * then returns the focus there. `runChosen` is the menu's `onCloseAutoFocus`.
 */
export function useMenuChoice(button: () => HTMLElement | null | undefined) {
  let chosen: (() => unknown) | undefined
  onScopeDispose(forget)
  return { choose, forget, runChosen }

  /** The first choice counts: a second click on a closing menu does nothing. */
  function choose(action: () => unknown) {
    chosen ??= action
  }

  function forget() {
    chosen = undefined
  }

  async function runChosen(event: Event) {
    event.preventDefault()
    button()?.focus({ preventScroll: true })
    await nextTick()
    const action = chosen
    forget()
    await action?.()
  }
}
