import { nextTick, onScopeDispose } from 'vue'

/**
 * Runs a menu's chosen action after the menu has closed and its button has the focus again: a dialog opened by the action then
 * returns the focus there. Pass `runChosen` as the menu's `onCloseAutoFocus`.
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
