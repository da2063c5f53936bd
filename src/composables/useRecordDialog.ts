import { proxyRefs, ref, toValue, watch, type MaybeRefOrGetter, type Ref } from 'vue'
import { useNotifications } from '@/core/overlay/notifications'
import { copyOf } from '@/utils/copyOf'
import { useCreation, type CreationOptions } from './useCreation'
import { useDialogAction } from './useDialogAction'
import { useModalLeaveGuard, type FormLeaveGuardOptions } from './useFormLeaveGuard'
import { useRecordConflict } from './useRecordConflict'
import type { ToolActionOptions } from './useToolAction'

export type RecordDialog = ReturnType<typeof useRecordDialog<any, any, any, any>>

/**
 * The dialog that writes one record and ends with it: its one write, the question before typed words are left, the look for a
 * record that a lost answer may have made, and what the page hears once the dialog has gone. `RecordDialog` frames it. Its words
 * are those of `useRecordForm`, which does the same for a page.
 */
export function useRecordDialog<
  Saved,
  Sent extends object | undefined = undefined,
  Found extends object = never,
  Latest = Saved,
>(
  options: {
    open: Ref<boolean>
    /** Fills the fields, at every opening of a dialog that isn't made anew for it. */
    begin?: () => unknown
    /** Whether all is there that the server needs; the fields say what isn't once `isChecked`. Without it the browser checks them. */
    isComplete?: () => boolean
    /** Gets a copy of what `creation` sends. */
    save: (sent: Sent) => Saved | Promise<Saved>
    creation?: {
      /** Nothing where an existing record is changed. */
      sent: () => Sent
      /** Leads to what an earlier attempt has made, in place of `done`. */
      show?: (found: Found, isComplete: boolean) => unknown
    } & Pick<CreationOptions<NonNullable<Sent>, Found>, 'find' | 'valuesOf'>
    /** See `useRecordConflict`. */
    conflict?: Parameters<typeof useRecordConflict<Latest>>[1]
    /** Told above the page at once. */
    success?: MaybeRefOrGetter<string>
    /** Saved, and the dialog has gone. */
    done?: (saved: Saved | NoInfer<Found>) => unknown
    /** Gone without success, and what the page shows may no longer be what the server has. */
    outdated?: () => unknown
  } & ToolActionOptions &
    Omit<FormLeaveGuardOptions, 'busy' | 'active' | 'asksWhileBusy'>,
) {
  const { open, creation, isKeyed = false, success, done, outdated } = options
  const notify = useNotifications()
  const isChecked = ref(false)
  const { begin, ...write } = useDialogAction(open, () => outdated?.(), {
    ...options,
    isKeyed,
  })
  const conflict = options.conflict && useRecordConflict(write, options.conflict)
  const isBegun = ref(false)
  const guard = useModalLeaveGuard({
    ...options,
    busy: write.busy,
    ready: () => isBegun.value && toValue(options.ready ?? true),
  })
  const attempts = useCreation<NonNullable<Sent>, Found>({
    find: async (sent) => creation?.find(sent),
    valuesOf: creation?.valuesOf,
    show: lead,
    repeat: submit,
  })
  // Not at once: whose record it is comes together with the opening, and may come after it.
  watch(open, beginOrEnd, { immediate: true })

  return proxyRefs({
    ...write,
    conflict,
    isChecked,
    isEdited: guard.dirty,
    /** Open until people agree to lose what they typed. */
    model: guard.model,
    canLeave: guard.canLeave,
    /** What is in the fields by now is no edit. */
    markUnedited: guard.reset,
    checksItself: !!options.isComplete,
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
