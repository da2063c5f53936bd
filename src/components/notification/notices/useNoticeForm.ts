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

/**
 * State of the notice form. Before a new notice is posted, its recipients are counted for a confirmation. Corrections of a posted
 * notice are saved without one.
 */
export function useNoticeForm(id: string | undefined) {
  const form = reactive({
    center_scope: 'all' as NoticeDraft['center_scope'],
    center_codes: [] as string[],
    target_roles: PLATFORM_NOTICE_ROLES.map(({ value }) => value) as string[],
    title: '',
    content: '',
    send_push: true,
  })
  /** Identifies the notice, so that the server recognises a repeated request that it has already carried out. */
  const request_key = createRequestId()

  const start = useLoad({
    key: id,
    read: (key, signal) => readPlatformNotice(key, { signal }),
    failure: '알림을 불러오지 못했습니다.',
    showsServerReason: true,
  })
  const isReady = ref(!id)
  watch(start.data, (notice) => {
    if (!notice) return
    fill(notice)
    isReady.value = true
  })

  /** The draft that was checked and whose recipients were counted: exactly this one is saved. */
  const checked = shallowRef<NoticeDraft>()
  const reach = shallowRef<NoticeReach>()
  const refusal = ref('')
  const existingId = ref('')
  /** Merges the edits with a colleague's correction of the same notice. */
  const edits = createRecordEdits<NoticeText>(NOT_SAVED, { title: '제목', content: '내용' })
  /** Drafts whose request got no response: the server may have posted them. */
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

  /** Returns whether the form can be sent; otherwise `error` names the problem. */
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

  /** Saves a correction. A text that wasn't edited is sent back exactly as stored, because older notices are plain text. */
  async function correct(key: string, { title, content }: NoticeText) {
    const present = readPlatformNotice(key)
    const text = await edits.mergeWhole(
      present.then(shownText),
      { title, content },
      shownText(start.data.value!),
    )
    const now = await present
    const isKept = text.content === shownText(now).content
    return changePlatformNotice(key, isKept ? { ...text, content: now.content ?? '' } : text)
  }

  /** `done` receives the notice's id, and whether an earlier request without a response has posted an older version of it. */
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

/** Returns the text as the form shows it. Older notices are plain text. */
function shownText({ title = '', content = '' }: Partial<PlatformNotice>): NoticeText {
  return { title: title.trim(), content: isFormattedNotice(content) ? content : htmlOfText(content) }
}

/** Returns whether a posted notice has the content and the recipients of a draft, as far as the server returns them. */
function holds(answer: Partial<PlatformNotice> | undefined, draft: NoticeDraft) {
  const notice = Object(answer)
  return isSavedAs(notice, Object.fromEntries(Object.entries(draft).filter(([field]) => field in notice)))
}

/** Returns whether a text has neither words nor pictures. */
const isEmpty = (html: string) =>
  !/<img\b/i.test(html) &&
  !html
    .replace(/<[^>]*>/g, '')
    .replace(/&nbsp;/g, ' ')
    .trim()
