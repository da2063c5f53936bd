import type { MaybeRefOrGetter } from 'vue'
import type { RouteLocationNormalized } from 'vue-router'
import { useFormLeaveGuard, type FormLeaveGuardOptions } from '@/composables/useFormLeaveGuard'

/** Query keys that identify the record: changing one counts as leaving it. */
const RECORD_QUERIES = ['member', 'lesson_context']

export const changesRecord = (to: RouteLocationNormalized, from: RouteLocationNormalized) =>
  to.path !== from.path || RECORD_QUERIES.some((key) => (to.query[key] ?? '') !== (from.query[key] ?? ''))

/** Asks before a screen with unsaved work is left, and prevents leaving while work is running. */
export function useToolLeaveGuard(
  dirty: MaybeRefOrGetter<boolean>,
  busy: MaybeRefOrGetter<boolean> = false,
  options: Omit<FormLeaveGuardOptions, 'source' | 'dirty' | 'busy'> = {},
) {
  const guard = useFormLeaveGuard({ guardUpdate: changesRecord, ...options, dirty, busy })
  return {
    /** Call this in the screen's own close and back buttons. Returns whether the screen may be left. */
    canLeave: async () => guard.canLeave(),
    /** Call this after saving: the user is no longer asked. */
    complete: guard.markSaved,
  }
}
