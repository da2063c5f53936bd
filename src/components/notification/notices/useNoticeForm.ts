import { computed, reactive, ref, shallowRef, watch } from 'vue'
import {
  changePlatformNotice,
  createPlatformNotice,
  previewPlatformNotice,
  readPlatformNotice,
  type NoticeDraft,
  type NoticeReach,
  type NoticeText,
  type PlatformNotice,
} from '@/api/platformNotices'
import { createRecordEdits } from '@/composables/recordEdits'
import { useLoad } from '@/composables/useLoad'
import { useWrite } from '@/composables/useWrite'
import { failureKind, UNCERTAIN_BUT_REPEATABLE } from '@/core/errors'
import { answerFields } from '@/core/refusal'
import { isSavedAs } from '@/utils/isSavedAs'
import { htmlOfText } from '@/utils/plainText'
import { isFormattedNotice, PLATFORM_NOTICE_ROLES, resolveNoticeTargetRoles } from '@/utils/platformNotice'
import { createRequestId } from '@/utils/requestIdentity'

const NOT_PREVIEWED = '발송 대상을 확인하지 못했습니다.'
const NOT_SAVED = '저장하지 못했습니다. 입력 내용은 유지됩니다.'

/** A new notice: written, counted, sent. Or the text of one that was posted, which is saved at once. */
export function useNoticeForm(id: string | undefined) {
  const form = reactive({
    center_scope: 'all' as NoticeDraft['center_scope'],
    center_codes: [] as string[],
    target_roles: PLATFORM_NOTICE_ROLES.map(({ value }) => value) as string[],
    title: '',
    content: '',
    send_push: true,
  })
  /** By it the server knows a notice again that it has posted already, whatever has become of its answer. */
  const request_key = createRequestId()

  const start = useLoad({
    key: id,
    read: (key, signal) => readPlatformNotice(key, { signal }),
    failure: '알림을 불러오지 못했습니다.',
    tellsReason: true,
  })
  const isReady = ref(!id)
  watch(start.data, (notice) => {
    if (!notice) return
    fill(notice)
    isReady.value = true
  })

  /** As it was checked, and counted: exactly this is saved. */
  const checked = shallowRef<NoticeDraft>()
  const reach = shallowRef<NoticeReach>()
  const refusal = ref('')
  const existingId = ref('')
  /** A colleague may correct the same notice meanwhile. */
  const edits = createRecordEdits<NoticeText>(NOT_SAVED, { title: '제목', content: '내용' })
  /** What the server may have posted without saying so. */
  const unclear: NoticeDraft[] = []

  const preview = useWrite(NOT_PREVIEWED, { uncertain: NOT_PREVIEWED })
  const save = useWrite(NOT_SAVED, {
    uncertain: UNCERTAIN_BUT_REPEATABLE,
  })

  return {
    form,
    start,
    isReady,
    checked,
    reach,
    existingId,
    isBusy: computed(() => preview.busy.value || save.busy.value),
    isSaving: save.busy,
    saveError: save.error,
    error: computed(() => refusal.value || preview.error.value || save.error.value),
    check,
    count,
    store,
  }

  function fill(notice: PlatformNotice) {
    const { center_scope = 'all', center_codes = [], send_push = false } = notice
    const target_roles = resolveNoticeTargetRoles(notice)
    Object.assign(form, { center_scope, center_codes, target_roles, ...shownText(notice), send_push })
  }

  /** Whether the form can be sent; otherwise `error` says what is missing. */
  function check() {
    preview.reset()
    save.reset()
    refusal.value = problemOf()
    if (refusal.value) return false
    const { center_scope, center_codes, target_roles } = form
    checked.value = {
      ...form,
      title: form.title.trim(),
      request_key,
      center_codes: center_scope === 'selected' ? [...center_codes] : [],
      target_roles: [...target_roles],
    }
    return true
  }

  function problemOf() {
    const { title, content, center_scope, center_codes, target_roles } = form
    if (!title.trim()) return '제목을 입력해 주세요.'
    if (isEmpty(content)) return '내용을 입력해 주세요.'
    const isForNobody = !target_roles.length || (center_scope === 'selected' && !center_codes.length)
    return !id && isForNobody ? '기관과 받는 대상을 선택해 주세요.' : ''
  }

  function count(done: () => unknown) {
    return preview.run(
      () => previewPlatformNotice(checked.value!),
      (answer) => {
        reach.value = answer
        done()
      },
    )
  }

  /** What wasn't edited goes back as the notice has it by now, also its plain text. */
  async function correct(key: string, { title, content }: NoticeText) {
    const present = readPlatformNotice(key)
    const text = await edits.layOver(
      present.then(shownText),
      { title, content },
      shownText(start.data.value!),
    )
    const now = await present
    const isKept = text.content === shownText(now).content
    return changePlatformNotice(key, isKept ? { ...text, content: now.content ?? '' } : text)
  }

  /** `done` hears the notice's id, and whether an earlier attempt had posted it otherwise. */
  function store(done: (id: string | number | undefined, isOlder: boolean) => unknown) {
    const sent = checked.value!
    existingId.value = ''
    return save.run(
      () => (id ? correct(id, sent) : createPlatformNotice(sent)).catch(note),
      (answer) => {
        const isOlder = unclear.some((draft) => holds(answer, draft)) && !holds(answer, sent)
        return done(answer?.id ?? id, isOlder)
      },
    )

    function note(cause: unknown): never {
      const { existing_notice_id } = answerFields(cause)
      const kind = failureKind(cause)
      if (kind === 'conflict' && /^[1-9]\d*$/.test(String(existing_notice_id)))
        existingId.value = String(existing_notice_id)
      if (!id && kind === 'uncertain') unclear.push(sent)
      throw cause
    }
  }
}

/** As the form has them: older notices are plain text. */
function shownText({ title = '', content = '' }: Partial<PlatformNotice>): NoticeText {
  return { title: title.trim(), content: isFormattedNotice(content) ? content : htmlOfText(content) }
}

/** Whether a posted notice says what a draft does, and to the same people, as far as the server tells. */
function holds(answer: Partial<PlatformNotice> | undefined, draft: NoticeDraft) {
  const notice = Object(answer)
  return isSavedAs(notice, Object.fromEntries(Object.entries(draft).filter(([field]) => field in notice)))
}

/** A picture alone is something to read, blanks are not. */
const isEmpty = (html: string) =>
  !/<img\b/i.test(html) &&
  !html
    .replace(/<[^>]*>/g, '')
    .replace(/&nbsp;/g, ' ')
    .trim()
