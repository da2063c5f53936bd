import { onScopeDispose, reactive, ref } from 'vue'
import {
  changeMember,
  createMember,
  listMembers,
  readMember,
  type Member,
  type MemberKey,
  type MemberLessonSchedule,
} from '@/api/members'
import { createPhotoDirectUpload } from '@/composables/useDirectUpload'
import { createRecordEdits } from '@/composables/recordEdits'
import { useCreation } from '@/composables/useCreation'
import { useWrite } from '@/composables/useWrite'
import { apiClient } from '@/core/apiClient'
import { failureKind, failureText, isCancelled, isTimeout, statusOf, UNCERTAIN_IN_LIST } from '@/core/errors'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { isSavedAs } from '@/utils/isSavedAs'
import { describeScheduleDays } from '../lessonSchedules'
import { memberFieldErrors, memberFormErrorText } from './memberFormErrors'
import { readMemberFormStart, type MemberFormStart } from './memberFormSource'
import { blankMember, memberPayload, memberValues, type MemberFormState } from './memberFormState'
import type { MemberForm } from './useMemberForm'

const FAILED = '저장 중 문제가 발생했습니다.'
const TOO_SLOW = '사진 업로드 처리 시간이 길어져 요청이 종료되었습니다. 다시 시도해 주세요.'
const REQUEST_CHANGED = '신청서 상태가 변경되었습니다. 원본을 다시 확인해 주세요.'
const UNCERTAIN = '저장 결과를 확인하지 못했습니다. 회원 목록에서 등록 여부를 확인해 주세요.'

interface SaveOptions {
  /** The user's list holds every member, so that a registration can be looked up there. */
  seesAllMembers: () => boolean
  saved: (key: MemberKey | undefined) => void
  /** Leads to a member whom an earlier attempt registered. */
  show: (member: Member, isComplete: boolean) => void
}

/** Saves the member form: the photo first, then the record. */
export function useMemberFormSave(member: MemberForm, { seesAllMembers, saved, show }: SaveOptions) {
  const { center, id, formRequest, prospect } = member.source
  const speak = useMemberTitleText()
  const upload = createPhotoDirectUpload(apiClient)
  const { busy, run } = useWrite(FAILED)
  const error = ref('')
  const phase = ref<'idle' | 'preparing' | 'upload' | 'processing'>('idle')
  const percent = ref(0)
  const isOverlayOpen = ref(false)
  /** Stays true: nothing is saved a second time while the next screen opens. */
  const isSaved = ref(false)
  const edits = createRecordEdits<ReturnType<typeof inputOf>>(FAILED)
  let key: MemberKey | undefined
  /** The record was sent, and nobody knows what became of it. */
  let isUnclear = false
  const leaving = new AbortController()
  onScopeDispose(() => leaving.abort())
  const { create, CreationDialog } = useCreation({
    find: findNamesakes,
    valuesOf: storedValues,
    show,
    repeat: submit,
  })

  return reactive({ busy, error, phase, percent, isOverlayOpen, isSaved, CreationDialog, submit, finish })

  async function submit() {
    if (busy.value || isSaved.value) return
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
    isUnclear = false
    try {
      key = id
        ? await sendMember(await sendPhoto())
        : await create(sentValues(member.form, member.schedules, !!member.photo), sendMember, sendPhoto)
      isSaved.value = true
    } catch (cause) {
      if (!isCancelled(cause)) error.value = await explain(cause)
    }
  }

  async function sendPhoto(): Promise<object> {
    if (!member.photo) return member.isPhotoRemoved ? { delete_photo: '1' as const } : {}
    percent.value = 0
    isOverlayOpen.value = true
    const photo_upload_id = await upload.upload({
      file: member.photo,
      centerCode: center,
      kind: 'member',
      targetId: id ?? '',
      signal: leaving.signal,
      onProgress: (sent) => (percent.value = sent),
      onPhase: (current) => (phase.value = current),
    })
    phase.value = 'processing'
    return { photo_upload_id }
  }

  async function sendMember(photo: object) {
    const input = { ...member.form, schedules: member.schedules }
    const { schedules, ...form } = id
      ? await edits.layOver(readRecord(), input, inputOf(member.start.data!))
      : input
    const origin = formRequest
      ? { form_request_id: formRequest, form_request_revision: member.start.data?.revision }
      : { prospect_id: prospect }
    const body = memberPayload({ form, schedules, isUpdate: !!id, origin, photo })
    try {
      const answer = id
        ? await changeMember(center, id, body, leaving.signal)
        : await createMember(center, body, leaving.signal)
      return id ?? answer?.id
    } catch (cause) {
      if (statusOf(cause) === 410) upload.clear()
      isUnclear = failureKind(cause) === 'uncertain'
      throw cause
    }
  }

  async function readRecord() {
    return inputOf(await readMemberFormStart(member.source, leaving.signal))
  }

  async function findNamesakes({ name, tel }: SentMember) {
    if (!seesAllMembers()) return undefined
    const { results } = await listMembers(center, { search: name.trim(), page_size: -1 }, leaving.signal)
    const alike = results.filter((found) => isSavedAs(found, { name, tel }))
    return Promise.all(alike.map((found) => readMember(center, found.id, leaving.signal)))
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
    if (isUnclear && !(id && isTimeout(cause))) return id ? UNCERTAIN_IN_LIST : speak(UNCERTAIN)
    if (isTimeout(cause)) return TOO_SLOW
    const text = await memberFormErrorText(cause, FAILED)
    return text === `이름: ${member.errors.name}` ? '' : text
  }
}

const inputOf = ({ values, schedules }: MemberFormStart) => ({ ...blankMember(), ...values, schedules })

/** All that a registration says about a person. */
const sentValues = (
  { member_id, photo_url: _stored, ...values }: MemberFormState,
  schedules: MemberLessonSchedule[],
  hasPhoto: boolean,
) => ({
  ...values,
  // Without one the server gives the next number.
  member_id: member_id || undefined,
  lessons: schedules.map((entry) => `${entry.lesson_id} ${describeScheduleDays(entry)}`),
  hasPhoto,
})
type SentMember = ReturnType<typeof sentValues>

const storedValues = (found: Member) =>
  sentValues(
    { ...blankMember(), ...memberValues(found) },
    found.lesson_schedules ?? [],
    !!(found.photo_url || found.photo),
  )
