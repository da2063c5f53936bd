import { computed, reactive, ref, watch } from 'vue'
import { useRoute, type RouteLocationNormalized } from 'vue-router'
import { listLessons } from '@/api/lessons'
import { listMemberOptions } from '@/api/members'
import { PAYMENT_TYPES, readPayment, type PaymentType } from '@/api/payments'
import { useLessonNames } from '@/composables/useLessonNames'
import { useLoad } from '@/composables/useLoad'
import { useToday } from '@/composables/useToday'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { isForbidden } from '@/core/errors'
import { tellMissingRight } from '@/core/permanentProblem'
import { listOf } from '@/utils/listOf'
import { queryValue } from '@/utils/queryValue'
import { parseWonAmount } from '@/utils/won'
import {
  blankItem,
  blankPayment,
  forgetTerm,
  isForSameTerm,
  paymentForm,
  paymentProblem,
  paymentValues,
  repeatedLessons,
  REPEATED_LESSON,
  shownItem,
  type PaymentItemForm,
  type PaymentProblem,
} from './paymentForm'
import { usePaidTime } from './usePaidTime'

export type PaymentEditor = ReturnType<typeof usePaymentForm>

const SOURCE_KEYS = ['member_id', 'member', 'lesson_id', 'payment_type']
type Place = Pick<RouteLocationNormalized, 'name' | 'path' | 'query'>
/** Returns a key for the parts of an address that fill the payment form. When it changes, a new form is needed. */
export const paymentSource = ({ name, path, query }: Place) =>
  JSON.stringify([name, path, ...SOURCE_KEYS.map((key) => query[key])])
export const changesPaymentSource = (to: Place, from: Place) => paymentSource(to) !== paymentSource(from)

/** Adds the recorded member or lessons to the options: they may be deleted, or hidden from this user. */
const withRecorded = <Option extends { value: string }>(listed: Option[], recorded: Option[]) => [
  ...listed,
  ...recorded.filter(({ value }) => !listed.some((one) => one.value === value)),
]

/** Replaces a list that the user may not load by an empty one: a stored payment contains the names of its member and lessons. */
function noneWithoutRight(cause: unknown): never[] {
  if (isForbidden(cause)) return []
  throw cause
}

interface PaymentSource {
  center: string
  /** Set when an existing payment is edited. */
  id?: string
  /** The form sends a bill instead of recording a payment. */
  isInvoice?: boolean
  /** Runs before each load. Returns `false` if it has opened another page instead of the form. */
  prepare?: (signal: AbortSignal) => Promise<boolean | void>
}

/** The input of a payment with its lessons, and the options of its fields. */
export function usePaymentForm({ center, id, isInvoice = false, prepare }: PaymentSource) {
  const { query } = useRoute()
  const memberText = useMemberTitleText()
  const form = reactive(blankPayment())
  const hasTriedToSave = ref(false)

  const start = useLoad({
    key: center,
    read: readStart,
    failure:
      id === undefined
        ? '납부 화면을 불러오지 못했습니다. 다시 시도해 주세요.'
        : '납부 내역을 불러오지 못했습니다. 다시 시도해 주세요.',
    showsServerReason: true,
    area: 'payment form',
  })
  const members = computed(() => {
    const { members: listed = [], record } = start.data.value ?? {}
    const name = record?.payment_details.find(({ member_name }) => member_name)?.member_name
    return withRecorded(
      listed.map(({ id: key, name: label, member_id, tel }) => ({
        value: String(key),
        label: label || '-',
        detail: String(member_id ?? '').trim(),
        tel: tel ?? '',
      })),
      record && name ? [{ value: String(record.member), label: name, detail: '', tel: '' }] : [],
    )
  })
  const distinctName = useLessonNames(() => start.data.value?.lessons)
  const lessons = computed(() => {
    const { lessons: listed = [], record } = start.data.value ?? {}
    return withRecorded(
      listed.map((lesson) => ({ value: String(lesson.id), label: distinctName(lesson) || '-' })),
      (record?.payment_details ?? [])
        .filter(({ lesson_id }) => lesson_id)
        .map(({ lesson_id, lesson_title }) => ({ value: String(lesson_id), label: lesson_title || '-' })),
    )
  })
  const ready = computed(() => !!start.data.value)
  /** `true` from the start of a save: the suggested date must not change at midnight, or it would differ from the stored one. */
  const isHeld = ref(false)
  const today = useToday(isHeld)
  /** Whether the earlier payments matter for an edited one: for its own dates they don't. */
  const hasNewTerm = () => !form.items.every(isForSameTerm)
  const paid = usePaidTime(center, () => (id === undefined || hasNewTerm() ? form.member : ''), id)
  /** The form with the suggested dates, as the screen shows it. */
  const shown = computed(() => {
    const date = form.date ?? today.value
    const payments = form.member ? paid.payments.value : []
    // Somebody who types the payment day again empties it first.
    const when = { day: date || today.value, today: today.value, id }
    const items = form.items.map((item) => shownItem(item, payments, when))
    return { ...form, date, items }
  })
  watch(start.data, (loaded) => loaded && fill(), { flush: 'sync' })
  watch(
    () => form.member,
    (_now, before) => before && form.items.forEach(forgetTerm),
    { flush: 'sync' },
  )

  const member = computed(() => members.value.find(({ value }) => value === form.member))
  const total = computed(() => form.items.reduce((sum, { amount }) => sum + parseWonAmount(amount), 0))
  const repeated = computed(() => repeatedLessons(form))
  const problem = computed(() => (hasTriedToSave.value ? paymentProblem(shown.value) : undefined))

  return reactive({
    center,
    id,
    isInvoice,
    form,
    start,
    ready,
    members,
    lessons,
    member,
    total,
    repeated,
    /** `true` if the form shows a problem. It shows none before the first attempt to save. */
    isWrong: computed(() => !!problem.value),
    /** Text of a problem that belongs to no single field. */
    problem: computed(() => (problem.value && !problem.value.field ? problem.value.text : '')),
    shown,
    isHeld,
    check,
    errorOf,
    addItem: () => form.items.push(blankItem()),
    removeItem: (item: PaymentItemForm) => form.items.splice(form.items.indexOf(item), 1),
    payment: () => paymentValues(shown.value),
    paid,
    lessonOf,
    /** Names other lessons that are still paid, such as those that the member has left. */
    leftText: computed(() => paid.leftText(form.items.flatMap((item) => lessonOf(item) ?? []))),
  })

  async function readStart(_center: string, signal: AbortSignal) {
    if ((await prepare?.(signal)) === false) return undefined
    const missing = id === undefined ? tellMissingRight : () => noneWithoutRight
    const [people, classes, record] = await Promise.all([
      listMemberOptions(center, signal).catch(missing(memberText('회원 목록'))),
      listLessons(center, signal).catch(missing('수업 목록')),
      id === undefined ? undefined : readPayment(center, id, signal),
    ])
    return { members: people, lessons: listOf<(typeof classes)[number]>(classes), record }
  }

  function fill() {
    const { record } = start.data.value!
    Object.assign(form, record ? paymentForm(record) : asAddressed())
  }

  /** Returns the member and lesson from the address, if they can be chosen. */
  function asAddressed() {
    const first = (...names: string[]) => queryValue(query, ...names)
    const wanted = first('member_id', 'member')
    const item = blankItem()
    if (lessons.value.some(({ value }) => value === first('lesson_id'))) {
      const type = first('payment_type')
      item.lesson_id = first('lesson_id')
      if (Object.hasOwn(PAYMENT_TYPES, type)) item.payment_type = type as PaymentType
    }
    return {
      ...blankPayment(),
      member: members.value.some(({ value }) => value === wanted) ? wanted : '',
      items: [item],
    }
  }

  function lessonOf({ lesson_id }: PaymentItemForm) {
    return start.data.value?.lessons.find(({ id }) => String(id) === lesson_id)
  }

  /** Shows problems from now on. Returns whether there are none. */
  function check() {
    hasTriedToSave.value = true
    return !problem.value
  }

  function errorOf(field: PaymentProblem['field'], item?: PaymentItemForm) {
    if (field === 'lesson_id' && repeated.value.has(item!.key)) return REPEATED_LESSON
    const found = problem.value
    return found?.field === field && found?.item === item?.key ? memberText(found!.text) : undefined
  }
}
