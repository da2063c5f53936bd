import { proxyRefs, ref, shallowRef, watch, type MaybeRefOrGetter } from 'vue'
import type { RouteLocationNamedRaw } from 'vue-router'
import type FormFrame from '@/components/common/FormFrame.vue'
import { useFormLeaveGuard, type FormLeaveGuardOptions } from '@/composables/useFormLeaveGuard'
import { useFormReturn } from '@/composables/useFormReturn'
import { useSavedRecord } from '@/composables/useSavedRecord'
import { useWrite } from '@/composables/useWrite'
import { UNCERTAIN_BUT_REPEATABLE } from '@/core/errors'
import { useRecordConflict } from '@/composables/useRecordConflict'
import { changesRecord } from './useToolLeaveGuard'

export type RecordForm = ReturnType<typeof useRecordForm<any, any>>

/**
 * Logic of a page that creates or edits one record: saving, the confirmation before unsaved input is left,
 * resolving conflicts, and opening the saved record's page. Use it with the component `RecordForm`.
 */
export function useRecordForm<Saved extends object, Latest = Saved>(
  options: {
    /** Shown when the server refuses without giving a reason. */
    failure: string
    uncertain?: MaybeRefOrGetter<string>
    /** Labels of the fields, for forms that don't show errors at the fields. */
    labels?: Record<string, string>
    /** Whether all required fields are filled. The fields show their errors once `isChecked` is set. */
    isComplete?: () => boolean
    /** Saves data that the record needs first, such as a template that it uses. */
    prepare?: () => Promise<unknown>
    save: () => Promise<Saved>
    /** How to load and merge the version that a colleague has saved; see `useRecordConflict`. */
    conflict?: Parameters<typeof useRecordConflict<Latest>>[1]
    /** Lessons of the record. If set, saving waits until the lesson field has cleared `isUnsettled`. */
    lessonIds?: () => readonly (number | string)[]
    page: (saved: Saved) => RouteLocationNamedRaw
    /** Query keys of the address that are kept when leaving the form, such as "member". */
    keeps?: readonly string[]
    /** Page that the form returns to without saving, unless it was opened from another page. */
    back: RouteLocationNamedRaw
  } & Pick<FormLeaveGuardOptions, 'source' | 'dirty' | 'ready'>,
) {
  const { failure, uncertain = UNCERTAIN_BUT_REPEATABLE, labels } = options
  const frame = shallowRef<InstanceType<typeof FormFrame> | null>()
  const isChecked = ref(false)
  /** The lesson field is still loading lessons and their members, or couldn't load them. */
  const isUnsettled = ref(!!options.lessonIds)
  const write = useWrite(failure, { uncertain, labels })
  const conflict =
    options.conflict &&
    useRecordConflict(write, {
      ...options.conflict,
      async take(latest, keepsEdits) {
        const contested = await options.conflict!.take(latest, keepsEdits)
        if (!keepsEdits) guard.reset()
        return contested
      },
    })
  watch(
    () => conflict?.state,
    () => frame.value?.showProblem(),
  )
  const guard = useFormLeaveGuard({ ...options, busy: write.busy, guardUpdate: changesRecord })
  const saved = useSavedRecord<Saved>({ ...options, markSaved: guard.markSaved })
  const goBack = useFormReturn(() => ({
    ...options.back,
    query: { ...saved.lessonQuery(), ...options.back.query },
  }))

  return proxyRefs({
    busy: write.busy,
    error: write.error,
    fields: write.fields,
    /** Kind of failure that `error` describes. */
    problem: write.problem,
    isChecked,
    isUnsettled,
    isSaved: saved.isSaved,
    conflict,
    isEdited: guard.dirty,
    submit,
    /** Saves the form. For buttons among the fields. */
    press: () => frame.value?.press(submit),
    /**
     * Runs another request that must not run during a save, such as loading an earlier record. Its error is
     * shown above the fields.
     */
    run: write.run,
    showProblem: () => frame.value?.showProblem(),
    goBack,
    beginAnew,
    forgetAttempt,
    /** Treats the current content as unedited. */
    markUnedited: guard.reset,
    takeFrame: (element: unknown) => void (frame.value = element as typeof frame.value),
  })

  async function submit() {
    isChecked.value = true
    if (!saved.isSaved.value && options.isComplete?.() === false) return frame.value?.showProblem()
    await write.run(() => saved.once(send), saved.show)
  }

  async function send() {
    await options.prepare?.()
    return options.save()
  }

  /** Resets everything for another record in the same form. */
  function beginAnew() {
    isUnsettled.value = !!options.lessonIds
    forgetAttempt()
  }

  /** Removes the errors and the result of the last save. */
  function forgetAttempt() {
    isChecked.value = false
    write.begin()
    conflict?.forget()
    saved.forget()
  }
}
