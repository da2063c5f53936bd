import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { useAsk } from '@/core/overlay/ask'
import { isExpired, isInvalid, isHiddenOrGone } from '@/core/errors'
import { answerFields, readRefusal } from '@/core/refusal'
import { ClientError } from '@/utils/clientError'
import { timestampOf } from '@/utils/dates'
import { applyMemberTitle } from '@/utils/memberTerminology'
import { createRequestIdKeeper } from '@/utils/requestIdentity'
import type { SignatureRecord } from '../shared/signature'
import { createSignedWrite } from '../shared/signedWrite'
import {
  CONSENTS_MISSING,
  formRequestFields,
  isFormSignatureValid,
  isOtherName,
  mapSubmissionErrors,
  submissionFingerprint,
  validateFormAnswers,
} from './helpers'
import { publicFormClient as client } from './publicFormClient'
import type { FormReceipt, FormSubmission, PublicFormView } from './records'

const CANCELLED = '취소된 작성 요청입니다. 센터에 문의해 주세요.'
const UNUSABLE = '작성 기한이 지났거나 사용할 수 없는 링크입니다. 센터에 문의해 주세요.'
const UNREACHED = '신청서를 불러오지 못했습니다. 연결 상태를 확인한 뒤 다시 확인해 주세요.'
const UNCERTAIN =
  '제출 결과를 확인하지 못했습니다. 작성 내용은 유지됩니다. 연결 상태를 확인한 뒤 다시 제출해 주세요.'
const isHandedIn = ({ status }: PublicFormView) => status === 'submitted' || status === 'completed'

/**
 * Origin of the submitted form: `sent` just now; an `earlier` version without the latest changes; probably
 * submitted by the `other` guardian; or submitted `before` the page was opened.
 */
type ResultOrigin = 'sent' | 'earlier' | 'other' | 'before'

export type PublicForm = ReturnType<typeof usePublicForm>

/** Logic of a public form. Steps: 0 introduction, 1 fields, 2 consents, 3 signature. */
export function usePublicForm(token: () => string, member: () => string) {
  const ask = useAsk()
  const { data, loading, error, reload } = useLoad({
    key: token,
    read,
    failure: UNREACHED,
    showsServerReason: true,
  })
  const step = ref(0)
  const entry = reactive({
    answers: {} as Record<string, string>,
    consents: [] as string[],
    signer_name: '',
    signer_relation: '',
  })
  const signature = shallowRef<SignatureRecord | null>(null)
  /** The signature was removed because the signed content has changed. */
  const isSignatureDropped = ref(false)
  const errors = ref<Record<string, string>>({})
  const result = shallowRef<FormReceipt>()
  const origin = ref<ResultOrigin>('sent')
  const submission = useWrite(UNCERTAIN, { uncertain: UNCERTAIN, owner: token })
  const { busy } = submission

  const memberText = (text: string) => applyMemberTitle(text, data.value?.member_title)
  const fields = computed(() => formRequestFields(data.value, memberText))
  const fingerprint = computed(() => submissionFingerprint(entry))
  /** Name that the user has confirmed although the link is for another member. */
  let confirmedName = ''
  const begun = ref('')
  /** The fingerprint doesn't include the signature, so the signature is checked separately. */
  const isEdited = computed(() => fingerprint.value !== begun.value || !!signature.value)

  /**
   * Creates the `request_id` by which the server recognises a repetition. It stays the same for the same
   * content.
   */
  let stamp = createRequestIdKeeper()
  const signed = createSignedWrite<FormReceipt & { answered_at?: string }>(
    async () => {
      const form = await client.get(token())
      return isHandedIn(form) ? form : undefined
    },
    ({ answered_at = '', submitted_at = '' }) => Date.parse(answered_at) - timestampOf(submitted_at),
  )

  watch([token, loading], () => loading.value && clear(), { flush: 'sync', immediate: true })
  watch(data, (form) => form && begin(form), { flush: 'sync' })
  watch(fingerprint, () => {
    if (!signature.value) return
    signature.value = null
    isSignatureDropped.value = true
  })
  watch(signature, (drawn) => {
    if (!isFormSignatureValid(drawn)) return
    isSignatureDropped.value = false
    delete errors.value.signature
  })

  return {
    form: data,
    loading,
    loadError: error,
    reload,
    step,
    entry,
    fields,
    signature,
    isSignatureDropped,
    errors,
    result,
    origin,
    busy,
    submitError: submission.error,
    isEdited,
    member,
    memberText,
    goTo,
    proceed,
  }

  async function read(key: string) {
    const form = await client.get(key).catch(async (cause: unknown) => {
      const isUnusable = isInvalid(cause) || isHiddenOrGone(cause) || isExpired(cause)
      if (!isUnusable) throw cause
      throw new ClientError((await readRefusal(cause, UNUSABLE)).text)
    })
    if (form.status === 'cancelled') throw new ClientError(CANCELLED)
    if (form.status === 'expired') throw new ClientError(UNUSABLE)
    return form
  }

  function clear() {
    Object.assign(entry, { answers: {}, consents: [], signer_name: '', signer_relation: '' })
    signature.value = null
    isSignatureDropped.value = false
    result.value = undefined
    confirmedName = ''
    stamp = createRequestIdKeeper()
    signed.forget()
    step.value = 0
    forgetErrors()
  }

  function begin(form: PublicFormView) {
    entry.answers = Object.fromEntries(fields.value.map(({ key }) => [key, '']))
    begun.value = fingerprint.value
    if (!isHandedIn(form)) return
    result.value = form
    origin.value = 'before'
  }

  function forgetErrors() {
    errors.value = {}
    submission.reset()
  }

  function goTo(next: number) {
    if (busy.value) return
    step.value = next
    forgetErrors()
  }

  /** Validates the step and opens the next one, or submits. Returns `false` if there are errors. */
  async function proceed() {
    if (busy.value || !data.value || result.value) return true
    forgetErrors()
    errors.value = problems()
    if (Object.keys(errors.value).length) return false
    if (step.value === 1 && !(await isRightPerson())) return false
    if (step.value < 3) goTo(step.value + 1)
    else return submit(data.value)
    return true
  }

  /**
   * Asks if the name differs from the member's: parents of several children may have opened the wrong link.
   */
  async function isRightPerson() {
    const { name = '' } = entry.answers
    if (name === confirmedName || !isOtherName(name, member())) return true
    const isMeant = await ask({
      title: '이름을 확인해 주세요.',
      message: `이 문서는 ${member()} 님에 대한 것인데 ${name} 님으로 입력했습니다. ${name} 님의 문서는 따로 받은 링크에서 작성해 주세요.`,
      confirmText: `${member()} 님의 문서가 맞음`,
      cancelText: '이름 수정',
      type: 'warning',
    })
    if (isMeant) confirmedName = name
    else errors.value = { name: `${member()} 님의 이름을 입력해 주세요.` }
    return isMeant
  }

  function problems(): Record<string, string> {
    if (step.value === 1) return validateFormAnswers(fields.value, entry.answers)
    if (step.value === 2)
      return Object.fromEntries(
        (data.value!.consents ?? [])
          .filter(({ id, required }) => required && !entry.consents.includes(id))
          .map(({ id }) => [`consent-${id}`, CONSENTS_MISSING]),
      )
    return {
      ...(!entry.signer_name.trim() && { signer_name: '작성자 이름을 입력해 주세요.' }),
      ...(!entry.signer_relation.trim() && { signer_relation: memberText('회원과의 관계를 입력해 주세요.') }),
      ...(!isFormSignatureValid(signature.value) && { signature: '서명 영역에 서명해 주세요.' }),
    }
  }

  async function submit({ version }: PublicFormView) {
    const key = stamp({ content: fingerprint.value, signature: signature.value }).request_id
    const body: FormSubmission = {
      submission_id: key,
      version,
      answers: { ...entry.answers },
      consents: [...entry.consents],
      signer_name: entry.signer_name.trim(),
      signer_relation: entry.signer_relation.trim(),
      signature: signature.value,
    }
    let refused: Record<string, string> = {}
    const isDone = await submission.run(
      () =>
        signed
          .sign(body, () => client.submit(token(), body))
          .catch((cause: unknown) => {
            refused = mapSubmissionErrors(answerFields(cause))
            throw cause
          }),
      ({ answer, isEarlier, isOwn }) => {
        result.value = answer
        origin.value = !isOwn ? 'other' : isEarlier ? 'earlier' : 'sent'
        step.value = 0
      },
    )
    if (!isDone) place(refused)
    return isDone
  }

  /** Shows the server's errors and opens the first step that has one. */
  function place(refused: Record<string, string>) {
    errors.value = refused
    if (fields.value.some(({ key }) => key in refused)) step.value = 1
    else if ('consents' in refused) step.value = 2
  }
}
