import { expect, it, vi } from 'vitest'
import { lessons } from '../../../local-server/tables/lessons'
import { members, type MemberRecord } from '../../../local-server/tables/members'
import { payments, type PaymentRow } from '../../../local-server/tables/payments'
import { useLocalServer } from '../../../tests/localServer'
import { apiClient } from '@/core/apiClient'
import { daysLater, todayInSeoul } from '@/utils/dates'
import { paymentDueCheck } from './paymentDue'

const server = useLocalServer()
const MEMBER = 14

async function whyOut(change: (member: MemberRecord, last: PaymentRow) => unknown, shown = {}) {
  await server.signIn()
  const member = server.world.rows(members, 'A1').get(MEMBER)
  const last = server.world.rows(payments, 'A1').rows.find((row) => row.member === MEMBER)!
  const { title } = server.world.rows(lessons, 'A1').get(last.lesson_id)
  const enrolled = { ...member.lesson_schedules[0]!, lesson_id: last.lesson_id!, lesson_title: title }
  Object.assign(member, { status: '이용중', lesson_schedules: [enrolled] })
  const row = {
    ...last,
    payment_detail_id: last.id,
    member_name: member.name,
    lesson_title: title,
    ...shown,
  }
  change(member, last)
  const look = paymentDueCheck('A1')
  const [present] = await look.read([row])
  return [look.blockedFor(present!), look.warningFor(present!)].map((why) => why || '')
}
const pay = (_: MemberRecord, last: PaymentRow) =>
  server.world.rows(payments, 'A1').add({ ...last, actual_payment_date: todayInSeoul() })

const lessonOf = ({ lesson_id }: PaymentRow) => server.world.rows(lessons, 'A1').get(lesson_id)

/** Records a payment for another lesson with the same name. */
const payNamesake = (last: PaymentRow, day: string) =>
  server.world
    .rows(payments, 'A1')
    .add({ ...last, lesson_id: 99, actual_payment_date: day, applied_start_date: day })

it.each<[string, Parameters<typeof whyOut>, string[]]>([
  ['as the list showed it', [() => {}], ['', '']],
  ['who has paid since', [pay], ['이미 납부', '']],
  [
    'who has paid the running month before a missing one',
    [
      (_, last) => {
        const day = (days: number) => daysLater(todayInSeoul(), days)
        Object.assign(last, { applied_start_date: day(-40), next_payment_date: day(-9) })
        server.world.rows(payments, 'A1').add({
          ...last,
          actual_payment_date: daysLater(last.actual_payment_date!, -1),
          applied_start_date: day(-9),
          next_payment_date: day(21),
        })
      },
    ],
    ['이미 납부', '그사이 다음 납부일 변경'],
  ],
  ['who has left', [(member) => (member.status = '이용종료')], ['', '이용종료']],
  [
    'who comes until after the next payment',
    [(member) => Object.assign(member, { status: '이용종료', end_day: daysLater(todayInSeoul(), 40) })],
    ['', ''],
  ],
  [
    'who leaves before the next payment',
    [(member) => Object.assign(member, { status: '이용종료', end_day: daysLater(todayInSeoul(), 9) })],
    ['', '이용종료 예정'],
  ],
  [
    'who comes today for the last time',
    [(member) => (member.end_day = todayInSeoul()), { next_payment_date: daysLater(todayInSeoul(), -9) }],
    ['', '이용종료 예정'],
  ],
  [
    'for a lesson that ends before the next payment',
    [(_, last) => (lessonOf(last).end_day = daysLater(todayInSeoul(), 9))],
    ['', '종료한 수업'],
  ],
  [
    'for a lesson that ends after it',
    [(_, last) => (lessonOf(last).end_day = daysLater(todayInSeoul(), 40))],
    ['', ''],
  ],
  [
    'who has left, in a list of such',
    [(member) => (member.status = '이용종료'), { shownStatus: '이용종료' }],
    ['', ''],
  ],
  [
    'who goes to another lesson',
    [({ lesson_schedules: [lesson] }) => Object.assign(lesson!, { lesson_id: 99, lesson_title: '유아부' })],
    ['', '지금은 다른 수업(유아부)'],
  ],
  [
    'who goes on in a lesson of the same name',
    [({ lesson_schedules: [lesson] }) => (lesson!.lesson_id = 99)],
    ['', '지금은 다른 수업(초등부)'],
  ],
  [
    'who has paid for the next lesson of the same name',
    [(_, last) => payNamesake(last, todayInSeoul())],
    ['', '이름이 같은 다른 수업에 납부'],
  ],
  [
    'who goes to two lessons of one name, and has paid for the other one again',
    [
      (_, last) => {
        payNamesake(last, last.applied_start_date!)
        payNamesake(last, todayInSeoul())
      },
    ],
    ['', ''],
  ],
  [
    'whose day was moved',
    [(_, last) => (last.next_payment_date = daysLater(todayInSeoul(), 9))],
    ['', '그사이 다음 납부일 변경'],
  ],
  [
    'who pauses since',
    [(member) => (member.status = '일시중지'), { member_status: '이용중' }],
    ['', '일시중지'],
  ],
  [
    'who got visits back',
    [(_, last) => (last.remaining_count = 8), { remaining_count: 1 }],
    ['', '그사이 잔여 횟수 변경'],
  ],
  ['who came once more', [(_, last) => (last.remaining_count = 1), { remaining_count: 2 }], ['', '']],
])('checks the current data before requesting money: %s', async (_case, given, expected) =>
  expect(await whyOut(...given)).toEqual(expected),
)

it('uses only the payments if members cannot be read, and fails without any payments', async () => {
  await server.signIn()
  server.world.faults = [{ route: 'GET /member/{id}/', status: 403 }]
  expect(await whyOut(() => {})).toEqual(['', ''])
  server.world.faults = [{ route: 'GET /payment/details/by-member/{id}/', status: 502 }]
  await expect(whyOut(() => {})).rejects.toThrow('502')
})

it('prepares no requests for members once the time is up', async () => {
  await server.signIn()
  const request = vi.spyOn(apiClient, 'request')
  vi.spyOn(AbortSignal, 'timeout').mockReturnValue(AbortSignal.abort())
  const row = { id: 1, payment_detail_id: 1, member: MEMBER, member_name: '', lesson_title: '' }
  await expect(paymentDueCheck('A1').read([row])).rejects.toThrow()
  expect(request).not.toHaveBeenCalled()
})
