/*
 * Prepares and sends a new form request. The form starts with the values of `launch`; if that
 * names a member or prospect, the person is loaded and replaces the recipient's name and phone
 * number. Callers must check that `problem()` returns an empty text before they call `send()`,
 * because the body relies on a chosen template and, where needed, a member. Sending passes through
 * `useCreateOnce`, which gets a search for existing requests to deal with a lost response.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useCreateOnce } from '@/composables/useCreateOnce'
import { useLoad } from '@/composables/useLoad'
import { ClientError } from '@/utils/clientError'
import { listOf } from '@/utils/listOf'
import { formatPhoneNumber } from '@/utils/phone'
import { createRequestIdKeeper } from '@/utils/requestIdentity'
import { applyCurrentMemberTitle } from '@/utils/memberTerminology'
import { FAILED, formsApi as api, type NewFormRequest } from '../api'
import { isPhoneNumber } from '../helpers'
import type { ComposeLaunch, FormMember, FormRequest, FormTemplate } from '../records'
import { findFormMember } from './findFormMember'

const NO_MEMBER = '선택한 회원을 찾지 못했습니다. 회원을 다시 선택해 주세요.'
const NO_PROSPECT =
  '예비 회원 정보를 확인하지 못했습니다. 예비 회원 화면에서 다시 시작하거나 연결을 해제해 주세요.'

/** Logic of the dialog for a new form request: template, recipient and deadline. */
export function useRequestCompose(
  code: string,
  options: {
    templates: FormTemplate[]
    launch: ComposeLaunch
    /** Opens the form request that an earlier request without a response has created. */
    show: (request: FormRequest) => unknown
    repeat: () => unknown
  },
) {
  const { launch } = options
  // Templates that aren't ready are left out before the preselection, so even a launch that names
  // one can't select it.
  const templates = options.templates.filter(({ ready }) => ready)
  const kind = launch.compose || 'signup'
  // A named template is compared as text, so id 5 matches `'5'`. If it isn't found, nothing is
  // selected, rather than another template of the same kind.
  const first = templates.find((one) =>
    launch.template_id ? String(one.id) === launch.template_id : one.kind === kind,
  )
  const form = reactive({
    template_id: first?.id,
    recipient_name: launch.recipient_name ?? '',
    recipient_phone: launch.recipient_phone ?? '',
    expires_in_days: 7,
    prospect_id: launch.prospect || undefined,
  })
  const target = ref(launch.member ? 'member' : 'new')
  const member = shallowRef<FormMember | null>(null)
  const template = computed(() => templates.find(({ id }) => id === form.template_id))
  // A consent always needs a member, whatever `target` says. Other kinds need one only if `target`
  // is `member`.
  const needsMember = computed(() => template.value?.kind === 'consent' || target.value === 'member')

  // A member takes precedence if the launch names both. The first part of the key tells
  // `readPerson` where to look.
  const beginning = useLoad({
    key: launch.member ? ['member', launch.member] : launch.prospect && ['prospect', launch.prospect],
    read: ([from, id], signal) => readPerson(from!, id!, signal),
    failure: launch.member ? FAILED : applyCurrentMemberTitle(NO_PROSPECT),
    showsServerReason: true,
  })
  // A loaded member goes into `member`, whose own watcher then fills in the recipient; a prospect
  // fills it in directly. Both watchers are synchronous, so the form never lags behind the loaded
  // person.
  watch(
    beginning.data,
    (person) => {
      if (launch.member) member.value = person as FormMember
      else takeRecipient(person)
    },
    { flush: 'sync' },
  )
  // Choosing a member replaces name and phone number, but clearing the choice leaves them as they
  // are.
  watch(member, (chosen) => chosen && takeRecipient(chosen), { flush: 'sync' })

  const stamp = createRequestIdKeeper()
  const { create } = useCreateOnce({
    // Fetches the newest 100 requests that match the recipient's name, as candidates for one that
    // was created without a response.
    find: async ({ recipient_name }: NewFormRequest) =>
      listOf<FormRequest>(
        await api.requests(code, {
          search: recipient_name,
          ordering: '-created_at',
          page: 1,
          page_size: 100,
        }),
      ),
    // Starts from the attempt, so values not read from the stored request, such as
    // `expires_in_days`, count as equal. Stored values then replace the rest: an attempt with
    // template 3 against a snapshot of template 5 gives 5, which is a difference.
    valuesOf: ({ recipient_name, recipient_phone, member_id, template_snapshot }, attempt) => ({
      ...attempt,
      recipient_name,
      recipient_phone,
      template_id: template_snapshot?.id ?? attempt.template_id,
      ...(attempt.member_id && { member_id }),
    }),
    show: options.show,
    repeat: options.repeat,
    isIdempotent: true,
  })

  return {
    templates,
    form,
    target,
    member,
    template,
    needsMember,
    isPrefilling: beginning.loading,
    /** Why the preselected member or prospect couldn't be loaded. Empty once another one has been chosen. */
    prefillError: computed(() => {
      // A failed prospect matters as long as its id is in the form, since it could still be sent.
      const matters = launch.member ? !member.value : form.prospect_id
      return matters ? beginning.error.value : ''
    }),
    isProspectMissing: computed(() => !launch.member && !!form.prospect_id && !!beginning.error.value),
    problem,
    send() {
      // The body is built once, so the comparison and the request use the same values even if the
      // form is edited meanwhile.
      const body = bodyOf()
      return create(body, () => api.create(code, stamp(body)))
    },
  }

  async function readPerson(from: string, id: string, signal: AbortSignal) {
    if (from === 'prospect') return api.prospect(code, id, signal)
    const found = await findFormMember(code, id, signal)
    // An absent member is turned into an error, so that the dialog shows a reason instead of an
    // empty recipient.
    if (!found) throw new ClientError(applyCurrentMemberTitle(NO_MEMBER))
    return found
  }

  // Missing details become empty texts, so nothing of a previous person remains. `tel` is
  // preferred to `phone`.
  function takeRecipient(person: { name?: string; tel?: string; phone?: string } | undefined) {
    form.recipient_name = person?.name ?? ''
    form.recipient_phone = person?.tel || person?.phone || ''
  }

  function problem() {
    if (!template.value) return '보낼 양식을 선택해 주세요.'
    if (needsMember.value && !member.value)
      return applyCurrentMemberTitle('문서를 연결할 회원을 선택해 주세요.')
    if (!form.recipient_name.trim() || !isPhoneNumber(form.recipient_phone))
      return '받는 사람의 이름과 연락처를 확인해 주세요.'
    return ''
  }

  // Sends either a member or a prospect. With `target` set to `member`, a `prospect_id` still in
  // the form is left out.
  function bodyOf(): NewFormRequest {
    const { recipient_name, recipient_phone, expires_in_days, prospect_id } = form
    return {
      template_id: template.value!.id,
      recipient_name: recipient_name.trim(),
      recipient_phone: formatPhoneNumber(recipient_phone.trim()),
      expires_in_days,
      ...(needsMember.value ? { member_id: member.value!.id } : prospect_id && { prospect_id }),
    }
  }
}
