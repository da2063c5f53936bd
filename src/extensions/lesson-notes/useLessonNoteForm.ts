/*
 * Prepares, checks and saves the form of a lesson note. `source` loads the options with either the
 * note or the beginning of a new one, and `begin` turns the result into form values. `record` runs
 * saving and reading, with `bodyOf` building the request from the form, `id` and `revision`. These
 * two variables decide which note a request addresses and whether it creates or changes it, so
 * they must change together with the form.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { useCenter } from '@/composables/useCenter'
import { useLoad } from '@/composables/useLoad'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { ClientError } from '@/utils/clientError'
import { listOf } from '@/utils/listOf'
import { createRequestId } from '@/utils/requestIdentity'
import { queryValue } from '@/utils/queryValue'
import type { ListedMember } from '../shared/listedMember'
import { createSavesInOrder } from '@/composables/savesInOrder'
import { useLessonPreselection } from '../shared/useLessonPreselection'
import { useRecordForm } from '../shared/useRecordForm'
import { lessonNotesApi as api, type NoteBody } from './api'
import {
  parsePracticeMinutes,
  pickLessonNoteTexts,
  type LessonNote,
  type LessonNoteOptions,
  type LinkedWork,
} from './records'

export const MOST_WORKS = 10
/**
 * The minutes are a text here, as typed, unlike the number or `null` in a stored note.
 * `changeMember` uses these values to clear the form.
 */
const NO_TEXTS = { ...pickLessonNoteTexts({}), practice_content: '', practice_minutes: '' }
type NoteValues = typeof NO_TEXTS & {
  lessonIds: number[]
  member?: ListedMember
  date: string
  works: LinkedWork[]
}

/** Form of a new or existing note. A new one can start with the texts of the member's earlier note. */
export function useLessonNoteForm(noteId?: string) {
  const code = useCenter()
  const route = useRoute()
  const memberText = useMemberTitleText()
  const isNew = !noteId
  // A new note gets its id before the first request, so repeating a request without a response
  // addresses the same note.
  let id = noteId ?? createRequestId()

  const form = ref<NoteValues>()
  const options = shallowRef<LessonNoteOptions>()
  const unavailable = ref(0)
  const showsPractice = ref(false)
  /** Id of the earlier note whose texts were copied. */
  const takenFrom = ref('')
  // 0 makes `api.save` create the note. `saves` sets the stored revision after each save, so the
  // next one becomes a change.
  let revision = 0

  const source = useLoad({
    key: [id, isNew && queryValue(route.query, 'member'), isNew && queryValue(route.query, 'from')],
    // Without the right to manage notes, only the options are loaded.
    read: async (_key, signal) => {
      const answered = await api.options(code, signal)
      if (!answered.can_manage) return { options: answered }
      if (!isNew) return { options: answered, note: await api.note(code, id, signal) }
      return { options: answered, ...(await readBeginning(signal)) }
    },
    failure: '수업 기록을 불러오지 못했습니다. 다시 시도해 주세요.',
    showsServerReason: true,
  })
  const saves = createSavesInOrder({
    send: (body: NoteBody) => api.save(code, body),
    follow: (stored) => void (revision = stored.revision),
  })
  // `null` means that nothing was entered and is valid; `undefined` marks an invalid text, such as
  // '1.5'.
  const minutes = computed(() => parsePracticeMinutes(form.value?.practice_minutes))
  const problems = computed(() => ({
    member: form.value?.member ? '' : memberText('회원을 선택해 주세요.'),
    date: form.value?.date ? '' : '날짜를 선택해 주세요.',
    content: form.value?.content.trim() ? '' : '오늘 배운 내용을 입력해 주세요.',
    practice_minutes: minutes.value === undefined ? '0~1,440분 사이의 정수로 입력해 주세요.' : '',
  }))
  const record = useRecordForm<LessonNote>({
    failure: '처리하지 못했습니다. 다시 시도해 주세요.',
    source: form,
    ready: () => !!form.value,
    // An error in the minutes opens the practice section, where it would otherwise stay hidden.
    isComplete() {
      if (problems.value.practice_minutes) showsPractice.value = true
      return !Object.values(problems.value).some(Boolean)
    },
    save: () => saves.save(bodyOf),
    lessonIds: () => form.value?.lessonIds ?? [],
    page: (saved) => ({
      name: 'LessonNoteDetail',
      params: { code, noteId: saved.id },
      // The address may still name the member who was chosen first.
      query: route.query.member ? { member: String(saved.member.id) } : {},
    }),
    // A getter, because the member may change while the form is open.
    get back() {
      return isNew
        ? {
            name: 'LessonNotes',
            params: { code },
            query: form.value?.member ? { member: String(form.value.member.id) } : {},
          }
        : { name: 'LessonNoteDetail', params: { code, noteId: id } }
    },
  })
  // `immediate` may call `begin` at once, which uses `saves` and `record`, so both must be set up
  // above.
  watch(source.data, (loaded) => loaded && begin(loaded), { immediate: true, flush: 'sync' })

  return {
    code,
    isNew,
    id,
    source,
    options,
    form,
    unavailable,
    showsPractice,
    takenFrom,
    problems: computed(() =>
      record.isChecked ? problems.value : { member: '', date: '', content: '', practice_minutes: '' },
    ),
    record,
    /** The lesson field's automatic choice doesn't count as an edit. */
    initialized: useLessonPreselection(form, ({ lessonIds, ...values }) => values, record.markUnedited),
    /** A colleague has saved a newer version, which saving would overwrite. */
    isOutdated: computed(() => !isNew && record.problem === 'conflict'),
    changeMember,
    readEarlier,
    takeTexts,
    // Replaces the whole form, including unsaved edits, and takes over the newer revision.
    readLatest: () =>
      record.run(
        () => api.note(code, id),
        (note) => begin({ options: options.value!, note }),
      ),
  }

  async function readBeginning(signal: AbortSignal) {
    const [wanted, from] = [queryValue(route.query, 'member'), queryValue(route.query, 'from')]
    const [people, earlier] = await Promise.all([
      wanted ? api.members(code, { member: wanted }, signal) : undefined,
      from ? api.note(code, from, signal) : undefined,
    ])
    // An answer without people is an error, not a form without a member.
    const found = people && listOf<ListedMember>(people)[0]
    if (people && !found) throw new ClientError(memberText('선택한 회원을 찾을 수 없습니다.'))
    // Compared as texts, so that 12 and '12' are the same id.
    if (found && earlier && String(found.id) !== String(earlier.member.id))
      throw new ClientError(memberText('선택한 회원과 이전 기록의 회원이 다릅니다.'))
    // With only an earlier note in the address, its member is used.
    return { earlier, member: found ?? earlier?.member }
  }

  function begin(loaded: {
    options: LessonNoteOptions
    note?: LessonNote
    earlier?: LessonNote
    member?: ListedMember
  }) {
    const { note, earlier } = loaded
    options.value = loaded.options
    revision = note?.revision ?? 0
    unavailable.value = note?.unavailable_work_count ?? 0
    takenFrom.value = earlier?.date ?? ''
    const { practice_content = '', practice_minutes, works = [] } = note ?? {}
    // A stored note comes first, then the earlier one, then empty values. From an earlier note
    // only the texts are copied; the date is today's, and practice and works start empty.
    form.value = {
      ...pickLessonNoteTexts(note ?? earlier ?? {}),
      lessonIds: note?.lesson_ids ?? [],
      member: note?.member ?? loaded.member,
      date: note?.date ?? loaded.options.today,
      works,
      practice_content,
      practice_minutes: String(practice_minutes ?? ''),
    }
    // 0 minutes is an entry and opens the section, so the check is against `null`, not for a
    // truthy number.
    showsPractice.value =
      !!practice_content || practice_minutes != null || !!works.length || unavailable.value > 0
    // Saves of the previous contents no longer count. The form is marked unedited last, once all
    // its values are in place.
    saves.forget()
    record.markUnedited()
  }

  // Runs only after `isComplete` has passed, so the member is present and the minutes are valid.
  // `texts` still contains the minutes as text, so the number must come after it. Works are left
  // out if portfolios are disabled.
  function bodyOf(): NoteBody {
    const { lessonIds, member, works, date, ...texts } = form.value!
    return {
      id,
      lesson_ids: lessonIds,
      member_id: member!.id,
      ...texts,
      date,
      practice_minutes: minutes.value ?? null,
      expected_revision: revision,
      ...(options.value?.portfolios_enabled && { work_ids: works.map((work) => work.id) }),
    }
  }

  /**
   * Starts a new note for another member and clears the texts. The previous one may have been saved by a request without a
   * response, so the new one gets its own id.
   */
  function changeMember(member?: ListedMember) {
    // The first choice of a member keeps the texts already typed as well as the id; only a change
    // from one member to another starts anew.
    if (form.value!.member) {
      id = createRequestId()
      revision = 0
      saves.forget()
      record.forgetAttempt()
      // Date and lessons stay. The empty list of works is made here, so forms don't share one
      // array.
      Object.assign(form.value!, NO_TEXTS, { works: [] })
      unavailable.value = 0
      takenFrom.value = ''
      showsPractice.value = false
    }
    form.value!.member = member
  }

  /** Loads the whole note: the rows of the picker have shortened texts. */
  async function readEarlier(earlierId: string) {
    // Stays `undefined` if loading fails or the note belongs to someone else, so the caller must
    // check the result.
    let found: LessonNote | undefined
    await record.run(
      async () => {
        const earlier = await api.note(code, earlierId)
        // The member is read after the request, so a change made in the meantime is noticed.
        if (String(earlier.member.id) !== String(form.value!.member?.id))
          throw new ClientError(memberText('같은 회원의 기록을 선택해 주세요.'))
        return earlier
      },
      (earlier) => (found = earlier),
    )
    return found
  }

  // Overwrites all four texts, even with empty ones, and leaves practice and works as they are.
  function takeTexts(earlier: LessonNote) {
    Object.assign(form.value!, pickLessonNoteTexts(earlier))
    takenFrom.value = earlier.date
  }
}
