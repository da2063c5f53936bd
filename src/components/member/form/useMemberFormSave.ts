import { onScopeDispose, reactive, ref } from 'vue'
import { memberPage, saveMember, type Member, type MemberKey } from '@/api/members'
import { createPhotoDirectUpload } from '@/composables/useDirectUpload'
import { createRecordEdits } from '@/composables/recordEdits'
import { useWrite } from '@/composables/useWrite'
import { apiClient } from '@/core/apiClient'
import { failureKind, failureText, isCancelled, isTimeout, statusOf } from '@/core/errors'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { isSavedAs } from '@/utils/isSavedAs'
import { memberFieldErrors, memberFormErrorText } from './memberFormErrors'
import { readMemberFormStart, type MemberFormStart } from './memberFormSource'
import { blankMember, memberPayload, type MemberFormState } from './memberFormState'
import type { MemberForm } from './useMemberForm'

const FAILED = '저장 중 문제가 발생했습니다.'
const TOO_SLOW = '사진 업로드 처리 시간이 길어져 요청이 종료되었습니다. 다시 시도해 주세요.'
const REQUEST_CHANGED = '신청서 상태가 변경되었습니다. 원본을 다시 확인해 주세요.'
const UNCERTAIN = '저장 결과를 확인하지 못했습니다. 회원 목록에서 등록 여부를 확인해 주세요.'
const PERSONAL_FIELDS = [
  'name',
  'gender',
  'birth',
  'email',
  'school',
  'address',
  'address_detail',
  'start_day',
  'tel',
  'sub_tel',
]

interface SaveOptions {
  /** The user's list holds every member, so that a registration can be looked up there. */
  seesAllMembers: () => boolean
  saved: (key: MemberKey | undefined) => void
}

/** Saves the member form: the photo first, then the record. */
export function useMemberFormSave(member: MemberForm, { seesAllMembers, saved }: SaveOptions) {
  const { center, id, formRequest, prospect } = member.source
  const speak = useMemberTitleText(() => center)
  const upload = createPhotoDirectUpload(apiClient)
  const { busy, run } = useWrite(FAILED)
  const error = ref('')
  const phase = ref<'idle' | 'preparing' | 'upload' | 'processing'>('idle')
  const percent = ref(0)
  const isOverlayOpen = ref(false)
  /** Stays true: nothing is saved a second time while the next screen opens. */
  const isSaved = ref(false)
  /** Asks whether to register again, where nobody can look up the first attempt. */
  const isRepeatAsked = ref(false)
  /** A registration whose answer never came: it may have been carried out. */
  let unanswered: MemberFormState | undefined
  /** The member whom it led to, once found. */
  let registered: MemberKey | undefined
  const edits = createRecordEdits<ReturnType<typeof inputOf>>(FAILED)
  let key: MemberKey | undefined
  const leaving = new AbortController()
  onScopeDispose(() => leaving.abort())

  return reactive({ busy, error, phase, percent, isOverlayOpen, isSaved, isRepeatAsked, submit, finish })

  async function submit(isRepeatAccepted = false) {
    if (busy.value || isSaved.value) return
    isRepeatAsked.value = isRepeated() && !seesAllMembers() && !isRepeatAccepted
    if (isRepeatAsked.value) return
    error.value = ''
    member.errors = {}
    member.hasTriedToSave = true
    if (member.nameError || member.isBirthIncomplete) return
    member.dropDeletedTags()
    await run(save, () => {
      if (isSaved.value && !isOverlayOpen.value) saved(key)
      isOverlayOpen.value = false
    })
  }

  /** The overlay has gone. */
  function finish() {
    phase.value = 'idle'
    if (isSaved.value) saved(key)
  }

  async function save() {
    try {
      // Nobody is registered twice: a member found by now is completed instead.
      const known = id ?? (await findRegistered())
      key = await sendMember(known, await sendPhoto(known))
      isSaved.value = true
    } catch (cause) {
      if (!isCancelled(cause)) error.value = await explain(cause)
    }
  }

  async function sendPhoto(target: MemberKey | undefined) {
    if (!member.photo) return member.isPhotoRemoved ? { delete_photo: '1' as const } : {}
    percent.value = 0
    isOverlayOpen.value = true
    const photo_upload_id = await upload.upload({
      file: member.photo,
      centerCode: center,
      kind: 'member',
      targetId: target ?? '',
      signal: leaving.signal,
      onProgress: (sent) => (percent.value = sent),
      onPhase: (current) => (phase.value = current),
    })
    phase.value = 'processing'
    return { photo_upload_id }
  }

  async function sendMember(known: MemberKey | undefined, photo: object) {
    const input = { ...member.form, schedules: member.schedules }
    const { schedules, ...form } = id
      ? await edits.layOver(readRecord(), input, inputOf(member.start.data!))
      : input
    const origin = formRequest
      ? { form_request_id: formRequest, form_request_revision: member.start.data?.revision }
      : { prospect_id: prospect }
    const body = memberPayload({ form, schedules, isUpdate: known !== undefined, origin, photo })
    try {
      const answer = await saveMember(center, body, known, leaving.signal)
      return known ?? answer?.id
    } catch (cause) {
      if (statusOf(cause) === 410) upload.clear()
      if (!id && !isCancelled(cause) && failureKind(cause) === 'uncertain') unanswered = { ...form }
      throw cause
    }
  }

  async function readRecord() {
    return inputOf(await readMemberFormStart(member.source, leaving.signal))
  }

  /** Another name in the form by now: another person, who must not replace the first. */
  function isRepeated() {
    return !!unanswered && unanswered.name.trim() === member.form.name.trim()
  }

  async function findRegistered() {
    const sent = unanswered
    if (!sent || !isRepeated()) return (registered = undefined)
    if (registered) return registered
    const { results } = await memberPage({ search: sent.name.trim(), page_size: -1 }, leaving.signal)
    return (registered = results.find((found) => isSamePerson(found, sent))?.id)
  }

  /** Puts the refusal where it belongs in the form and answers its sentence. */
  async function explain(cause: unknown) {
    member.restorePhoto()
    if (formRequest && failureKind(cause) === 'conflict') {
      member.keepRegisteredMember(cause)
      member.start.error = await failureText(cause, REQUEST_CHANGED)
      member.start.data = undefined
      return ''
    }
    member.errors = await memberFieldErrors(cause)
    if (unanswered && failureKind(cause) === 'uncertain') return speak(UNCERTAIN)
    if (isTimeout(cause)) return TOO_SLOW
    const text = await memberFormErrorText(cause, FAILED)
    return text === `이름: ${member.errors.name}` ? '' : text
  }
}

const inputOf = ({ values, schedules }: MemberFormStart) => ({ ...blankMember(), ...values, schedules })

/** Namesakes are common: everything that was sent about the person has to agree. */
const isSamePerson = (found: Member, sent: MemberFormState) =>
  isSavedAs(found, sent, sent.member_id ? [...PERSONAL_FIELDS, 'member_id'] : PERSONAL_FIELDS)
