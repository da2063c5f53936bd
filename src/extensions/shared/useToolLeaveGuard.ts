import type { MaybeRefOrGetter } from 'vue'
import type { RouteLocationNormalized } from 'vue-router'
import { useFormLeaveGuard, type FormLeaveGuardOptions } from '@/composables/useFormLeaveGuard'

/** A change of these in the address leaves the record, too. */
const RECORD_QUERIES = ['member', 'lesson_context']

export const changesRecord = (to: RouteLocationNormalized, from: RouteLocationNormalized) =>
  to.path !== from.path || RECORD_QUERIES.some((key) => (to.query[key] ?? '') !== (from.query[key] ?? ''))

/**
 * Asks before an extension's screen is left with unsaved work, and refuses while work is under way.
 */
export function useToolLeaveGuard(
  dirty: MaybeRefOrGetter<boolean>,
  busy: MaybeRefOrGetter<boolean> = false,
  options: Omit<FormLeaveGuardOptions, 'source' | 'dirty' | 'busy'> = {},
) {
  const guard = useFormLeaveGuard({ guardUpdate: changesRecord, ...options, dirty, busy })
  return {
    /** For the screen's own close and back buttons. */
    canLeave: async () => guard.canLeave(),
    /** The work is saved: from now on nothing is asked. */
    complete: guard.markSaved,
  }
}
