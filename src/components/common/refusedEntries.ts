import { inject, onScopeDispose, provide, watch, type InjectionKey, type Ref } from 'vue'
import { useEventListener } from '@vueuse/core'

const REFUSED_ENTRIES: InjectionKey<Set<unknown>> = Symbol('refused entries')

/** Call this in a form or dialog that contains fields and their save button. */
export function provideRefusedEntries() {
  const refused = new Set<unknown>()
  provide(REFUSED_ENTRIES, refused)
  return refused
}

/**
 * Returns a function that tells whether a field has just refused an entry and restored its old value. Pressing the save button
 * also ends the typing in a field; the user must see the message before the old value is saved.
 */
export function useRefusedEntries(refused = inject(REFUSED_ENTRIES, () => new Set(), true)) {
  // Forget refused entries at the next press: the user has seen the messages by then.
  const forget = () => refused.clear()
  useEventListener(window, 'pointerdown', forget, { capture: true })
  return () => {
    const isNew = refused.size > 0
    forget()
    return isNew
  }
}

/** Call this in a field. `message` says that the typed entry was refused. */
export function useRefusedEntry(message: Ref<string>) {
  const refused = inject(REFUSED_ENTRIES, undefined)
  // Separate the buttons in the field's own popup from the form's: they choose a new value, and must work after a refused entry.
  provideRefusedEntries()
  if (!refused) return
  watch(message, (text) => (text ? refused.add(message) : refused.delete(message)), { flush: 'sync' })
  onScopeDispose(() => refused.delete(message))
}
