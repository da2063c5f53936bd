import { computed, nextTick, reactive, ref, watch } from 'vue'
import { readLesson } from '@/api/lessons'
import type { MemberLessonSchedule } from '@/api/members'
import { blankMember, type MemberFormState } from '@/components/shared/person-form/memberFormState'
import { usePersonForm } from '@/components/shared/person-form/usePersonForm'
import { useLoad } from '@/composables/useLoad'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { useNotifications } from '@/core/overlay/notifications'
import { currentAccount } from '@/core/session/authSession'
import { useUserStore } from '@/core/session/userStore'
import { answerFields } from '@/core/refusal'
import { takeMemberDraft } from '@/utils/memberDraft'
import { editedFields, mergeEdits } from '@/utils/edits'
import { formatPhoneNumber } from '@/utils/phone'
import { readMemberFormStart, type MemberFormSource } from './memberFormSource'

export type MemberForm = ReturnType<typeof useMemberForm>

const LESSON_REFUSED = '연결할 수업을 확인할 수 없습니다.'
const LESSON_FAILED = '연결할 수업을 불러오지 못했습니다. 수업이 삭제되었거나 조회 권한이 없을 수 있습니다.'

/** The input of one member's form, and the data that must load before it can be saved. */
export function useMemberForm(source: MemberFormSource) {
  const { center, id, formRequest, prospect, lessonId } = source
  const notifications = useNotifications()
  const memberText = useMemberTitleText()
  const user = useUserStore()

  const form = reactive(blankMember())
  /** The form's values before the user edited them. */
  let filled = blankMember()
  const schedules = ref<MemberLessonSchedule[]>([])
  const person = usePersonForm(form, { center, kind: 'member', isEdit: !!id })
  const { tags, hasAskedTags } = person
  /** The member that was already registered from this application form. */
  const registeredMember = ref('')

  const start = useLoad({
    key: id || formRequest || prospect || null,
    read: readStart,
    failure: formRequest ? '신청서를 불러오지 못했습니다. 다시 시도해 주세요.' : unread(),
    showsServerReason: true,
  })
  const lesson = useLoad({
    // Load it again for another account, which may see other lessons.
    key: () => (lessonId && [lessonId, user.role, currentAccount()].join()) || null,
    read: readLinkedLesson,
    failure: LESSON_FAILED,
  })
  const lessonError = computed(
    () => (source.isLessonRefused && LESSON_REFUSED) || (lesson.error.value && LESSON_FAILED),
  )
  const isLessonChosen = computed(() =>
    schedules.value.some((entry) => String(entry.lesson_id) === String(lesson.data.value?.id)),
  )

  const isMemberMissing = computed(() => !!id && !start.data.value)
  /** Whether the form has been filled with the loaded values. Later changes are the user's. */
  const ready = computed(() => hasAskedTags.value && !start.loading.value && !isMemberMissing.value)
  /** Whether data that saving needs is missing or still loading. */
  const isIncomplete = computed(
    () =>
      !ready.value ||
      tags.loading.value ||
      !!tags.error.value ||
      lesson.loading.value ||
      person.isPhotoEdited.value ||
      ((!!formRequest || !!prospect) && !start.data.value),
  )

  watch(start.data, (data) => data && fill(data.values, data.schedules), { flush: 'sync' })
  watch(start.error, (text) => {
    if (text && !formRequest) notifications.error(unread())
  })
  watch(
    ready,
    (isReady) => {
      if (!isReady) return
      if (id) person.dropDeletedTags()
      void applyDraft()
    },
    { flush: 'sync' },
  )

  return reactive({
    ...person,
    source,
    schedules,
    registeredMember,
    start,
    lesson,
    lessonError,
    isLessonChosen,
    isMemberMissing,
    ready,
    isIncomplete,
    keepRegisteredMember,
  })

  function unread() {
    return memberText(id ? '회원 정보를 불러오지 못했습니다.' : '예비 회원 정보를 불러오지 못했습니다.')
  }

  async function readStart(_key: unknown, signal: AbortSignal) {
    registeredMember.value = ''
    try {
      return await readMemberFormStart(source, signal)
    } catch (error) {
      if (formRequest && !signal.aborted) keepRegisteredMember(error)
      throw error
    }
  }

  function keepRegisteredMember(error: unknown) {
    registeredMember.value = String(answerFields(error).member_id ?? '')
  }

  async function readLinkedLesson(_key: unknown, signal: AbortSignal) {
    const answer = await readLesson(center, lessonId, signal)
    if (String(answer.id) !== lessonId) throw new Error('Another lesson')
    return answer
  }

  /** Fills the form. When an application is loaded again, the user's edits stay. */
  function fill(values: Partial<MemberFormState>, lessons: MemberLessonSchedule[]) {
    const edited = editedFields({ ...form }, filled)
    filled = { ...blankMember(), ...values }
    Object.assign(form, mergeEdits(filled, { ...form }, edited))
    if (id) schedules.value = lessons
  }

  /**
   * Fills in a draft after the form's saved state was noted, so that leaving the page asks before the draft
   * is lost.
   */
  async function applyDraft() {
    const account = currentAccount()
    const draft = source.draft && account && takeMemberDraft(source.draft, center, account)
    if (!draft) return
    await nextTick()
    await nextTick()
    if (currentAccount() !== account) return
    Object.assign(form, draft, draft.tel && { tel: formatPhoneNumber(draft.tel) })
  }
}
