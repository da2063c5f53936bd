/*
 * Holds one presentation lock while a reactive flag is true and gives it back when the flag turns
 * false.
 */
import { onScopeDispose, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { presentationLock } from '@/core/device/presentationLock'

/** Lets the phone rotate this screen while `active`. */
export function usePresentationOrientation(active: MaybeRefOrGetter<boolean>) {
  let release: (() => unknown) | undefined
  const hold = (isActive: boolean) => {
    if (isActive) release ??= presentationLock.acquirePresentation()
    else {
      release?.()
      release = undefined
    }
  }
  watch(() => toValue(active), hold, { immediate: true, flush: 'sync' })
  // Stopping the watcher alone would keep a lock that is still held.
  onScopeDispose(() => hold(false))
}
