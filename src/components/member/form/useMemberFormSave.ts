import { keptPlaceText } from '@/api/lessonApplicationHelpers'
import {
  changeMember,
  changeMembers,
  createMember,
  listMembers,
  readMember,
  type Member,
  type MemberKey,
  type MemberLessonSchedule,
} from '@/api/members'
import { askForNamesakes } from '@/components/shared/person-form/askForNamesakes'
import {
  blankMember,
  memberPayload,
  memberValues,
  type MemberFormState,
} from '@/components/shared/person-form/memberFormState'
import {
  checkNewNumber,
  SAVE_FAILED,
  usePersonSave,
  type SentPhoto,
} from '@/components/shared/person-form/usePersonSave'
import { createRecordEdits } from '@/composables/recordEdits'
import { isConflict } from '@/core/errors'
import { useAsk } from '@/core/overlay/ask'
import { useNotifications } from '@/core/overlay/notifications'
import { readIfPossible } from '@/core/readIfPossible'
import { readRefusal } from '@/core/refusal'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { briefNames } from '@/utils/briefNames'
import { isSavedAs } from '@/utils/isSavedAs'
import { sameKey } from '@/utils/sameKey'
import { describeScheduleDays } from '../lessonSchedules'
import { readKeptPlaces } from './keptPlaces'
import { MEMBER_FIELD_LABELS } from './memberFieldLabels'
import { readMemberFormStart } from './memberFormSource'
import type { MemberForm } from './useMemberForm'

const REQUEST_CHANGED = '신청서 상태가 변경되었습니다. 원본을 다시 확인해 주세요.'
const READMIT = '다시 다니는 사람은 예전 기록에서 상태를 이용중으로 바꿔 주세요.'
const CONNECT = '같은 사람이면 ‘신청서 보기’에서 예전 기록과 연결해 주세요.'
const UNCHECKED =
  '이미 있는 회원인지는 확인하지 못했습니다. 예전에 다녔던 사람이면 회원 목록에서 예전 기록을 찾아 주세요.'
const UNCERTAIN = '저장 결과를 확인하지 못했습니다. 회원 목록에서 등록 여부를 확인해 주세요.'

interface SaveOptions {
  /** Whether the user's list holds all members, so that an existing registration can be found there. */
  seesAllMembers: () => boolean
  seesAllLessons: () => boolean
  /** `note` says that nobody could look for an earlier registration. */
  saved: (key: MemberKey | undefined, note: string) => unknown
  /** Opens the member whom an earlier request without a response has registered. */
  show: (member: Member, isComplete: boolean) => void
}

/** Saves the member form with its lessons, and marks the application or prospect as registered. */
export function useMemberFormSave(
  member: MemberForm,
  { seesAllMembers, seesAllLessons, saved, show }: SaveOptions,
) {
  const { center, id, formRequest, prospect } = member.source
  const memberText = useMemberTitleText()
  const ask = useAsk()
  const notifications = useNotifications()
  const edits = createRecordEdits<Input>(SAVE_FAILED, (field) =>
    String(field).startsWith(LESSON) ? '수강 수업' : MEMBER_FIELD_LABELS[field],
  )

  /** Whether the user has agreed that lessons hidden from the form will be removed. */
  let hasConfirmed = false
  let note = ''

  return usePersonSave<SentMember, Member>(member, {
    center,
    kind: 'member',
    id,
    labels: {
      ...MEMBER_FIELD_LABELS,
      get lesson_schedules() {
        return lessonsLabel(member.schedules)
      },
    },
    uncertain: () => memberText(UNCERTAIN),
    check: () => checkNewNumber('member_id', memberText('회원번호'), id ? '' : member.form.member_id),
    send,
    sentValues: () => sentValues(member.form, member.schedules, !!member.photo),
    storedValues,
    findNamesakes,
    isMeant,
    saved: (key) => saved(key, note),
    show,
    takeRefusal,
  })

  async function send(photo: SentPhoto, signal: AbortSignal) {
    const { form, schedules } = id || prospect ? await mergeWhole(signal) : member
    const origin = formRequest
      ? { form_request_id: formRequest, form_request_revision: member.start.data?.revision }
      : { prospect_id: prospect }
    const body = memberPayload({ form, schedules, isUpdate: !!id, origin, photo })
    if (!id) return (await createMember(center, body, signal))?.id
    await changeMember(center, id, body, signal)
    if (schedules) void tellKeptPlaces(schedules)
    return id
  }

  /** Tells which places the member still holds in lessons that were removed here. */
  async function tellKeptPlaces(staying: MemberLessonSchedule[]) {
    const isLeft = ({ lesson_id }: MemberLessonSchedule) =>
      !staying.some((one) => sameKey(one.lesson_id, lesson_id))
    const titles = await readKeptPlaces(center, id!, member.start.data!.schedules.filter(isLeft))
    const whose = `${member.form.name}의 ${briefNames(titles, '개')}`
    if (titles.length) notifications.info(keptPlaceText(whose), { timeout: false })
  }

  async function mergeWhole(signal: AbortSignal) {
    const before = member.start.data!
    const reading = readMemberFormStart(member.source, signal)
    const record = reading.then(({ values, schedules }) => inputOf(values, schedules))
    const input = inputOf(member.form, member.schedules, before.schedules)
    const merged = Object.entries(
      await edits.mergeWithoutBlanks(record, input, inputOf(before.values, before.schedules)),
    )
    const isLesson = (field: string) => field.startsWith(LESSON)
    const form: Partial<MemberFormState> = Object.fromEntries(merged.filter(([field]) => !isLesson(field)))
    const schedules = merged.flatMap(([field, entry]) =>
      isLesson(field) && entry ? (entry as MemberLessonSchedule) : [],
    )
    if (!id) return { form, schedules }
    const present = await reading
    const isWithheld = (list: 'tags' | 'schedules') =>
      [before, present].some(({ withheld }) => withheld?.[list])
    // The server may hide some tags or lessons from this user: saving only the visible ones would delete the others.
    const hidesTags = !seesAllMembers() || isWithheld('tags')
    const hidesLessons = !seesAllLessons() || isWithheld('schedules')
    if (hidesTags) await changeTags(present.values.tags, form.tags)
    return {
      form: hidesTags ? { ...form, tags: undefined } : form,
      schedules: hidesLessons && !edits.hasEdited(isLesson) ? undefined : schedules,
    }
  }

  /** Adds and removes single tags, so that hidden ones stay. */
  async function changeTags(before: string[] = [], after: string[] = []) {
    const ids = (member.tags.data ?? []).map((tag) => tag.id)
    const onlyIn = (some: string[], others: string[]) =>
      ids.filter((tag) => some.includes(String(tag)) && !others.includes(String(tag)))
    const [add_tag_ids, remove_tag_ids] = [onlyIn(after, before), onlyIn(before, after)]
    if (add_tag_ids.length || remove_tag_ids.length)
      await changeMembers(center, [Number(id)], { add_tag_ids, remove_tag_ids })
  }

  async function findNamesakes({ name, tel }: SentMember, signal: AbortSignal) {
    if (!seesAllMembers()) return undefined
    const { results } = await listMembers(center, namesakesOf(name), signal)
    const alike = results.filter((found) => isSavedAs(found, { name, tel }))
    return Promise.all(alike.map((found) => readMember(center, found.id, signal)))
  }

  async function isMeant(sent: SentMember, told: Set<MemberKey>) {
    if (id) return askForOtherLessons()
    if (!sent.tel && !sent.birth) return true
    const listed = await readIfPossible((signal) => listMembers(center, namesakesOf(sent.name), signal))
    note = listed ? '' : memberText(UNCHECKED)
    return askForNamesakes(ask, sent, listed?.results ?? [], told, {
      title: memberText('이미 있는 회원이 아닌가요?'),
      numberOf: ({ member_id }) => member_id,
      advice: `새로 등록하면 예전 출결과 납부가 이어지지 않습니다. ${formRequest ? CONNECT : READMIT}`,
    })
  }

  /** Warns employees who can't see all lessons, once per form: a save replaces all lessons of the member, also hidden ones. */
  async function askForOtherLessons() {
    const isEdited = JSON.stringify(member.schedules) !== JSON.stringify(member.start.data!.schedules)
    if (hasConfirmed || seesAllLessons() || !isEdited) return true
    hasConfirmed = await ask({
      title: '다른 수업도 듣는지 확인해 주세요',
      message:
        '담당하지 않는 수업은 여기 보이지 않을 수 있고, 저장하면 그 수업에서 빠집니다. 담당 수업의 요일은 수업의 ‘수강 회원 설정’에서도 바꿀 수 있습니다.',
      confirmText: '확인하고 저장',
      type: 'warning',
    })
    return hasConfirmed
  }

  /** Handles an application that was changed meanwhile: it must be loaded again. */
  async function takeRefusal(cause: unknown) {
    if (!formRequest || !isConflict(cause)) return false
    member.keepRegisteredMember(cause)
    member.start.error = (await readRefusal(cause, REQUEST_CHANGED)).text
    member.start.data = undefined
    return true
  }
}

/** Names the lessons without a weekday, which the server may refuse. */
function lessonsLabel(schedules: MemberLessonSchedule[]) {
  const titles = schedules.filter((one) => !one.attendance_days.length).map((one) => one.lesson_title)
  const label = MEMBER_FIELD_LABELS.lesson_schedules
  return titles.length ? `${label}(요일 없음: ${titles.join(', ')})` : label
}

/** Search parameters that also find former members. */
const namesakesOf = (name: string) => ({ search: name.trim(), status: '', page_size: -1 })

const LESSON = 'lesson '
type Input = Record<string, unknown>
/**
 * Returns the form's input with a field for each lesson, so that lessons added by two employees are merged.
 * Lessons of `known` that aren't in `schedules` are `undefined`, which means removed.
 */
function inputOf(
  values: Partial<MemberFormState>,
  schedules: MemberLessonSchedule[],
  known: MemberLessonSchedule[] = [],
): Input {
  const fieldOf = ({ lesson_id }: MemberLessonSchedule) => LESSON + lesson_id
  return {
    ...blankMember(),
    ...values,
    ...Object.fromEntries(known.map((entry) => [fieldOf(entry), undefined])),
    ...Object.fromEntries(schedules.map((entry) => [fieldOf(entry), entry])),
  }
}

/** Returns the registration's values, by which a retry finds a member that an earlier request has stored. */
const sentValues = (
  { member_id, photo_url: _stored, ...values }: MemberFormState,
  schedules: MemberLessonSchedule[],
  hasPhoto: boolean,
) => ({
  ...values,
  // Without a number, the server assigns the next one.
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
