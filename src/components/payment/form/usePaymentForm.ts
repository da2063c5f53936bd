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
import { tellMissingRight } from '@/core/lastingProblem'
import { writtenDate } from '@/utils/dates'
import { listOf } from '@/utils/listOf'
import { parseWonAmount } from '@/utils/won'
import {
  blankItem,
  blankPayment,
  followPaid,
  paymentForm,
  paymentProblem,
  paymentValues,
  repeatedLessons,
  REPEATED_LESSON,
  settleItem,
  type PaymentItemForm,
  type PaymentProblem,
} from './paymentForm'
import { queried } from '@/utils/queried'
import { usePaidBefore } from './usePaidBefore'

export type PaymentEditor = ReturnType<typeof usePaymentForm>

const SOURCE_KEYS = ['member_id', 'member', 'lesson_id', 'payment_type']
type Place = Pick<RouteLocationNormalized, 'name' | 'path' | 'query'>
/** What a payment form is about; another one is another form. */
export const paymentSource = ({ name, path, query }: Place) =>
  JSON.stringify([name, path, ...SOURCE_KEYS.map((key) => query[key])])
export const changesPaymentSource = (to: Place, from: Place) => paymentSource(to) !== paymentSource(from)

/** A payment knows its member and lessons by name, also those that were deleted, or that somebody may not see. */
const withRecorded = <Option extends { value: string }>(listed: Option[], recorded: Option[]) => [
  ...listed,
  ...recorded.filter(({ value }) => !listed.some((one) => one.value === value)),
]

/** A payment that is changed names them itself. */
function noneWithoutRight(cause: unknown): never[] {
  if (isForbidden(cause)) return []
  throw cause
}

/** Without what the form has filled in by itself. */
const typedOf = ({ key: _key, begin, began: _began, suggested, ...item }: PaymentItemForm) => ({
  ...item,
  applied_start_date: item.applied_start_date === begin ? '' : item.applied_start_date,
  next_payment_date: item.next_payment_date === suggested ? '' : item.next_payment_date,
})

interface PaymentSource {
  center: string
  /** Of a payment that is changed. */
  id?: string
  /** The payment is asked for by a bill, not recorded. */
  isInvoice?: boolean
  /** Goes before everything else at each load; false: it has led away, and no form is shown. */
  prepare?: (signal: AbortSignal) => Promise<boolean | void>
}

/** The input of a payment with its lessons, and all that can be chosen in it. */
export function usePaymentForm({ center, id, isInvoice = false, prepare }: PaymentSource) {
  const { query } = useRoute()
  const speak = useMemberTitleText()
  const form = reactive(blankPayment())
  const hasTriedToSave = ref(false)

  const start = useLoad({
    key: center,
    read: readStart,
    failure:
      id === undefined
        ? '납부 화면을 불러오지 못했습니다. 다시 시도해 주세요.'
        : '납부 내역을 불러오지 못했습니다. 다시 시도해 주세요.',
    tellsReason: true,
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
  const called = useLessonNames(() => start.data.value?.lessons)
  const lessons = computed(() => {
    const { lessons: listed = [], record } = start.data.value ?? {}
    return withRecorded(
      listed.map((lesson) => ({ value: String(lesson.id), label: called(lesson) || '-' })),
      (record?.payment_details ?? [])
        .filter(({ lesson_id }) => lesson_id)
        .map(({ lesson_id, lesson_title }) => ({ value: String(lesson_id), label: lesson_title || '-' })),
    )
  })
  const ready = computed(() => !!start.data.value)
  const paid = usePaidBefore(
    center,
    () => (id === undefined ? form.member : ''),
    () =>
      form.items.map(({ lesson_id }) => ({
        id: lesson_id,
        title: start.data.value?.lessons.find((one) => String(one.id) === lesson_id)?.title,
      })),
  )
  /** While a payment is saved, and after that, nothing moves: what is stored is what stands on the screen. */
  const isHeld = ref(false)
  const today = useToday(isHeld)
  /** The day that the form has set by itself; empty once somebody has chosen another. */
  const ownDate = ref('')
  watch(
    [
      paid.payments,
      () => form.member,
      () => form.items.map(({ lesson_id }) => lesson_id).join(),
      today,
      isHeld,
    ],
    () => isHeld.value || follow(),
  )
  watch(
    () => form.date,
    (day) => day === ownDate.value || (ownDate.value = ''),
    { flush: 'sync' },
  )
  watch(start.data, (loaded) => loaded && fill(), { flush: 'sync' })

  const member = computed(() => members.value.find(({ value }) => value === form.member))
  const total = computed(() => form.items.reduce((sum, { amount }) => sum + parseWonAmount(amount), 0))
  const repeated = computed(() => repeatedLessons(form))
  const problem = computed(() => (hasTriedToSave.value ? paymentProblem(form) : undefined))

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
    /** As far as the form says so by now. */
    isWrong: computed(() => !!problem.value),
    /** What is wrong with the payment as a whole. */
    problem: computed(() => (problem.value && !problem.value.field ? problem.value.text : '')),
    /** The input as far as people made it. */
    snapshot: computed(() => ({
      ...form,
      date: ownDate.value ? '' : form.date,
      items: form.items.map(typedOf),
    })),
    isHeld,
    check,
    errorOf,
    addItem: () => form.items.push(blankItem()),
    removeItem: (item: PaymentItemForm) => form.items.splice(form.items.indexOf(item), 1),
    payment: () => paymentValues(form),
    paid: {
      loading: paid.loading,
      error: paid.error,
      reload: paid.reload,
      textOf: paid.paidText,
      leftText: paid.leftText,
    },
    know,
    /** A payment of an earlier day wouldn't count as the last one of its lesson. */
    lastPaidOn: () =>
      form.items
        .filter(({ payment_type }) => payment_type !== 'one_time')
        .map(({ lesson_id }) => paid.lastPaidOn(lesson_id))
        .sort()
        .at(-1) ?? '',
    mayCome,
    terms,
  })

  async function readStart(_center: string, signal: AbortSignal) {
    if ((await prepare?.(signal)) === false) return undefined
    const missing = id === undefined ? tellMissingRight : () => noneWithoutRight
    const [people, classes, record] = await Promise.all([
      listMemberOptions(center, signal).catch(missing(speak('회원 목록'))),
      listLessons(center, signal).catch(missing('수업 목록')),
      id === undefined ? undefined : readPayment(center, id, signal),
    ])
    return { members: people, lessons: listOf<(typeof classes)[number]>(classes), record }
  }

  function fill() {
    const { record } = start.data.value!
    Object.assign(form, record ? paymentForm(record) : asAddressed())
  }

  /** What the form suggests goes with the clock and with what is paid, until somebody sets it. */
  function follow() {
    if (id !== undefined) return
    if (ownDate.value) form.date = ownDate.value = today.value
    for (const item of form.items) followPaid(item, paid.termOf(item.lesson_id))
  }

  /** Until when the member has paid is known from here on, and the terms begin there. */
  async function know() {
    if (id !== undefined || !form.member) return
    await paid.know()
    follow()
  }

  /** `seen`: the terms as they stood there when somebody pressed the button. */
  function mayCome(seen: string[]) {
    const name = member.value?.label
    const others = members.value.filter(({ value, label }) => label === name && value !== form.member)
    return paid.mayCome(
      {
        member: form.member,
        name,
        tel: member.value?.tel,
        namesakes: others.map(({ tel }) => tel),
        lessons: form.items.map(({ lesson_id }) => lesson_id),
        isInvoice,
      },
      () => {
        follow()
        return terms().filter((term) => !seen.includes(term))
      },
    )
  }

  /** For which days the lessons are paid, as people read it. */
  function terms() {
    return form.items
      .filter(({ payment_type }) => payment_type === 'period')
      .map(({ lesson_id, applied_start_date: first, next_payment_date: next }) => {
        const title = lessons.value.find(({ value }) => value === lesson_id)?.label
        return `${title}: 적용 시작일 ${writtenDate(first)}, 다음 납부일 ${writtenDate(next)}`
      })
  }

  /** Who and what the address names, if they can be chosen. */
  function asAddressed() {
    const first = (...names: string[]) => queried(query, ...names)
    const wanted = first('member_id', 'member')
    const item = blankItem()
    if (lessons.value.some(({ value }) => value === first('lesson_id'))) {
      const type = first('payment_type')
      item.lesson_id = first('lesson_id')
      if (Object.hasOwn(PAYMENT_TYPES, type)) item.payment_type = type as PaymentType
      settleItem(item)
    }
    return {
      ...blankPayment(),
      date: (ownDate.value = today.value),
      member: members.value.some(({ value }) => value === wanted) ? wanted : '',
      items: [item],
    }
  }

  /** From now on the form says what is wrong; answers whether nothing is. */
  function check() {
    hasTriedToSave.value = true
    return !problem.value
  }

  function errorOf(field: PaymentProblem['field'], item?: PaymentItemForm) {
    if (field === 'lesson_id' && repeated.value.has(item!.key)) return REPEATED_LESSON
    const found = problem.value
    return found?.field === field && found?.item === item?.key ? speak(found!.text) : undefined
  }
}
