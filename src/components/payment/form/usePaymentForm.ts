import { computed, reactive, ref, watch } from 'vue'
import { useRoute, type RouteLocationNormalized } from 'vue-router'
import { listLessons } from '@/api/lessons'
import { listMemberOptions } from '@/api/members'
import { PAYMENT_TYPES, readPayment, type PaymentType } from '@/api/payments'
import { useLoad } from '@/composables/useLoad'
import { useMemberTitleText } from '@/core/center/memberTitle'
import { tellMissingRight } from '@/core/lastingProblem'
import { todayInSeoul } from '@/utils/dates'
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

/** Without what the form has filled in by itself. */
const typedOf = ({ key: _key, begin, suggested, ...item }: PaymentItemForm) => ({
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
  const members = computed(() =>
    (start.data.value?.members ?? []).map(({ id: key, name, member_id, tel }) => ({
      value: String(key),
      label: name || '-',
      detail: String(member_id ?? '').trim(),
      tel: tel ?? '',
    })),
  )
  const lessons = computed(() =>
    (start.data.value?.lessons ?? []).map(({ id: key, title }) => ({
      value: String(key),
      label: title || '-',
    })),
  )
  const ready = computed(() => !!start.data.value)
  const paid = usePaidBefore(center, () => (id === undefined ? form.member : ''))
  watch([paid.payments, () => form.items.map(({ lesson_id }) => lesson_id).join()], () => {
    if (paid.payments.value) for (const item of form.items) followPaid(item, paid.unpaidFrom(item.lesson_id))
  })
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
    /** What is wrong with the payment as a whole. */
    problem: computed(() => (problem.value && !problem.value.field ? problem.value.text : '')),
    /** The input as far as people made it. */
    snapshot: computed(() => ({ ...form, items: form.items.map(typedOf) })),
    check,
    errorOf,
    addItem: () => form.items.push(blankItem()),
    removeItem: (item: PaymentItemForm) => form.items.splice(form.items.indexOf(item), 1),
    payment: () => paymentValues(form),
    paidText: paid.paidText,
    /** A payment of an earlier day wouldn't count as the last one of its lesson. */
    lastPaidOn: () =>
      form.items
        .filter(({ payment_type }) => payment_type !== 'one_time')
        .map(({ lesson_id }) => paid.lastPaidOn(lesson_id))
        .sort()
        .at(-1) ?? '',
    mayCome: () =>
      paid.mayCome({
        member: form.member,
        memberName: member.value?.label,
        lessons: form.items.map(({ lesson_id }) => lesson_id),
        isInvoice,
      }),
  })

  async function readStart(_center: string, signal: AbortSignal) {
    if ((await prepare?.(signal)) === false) return undefined
    const [people, classes, record] = await Promise.all([
      listMemberOptions(center, signal).catch(tellMissingRight(speak('회원 목록'))),
      listLessons(center, signal).catch(tellMissingRight('수업 목록')),
      id === undefined ? undefined : readPayment(center, id, signal),
    ])
    return { members: people, lessons: listOf<(typeof classes)[number]>(classes), record }
  }

  function fill() {
    const { record } = start.data.value!
    Object.assign(form, record ? paymentForm(record) : asAddressed())
    form.date ||= todayInSeoul()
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
