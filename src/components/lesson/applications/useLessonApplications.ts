import { computed, reactive, ref, watch } from 'vue'
import { registrationStatusLabels } from '@/api/lessonApplicationHelpers'
import { lessonApplications, type LessonRegistration } from '@/api/lessonApplications'
import { useDistinctNames } from '@/composables/useDistinctNames'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { isAsking, useAsk } from '@/core/overlay/ask'
import { useNotifications } from '@/core/overlay/notifications'
import { readIfPossible } from '@/core/readIfPossible'
import { ClientError } from '@/utils/clientError'
import { sameKey } from '@/utils/sameKey'
import { useSignUpHours } from '../useSignUpHours'
import type { admissionNotes } from './registrationRules'

/** Confirmation shown before a change is sent. */
interface RegistrationQuestion {
  title: string
  message: string | (() => string)
  confirmText: string
  type?: 'primary' | 'warning'
  task: () => unknown
}
/** Where an error is shown: in the part that the user was working in. */
type ErrorPlace = 'page' | 'registration' | 'review'

export type LessonApplicationsState = ReturnType<typeof useLessonApplications>

/**
 * Loads the sign-ups of one lesson for members or staff, asks for confirmation and sends changes. Create it again for another
 * lesson.
 */
export function useLessonApplications(center: string, lessonId: string) {
  const notify = useNotifications()
  const {
    data,
    loading,
    error: loadError,
    reload,
    refresh,
  } = useLoad({
    key: lessonId,
    read,
    failure: '수업 정보를 불러오지 못했습니다.',
    showsServerReason: true,
  })
  const dialogs = reactive({ info: false, registration: false, history: false, review: false })
  const place = ref<ErrorPlace>('page')
  const write = useWrite('요청을 처리하지 못했습니다. 다시 시도해 주세요.', {
    uncertain: '처리 결과를 확인하지 못했습니다. 현재 신청 상태를 확인해 주세요.',
    // The result is unknown, or a colleague was faster: load the current state.
    tell: reload,
  })
  const busy = computed(() => write.busy.value || loading.value)
  const isReady = computed(() => !busy.value && !loadError.value)

  const ask = useAsk()
  const distinctName = useDistinctNames(
    () => data.value?.registrations,
    ({ member_id: id, member_name: name }) => ({ id, name }),
  )

  // Don't refresh the data while the user is deciding in a dialog.
  const isAtRest = () => !busy.value && !isAsking() && !Object.values(dialogs).includes(true)
  useSignUpHours(
    () => (data.value ? [data.value.lesson] : []),
    () => isAtRest() && refresh(),
  )
  watch(loadError, (text) => {
    if (!text) return
    data.value = undefined
    closeDialogs()
  })

  return {
    center,
    lessonId,
    data,
    lesson: computed(() => data.value?.lesson),
    members: computed(() => data.value?.members ?? []),
    registrations: computed(() => data.value?.registrations ?? []),
    loadError,
    reload,
    loading,
    busy,
    dialogs,
    open,
    closeDialogs,
    forgetInputError,
    /** Returns the member's name, distinguished from others of the same name. */
    distinctName,
    withdrawQuestion: ask.withdraw,
    askRegistrationConfirm,
    runRegistrationAction,
    readCurrent,
    readSignUps,
    checkSignUp,
    errorAt: (where: ErrorPlace) => (place.value === where ? write.error.value : ''),
    error: write.error,
  }

  async function read(id: string, signal: AbortSignal) {
    const [lesson, { members = [] }] = await Promise.all([
      lessonApplications.detail(center, id, signal),
      lessonApplications.options(center, signal),
    ])
    const registrations = lesson.can_attend ? await lessonApplications.registrations(center, id, signal) : []
    return { lesson, members, registrations }
  }

  /** Loads the lesson's current state, to show changes since the page was opened before a member signs up. */
  function readCurrent() {
    return readIfPossible((signal) => lessonApplications.detail(center, lessonId, signal))
  }

  /** Loads the current sign-ups of all members, which only staff may see. */
  async function readSignUps() {
    if (!data.value?.lesson.can_attend) return
    return readIfPossible((signal) => lessonApplications.registrations(center, lessonId, signal))
  }

  /**
   * Throws if a sign-up has changed since it was loaded, so that a colleague's decision isn't overwritten. Also throws if
   * `notesOf` returns warnings for the current state.
   */
  async function checkSignUp(
    { id, member_name, status }: LessonRegistration,
    notesOf?: typeof admissionNotes,
  ) {
    const isStaff = data.value?.lesson.can_attend
    const [view, listed] = await Promise.all([isStaff && !notesOf ? undefined : readCurrent(), readSignUps()])
    const rows = isStaff ? listed : view?.my_registrations
    if (!rows) return
    const now = rows.find((row) => sameKey(row.id, id))
    const again = '현재 상태를 확인한 뒤 다시 진행해 주세요.'
    if (now?.status !== status) {
      const label = now ? registrationStatusLabels[now.status] : '삭제됨'
      throw new ClientError(`${member_name} 님의 신청이 그사이 바뀌었습니다(${label}). ${again}`)
    }
    const notes = view && notesOf ? notesOf(view, rows, now) : []
    if (notes.length) throw new ClientError(`${notes.join(' ')} ${again}`)
  }

  /** Opens a dialog without the error of its last use. */
  function open(name: keyof typeof dialogs) {
    if (!isReady.value) return
    forgetInputError()
    dialogs[name] = true
  }

  /** Clears a dialog's error when another member or row is chosen. */
  function forgetInputError() {
    if (place.value !== 'page') write.reset()
  }

  /** Closes all dialogs. An error shown in one of them moves to the page. */
  function closeDialogs() {
    if (dialogs.review || dialogs.registration) place.value = 'page'
    Object.assign(dialogs, { info: false, registration: false, history: false, review: false })
    ask.withdraw()
  }

  async function askRegistrationConfirm({ task, ...question }: RegistrationQuestion) {
    if (isReady.value && (await ask(question)) && isReady.value) await task()
  }

  /** `done` runs before the sign-ups are loaded again. */
  async function runRegistrationAction(
    request: () => Promise<unknown>,
    success: string,
    { done, kind = 'action' }: { done?: () => unknown; kind?: 'action' | 'registration' } = {},
  ) {
    if (!isReady.value) return
    const isRegistration = kind === 'registration' || dialogs.registration
    place.value = dialogs.review ? 'review' : isRegistration ? 'registration' : 'page'
    await write.run(request, async () => {
      done?.()
      notify.success(success)
      await reload()
    })
  }
}
