import { inject, onScopeDispose, provide, watch, type InjectionKey, type Ref } from 'vue'
import { useEventListener } from '@vueuse/core'

const REFUSED_ENTRIES: InjectionKey<Set<unknown>> = Symbol('refused entries')

/** Called by a form or dialog that holds fields and the button that saves them. */
export function provideRefusedEntries() {
  const refused = new Set<unknown>()
  provide(REFUSED_ENTRIES, refused)
  return refused
}

/**
 * A press on the save button also ends the typing in a field, which may then put its old value back and say so. Answers
 * whether that has just happened: the user has to see it before the old value is saved.
 */
export function useRefusedEntries(refused = inject(REFUSED_ENTRIES, () => new Set(), true)) {
  // At the next press people have seen the message.
  const forget = () => refused.clear()
  useEventListener(window, 'pointerdown', forget, { capture: true })
  return () => {
    const isNew = refused.size > 0
    forget()
    return isNew
  }
}

/** Called by the field: `message` says that what was typed is not its value. */
export function useRefusedEntry(message: Ref<string>) {
  const refused = inject(REFUSED_ENTRIES, undefined)
  // Buttons in the field's own popup choose a value: for them nothing was refused.
  provideRefusedEntries()
  if (!refused) return
  watch(message, (text) => (text ? refused.add(message) : refused.delete(message)), { flush: 'sync' })
  onScopeDispose(() => refused.delete(message))
}
