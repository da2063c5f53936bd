import { computed, ref, shallowRef, watch } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { isConflict, isAccessLostOrGone } from '@/core/errors'
import { readRefusal } from '@/core/refusal'
import { useToolFile } from '../../shared/useToolFile'
import { FAILED, formsApi as api } from '../api'
import type { FormMember, FormPermissions, FormRequest } from '../records'
import { isLinkOffered } from '../requestStatus'
import type { RequestExpiryClock } from '../useRequestExpiryClock'
import { findFormMember } from './findFormMember'

/** Logic of the dialog for one form request. */
export function useRequestDetail(
  code: string,
  options: {
    requestId: number | string
    /** The form request if it has just been created, which saves loading it. */
    known?: FormRequest
    permissions: FormPermissions
    clock: RequestExpiryClock
    /** Called when the form request has changed, so that the list is loaded again. */
    changed: () => unknown
  },
) {
  const { requestId, permissions, clock, changed } = options
  let known = options.known
  const request = useLoad({ key: requestId, read, failure: FAILED, showsServerReason: true })
  const record = request.data
  const lost = ref('')
  /** The form request has changed elsewhere: it must be loaded again before any action. */
  const isStale = ref(false)
  const isActing = ref(false)
  watch(record, (now) => now && (isStale.value = false), { flush: 'sync' })

  const addressed = useLoad({
    key: () => (permissions.review || permissions.request) && record.value?.member_id,
    read: async (id, signal) => (await findFormMember(code, id, signal)) ?? null,
    failure: FAILED,
    showsServerReason: true,
  })
  const chosen = shallowRef<FormMember | null>(null)
  const { busy: isSaving, error: fileError, save } = useToolFile()

  return {
    record,
    loading: request.loading,
    message: computed(() => lost.value || request.error.value || fileError.value || addressed.error.value),
    isStale,
    /** An action or download is running, so the dialog can't be closed. */
    busy: computed(() => isActing.value || isSaving.value),
    chosen,
    /** The member that the form is about, and whether that member is still loading. */
    addressed: addressed.data,
    isNaming: addressed.loading,
    /** The member that the application will be linked to. */
    member: computed(() => (record.value?.member_id ? addressed.data.value : chosen.value) ?? undefined),
    reload,
    mayHandOn,
    cancel: (reason: string) =>
      act(({ id, revision }) => api.cancel(code, id, { reason: reason.trim(), revision })),
    revise: (reason: string) =>
      act(({ id, revision }) => api.revise(code, id, { reason: reason.trim(), revision })),
    link: (member: FormMember) =>
      act(({ id, revision }) => api.link(code, id, { member_id: member.id, revision })),
    take,
    savePdf,
  }

  async function read(id: number | string, signal: AbortSignal) {
    const answer = known ?? (await api.detail(code, id, signal))
    known = undefined
    clock.syncClock(answer)
    return answer
  }

  /** Loads the form request and the list again. */
  function reload() {
    lost.value = ''
    chosen.value = null
    void request.reload()
    if (addressed.error.value) void addressed.reload()
    changed()
  }

  function take(answer: FormRequest) {
    record.value = answer
    clock.syncClock(answer)
    changed()
  }

  /**
   * Whether the link may still be copied or sent. If the device was asleep, the form request is loaded first, because only the
   * server knows the time.
   */
  function mayHandOn(): boolean | Promise<boolean> {
    clock.updateNow()
    return clock.hasDrifted() ? readAgain() : isOffered()
  }
  async function readAgain() {
    await request.reload()
    return !request.error.value && isOffered()
  }
  function isOffered() {
    return !!record.value && isLinkOffered(record.value, clock.now.value, permissions)
  }

  async function act<Answer>(send: (request: FormRequest) => Promise<Answer>) {
    isActing.value = true
    try {
      return await send(record.value!)
    } catch (cause) {
      await takeRefusal(cause)
      throw cause
    } finally {
      isActing.value = false
    }
  }

  async function takeRefusal(cause: unknown) {
    const isLost = isAccessLostOrGone(cause)
    isStale.value ||= isLost || isConflict(cause)
    if (!isLost) return
    lost.value = (await readRefusal(cause, FAILED)).text
    record.value = undefined
  }

  function savePdf(submission?: number) {
    const { recipient_name, title } = record.value!
    return save(() => act(({ id }) => api.pdf(code, id, submission)), `${recipient_name}_${title}.pdf`)
  }
}
