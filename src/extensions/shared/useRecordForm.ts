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
 * The page that writes one record of an extension: its one write, the question before typed words are left, the way out of a
 * conflict, and the way on to what was saved. `RecordForm` frames it.
 */
export function useRecordForm<Saved extends object, Latest = Saved>(
  options: {
    /** What people read when the server refuses without a reason of its own. */
    failure: string
    uncertain?: MaybeRefOrGetter<string>
    /** Names of the fields, where no message is shown at the fields themselves. */
    labels?: Record<string, string>
    /** Whether all is there that the server needs; the fields say what isn't once `isChecked`. */
    isComplete?: () => boolean
    /** What has to be stored before the record, such as a template that it uses. */
    prepare?: () => Promise<unknown>
    save: () => Promise<Saved>
    /** See `useRecordConflict`. */
    conflict?: Parameters<typeof useRecordConflict<Latest>>[1]
    /** Of a record that belongs to lessons: then nothing is saved before the lesson field says so by `isUnsettled`. */
    lessonIds?: () => readonly (number | string)[]
    page: (saved: Saved) => RouteLocationNamedRaw
    /** What of the address's query stays on the way on and back, such as "member". */
    keeps?: readonly string[]
    /** Where the form leads without a save, unless it was opened from somewhere. */
    back: RouteLocationNamedRaw
  } & Pick<FormLeaveGuardOptions, 'source' | 'dirty' | 'ready'>,
) {
  const { failure, uncertain = UNCERTAIN_BUT_REPEATABLE, labels } = options
  const frame = shallowRef<InstanceType<typeof FormFrame> | null>()
  const isChecked = ref(false)
  /** The lesson field still looks for lessons and their members, or could not. */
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
    /** What kind of failure `error` tells. */
    problem: write.problem,
    isChecked,
    isUnsettled,
    isSaved: saved.isSaved,
    conflict,
    isEdited: guard.dirty,
    submit,
    /** For a button among the fields that saves as well. */
    press: () => frame.value?.press(submit),
    /** Anything else that must not run beside the save, such as taking over an earlier record; its failure stands above the fields. */
    run: write.run,
    showProblem: () => frame.value?.showProblem(),
    goBack,
    beginAnew,
    /** What is in the form by now is no edit. */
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

  /** Another record is in the form. */
  function beginAnew() {
    isUnsettled.value = !!options.lessonIds
    isChecked.value = false
    write.begin()
    conflict?.forget()
    saved.forget()
  }
}
