import { proxyRefs, ref, toValue, watch, type MaybeRefOrGetter, type Ref } from 'vue'
import { useNotifications } from '@/core/overlay/notifications'
import { copyOf } from '@/utils/copyOf'
import { useCreateOnce, type CreationOptions } from './useCreateOnce'
import { useDialogAction } from './useDialogAction'
import { useModalLeaveGuard, type FormLeaveGuardOptions } from './useFormLeaveGuard'
import { useRecordConflict } from './useRecordConflict'
import type { ToolActionOptions } from './useToolAction'

export type RecordDialog = ReturnType<typeof useRecordDialog<any, any, any, any>>

/**
 * State of a dialog that saves one record and then closes: the save, the question before unsaved input is lost, the search for a
 * record that a request without a response may have created, and the callbacks after closing. `RecordDialog` draws it. For a
 * page, use `useRecordForm`, whose options have the same names.
 */
export function useRecordDialog<
  Saved,
  Sent extends object | undefined = undefined,
  Found extends object = never,
  Latest = Saved,
>(
  options: {
    open: Ref<boolean>
    /** Fills the fields at every opening. Needed if the component isn't created again for each opening. */
    begin?: () => unknown
    /**
     * Returns whether all required values are there. Fields show their errors once `isChecked`. Without it the browser checks the
     * fields.
     */
    isComplete?: () => boolean
    /** Receives a copy of what `creation.sent` returns. */
    save: (sent: Sent) => Saved | Promise<Saved>
    creation?: {
      /** Returns the values of a new record, or `undefined` if an existing record is edited. */
      sent: () => Sent
      /** Opens the record that an earlier request without a response has created. By default it is passed to `done`. */
      show?: (found: Found, isComplete: boolean) => unknown
    } & Pick<CreationOptions<NonNullable<Sent>, Found>, 'find' | 'valuesOf'>
    /** See `useRecordConflict`. */
    conflict?: Parameters<typeof useRecordConflict<Latest>>[1]
    /** Notice shown immediately after saving. */
    success?: MaybeRefOrGetter<string>
    /** Called after saving, once the dialog has closed. */
    done?: (saved: Saved | NoInfer<Found>) => unknown
    /** Called once the dialog has closed without success, if the page may be outdated. */
    outdated?: () => unknown
  } & ToolActionOptions &
    Omit<FormLeaveGuardOptions, 'busy' | 'active' | 'asksWhileBusy'>,
) {
  const { open, creation, isIdempotent = false, success, done, outdated } = options
  const notify = useNotifications()
  const isChecked = ref(false)
  const { begin, ...write } = useDialogAction(open, () => outdated?.(), {
    ...options,
    isIdempotent,
  })
  const conflict = options.conflict && useRecordConflict(write, options.conflict)
  const isBegun = ref(false)
  const guard = useModalLeaveGuard({
    ...options,
    busy: write.busy,
    ready: () => isBegun.value && toValue(options.ready ?? true),
  })
  const attempts = useCreateOnce<NonNullable<Sent>, Found>({
    find: async (sent) => creation?.find(sent),
    valuesOf: creation?.valuesOf,
    show: lead,
    repeat: submit,
  })
  // Not synchronous: the record may be set just after `open`.
  watch(open, beginOrEnd, { immediate: true })

  return proxyRefs({
    ...write,
    conflict,
    isChecked,
    isEdited: guard.dirty,
    /** Open state of the dialog. Closing it asks first if there are unsaved edits. */
    model: guard.model,
    canLeave: guard.canLeave,
    /** Marks the current values as unedited. */
    markUnedited: guard.reset,
    novalidate: !!options.isComplete,
    submit,
  })

  function beginOrEnd(isOpen: boolean) {
    isBegun.value = isOpen
    if (!isOpen) return
    isChecked.value = false
    begin()
    conflict?.forget()
    attempts.forget()
    options.begin?.()
  }

  async function submit() {
    isChecked.value = true
    if (options.isComplete?.() === false) return
    const isSaved = await write.act(send, (saved) => done?.(saved))
    if (isSaved && success) notify.success(toValue(success))
  }

  async function send() {
    const sent = creation?.sent()
    if (!sent) return options.save(undefined as Sent)
    const copy = copyOf(sent)
    return attempts.create(copy, async () => options.save(copy))
  }

  async function lead(found: Found, isComplete: boolean) {
    if (creation?.show) creation.show(found, isComplete)
    else if (isComplete || (await guard.canLeave())) write.finish(() => done?.(found))
  }
}
