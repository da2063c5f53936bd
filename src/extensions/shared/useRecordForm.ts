import { h, proxyRefs, ref, shallowRef } from 'vue'
import type { RouteLocationNamedRaw } from 'vue-router'
import type FormFrame from '@/components/common/FormFrame.vue'
import { useFormLeaveGuard, type FormLeaveGuardOptions } from '@/composables/useFormLeaveGuard'
import { useFormReturn } from '@/composables/useFormReturn'
import { useWrite } from '@/composables/useWrite'
import { UNCERTAIN_BUT_REPEATABLE } from '@/core/errors'
import { useRecordConflict } from './useRecordConflict'
import { useRecordCreation } from './useRecordCreation'
import { useSavedRecord } from './useSavedRecord'
import { changesRecord } from './useToolLeaveGuard'

interface Listed {
  title: string
  counts: { total: number }
}
export type RecordForm = ReturnType<typeof useRecordForm<any, any>>

/**
 * The page that writes one record of an extension: its one write, the question before typed words are left, the look for a
 * record that a lost answer may have made, the way out of a conflict, and the way on to what was saved. `RecordForm` frames it.
 */
export function useRecordForm<Saved extends object, Latest = Saved>(
  options: {
    /** What people read when the server refuses without a reason of its own. */
    failure: string
    uncertain?: string
    /** Names of the fields, where no message is shown at the fields themselves. */
    labels?: Record<string, string>
    /** Whether all is there that the server needs; the fields say what isn't once `isChecked`. */
    isComplete?: () => boolean
    save: () => Promise<Saved>
    /** Of a new record: the list in which an earlier attempt would stand, and what it tells of the record. */
    creation?: {
      list: (params: { search: string }) => Promise<{ results: (Saved & Listed)[] }>
      sent: () => { title: string; members: number; body: string } & Record<string, unknown>
    }
    conflict?: { read: () => Promise<Latest>; take: (latest: Latest) => unknown }
    lessonIds: () => readonly (number | string)[]
    page: (saved: Saved) => RouteLocationNamedRaw
    /** Where the form leads without a save, unless it was opened from somewhere. */
    back: RouteLocationNamedRaw
  } & Pick<FormLeaveGuardOptions, 'source' | 'dirty' | 'ready'>,
) {
  const { failure, uncertain = UNCERTAIN_BUT_REPEATABLE, labels, creation } = options
  const frame = shallowRef<InstanceType<typeof FormFrame> | null>()
  const isChecked = ref(false)
  /** The lesson field still looks for lessons and their members, or could not. */
  const isUnsettled = ref(true)
  const write = useWrite(failure, { uncertain, labels })
  const conflict =
    options.conflict &&
    useRecordConflict(write, {
      read: options.conflict.read,
      take(latest) {
        options.conflict!.take(latest)
        void frame.value?.showProblem()
      },
    })
  const guard = useFormLeaveGuard({ ...options, busy: write.busy, guardUpdate: changesRecord })
  const saved = useSavedRecord<Saved>({ ...options, markSaved: guard.markSaved })
  const attempts = useRecordCreation<Saved & Listed>({
    list: async (params) => (await creation?.list(params)) ?? { results: [] },
    canLeave: guard.canLeave,
    show: saved.show,
    repeat: submit,
  })
  const goBack = useFormReturn(() => ({ ...options.back, query: saved.lessonQuery() }))

  return proxyRefs({
    busy: write.busy,
    error: write.error,
    fields: write.fields,
    isChecked,
    isUnsettled,
    isSaved: saved.isSaved,
    conflict,
    submit,
    /** For a button among the fields that saves as well. */
    press: () => frame.value?.press(submit),
    goBack,
    beginAnew,
    /** What is in the form by now is no edit. */
    markUnedited: guard.reset,
    takeFrame: (element: unknown) => void (frame.value = element as typeof frame.value),
    Questions: () => [h(attempts.CreationDialog), h(guard.LeaveDialog)],
  })

  async function submit() {
    if (saved.isSaved.value) return saved.show()
    isChecked.value = true
    if (options.isComplete?.() === false) return frame.value?.showProblem()
    await write.run(
      () => (creation ? attempts.create(creation.sent(), options.save) : options.save()),
      saved.show,
    )
  }

  /** Another record is in the form. */
  function beginAnew() {
    isUnsettled.value = true
    isChecked.value = false
    saved.forget()
    attempts.forget()
  }
}
