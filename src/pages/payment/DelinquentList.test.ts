import { beforeAll, expect, it, vi } from 'vitest'
import { members } from '../../../local-server/tables/members'
import { payments } from '../../../local-server/tables/payments'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { apiClient } from '@/core/apiClient'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, press, says } from '../../../tests/page'
import { daysLater, todayInSeoul, writtenDate } from '@/utils/dates'
import DelinquentList from './DelinquentList.vue'

const server = useLocalServer()
beforeAll(fetchPanels)

async function open() {
  await server.signIn()
  const opened = await mountApp(DelinquentList, {}, '/center/A1/payment/delinquent')
  await says('기간 만료')
  return opened
}
const choose = (name: string) => document.querySelector<HTMLInputElement>(`[aria-label="${name}"]`)!.click()
const rows = () => document.querySelectorAll('tbody tr').length

it('shows the result of each request, and sends none twice', async () => {
  await open()
  const asked = rows()
  choose('현재 페이지 전체 선택')
  server.world.faults.push({ route: 'POST /notification/send-warning/', lost: true })
  await press('알림 전송', buttons('알림 전송')[0]!.parentElement!)
  await says(`${asked}건의 납부 안내를 설정된 수신자와 방식으로 전송합니다.`)
  const send = button('전송')
  send.click()
  send.click()
  await says('요청 성공은 실제 수신 완료와 다를 수 있습니다.')
  await says('확인 필요 1건')
  const [success, skipped, failed, unknown] =
    /요청 성공 (\d+)건 · 미전송 (\d+)건 · 실패 (\d+)건 · 확인 필요 (\d+)건/
      .exec(document.body.textContent)!
      .slice(1)
      .map(Number)
  expect(success! + skipped! + failed! + unknown!).toBe(asked)
})

it('asks nobody else for money if the computer has slept since the click', async () => {
  await open()
  const asked = rows()
  choose('현재 페이지 전체 선택')
  await press('알림 전송', buttons('알림 전송')[0]!.parentElement!)
  const underWay = Array.from({ length: 4 }, () => server.hold('POST /notification/send-warning/'))
  await press('전송')
  await Promise.all(underWay.map((request) => request.asked))
  vi.useFakeTimers({ now: Date.now() + 64 * 3_600_000, toFake: ['Date'] })
  for (const request of underWay) request.release()
  await says(`미전송 ${asked - underWay.length}건`)
  await says('전송이 오래 중단되어 요청하지 않았습니다.')
})

it('asks nobody if all selected people have paid meanwhile, and shows that as the result', async () => {
  await open()
  document.querySelector<HTMLInputElement>('tbody input[type=checkbox]')!.click()
  const row = document.querySelector('tbody tr')!.textContent
  const { rows: all } = server.world.rows(payments, 'A1')
  const today = todayInSeoul()
  for (const paid of all.filter(({ member_name }) => row.includes(member_name!)))
    server.world.rows(payments, 'A1').add({
      ...paid,
      actual_payment_date: today,
      applied_start_date: today,
      next_payment_date: daysLater(today, 30),
    })
  await press('알림 전송', buttons('알림 전송')[0]!.parentElement!)
  // The payments alone are enough to know.
  server.world.faults.push({ route: 'GET /member/{id}/', status: 502, times: Infinity })
  await press('전송')
  await says('요청 성공 0건 · 미전송 1건')
  await says('이미 납부: 요청하지 않았습니다.')
})

it('checks everybody before many are asked for money', async () => {
  await server.signIn()
  const all = server.world.rows(payments, 'A1')
  const people = server.world.rows(members, 'A1').rows.filter(({ status }) => status === '이용중')
  const [schedule] = people.find(({ lesson_schedules }) => lesson_schedules.length)!.lesson_schedules
  const { id: _id, ...last } = all.rows.find(({ payment_type }) => payment_type === 'period')!
  const day = (days: number) => daysLater(todayInSeoul(), days)
  all.rows.length = 0
  for (const [at, member] of people.slice(0, 20).entries()) {
    const lesson = { lesson_id: 1 + (at % 4), lesson_title: `수업 ${at}` }
    member.lesson_schedules = [{ ...schedule!, ...lesson }]
    const term = { applied_start_date: day(-40), next_payment_date: day(-9) }
    all.add({ ...last, ...term, ...lesson, member: member.id, member_name: member.name })
  }
  await open()
  await vi.waitFor(() => expect(rows()).toBe(20))
  const shown = [...document.querySelectorAll('tbody tr')].map(({ textContent }) => textContent)
  const [payer, changer] = [0, 19].map((at) =>
    all.rows.find(({ member_name }) => shown[at]!.includes(member_name!))!,
  )
  all.add({ ...payer!, actual_payment_date: day(0), next_payment_date: day(30) })
  people.find(({ id }) => id === changer!.member)!.lesson_schedules[0]!.lesson_id = 9
  // The payer can't be checked before the question, only afterwards.
  server.world.faults.push({ route: 'GET /payment/details/by-member/{id}/', status: 502 })
  const asked = vi.spyOn(apiClient, 'request')
  choose('현재 페이지 전체 선택')
  await press('알림 전송', buttons('알림 전송')[0]!.parentElement!)
  await press('전송')
  await says(`지금은 다른 수업(주니어 선수반) 1건: ${changer!.member_name}`)
  await press('나머지 19건만 진행')
  await says('요청 성공 18건 · 미전송 2건')
  await says('이미 납부: 요청하지 않았습니다.')
  const lessons = asked.mock.calls.map(([{ url }]) => url).filter((url) => /^\/lesson\/\d+\/$/.test(url!))
  expect(lessons).toHaveLength(4)
})

it('marks everybody who could not be checked before being asked for money, and explains it once', async () => {
  await open()
  server.world.faults.push({ route: 'GET /payment/details/by-member/{id}/', status: 502, times: Infinity })
  choose('현재 페이지 전체 선택')
  await press('알림 전송', buttons('알림 전송')[0]!.parentElement!)
  await press('전송')
  await says('건은 최근 납부 내역을 확인하지 못해 목록에 표시된 대로 요청했습니다.')
  const dialog = document.querySelector('[role=dialog]')!.textContent
  const marked = dialog.split('최근 납부 내역 미확인').length - 1
  expect(marked).toBeGreaterThan(1)
  expect(dialog).toContain(`${marked}건은 최근 납부 내역을 확인하지 못해`)
})

it('asks whether a message about money should also go to people who have paid meanwhile', async () => {
  await open()
  choose('현재 페이지 전체 선택')
  const row = document.querySelector('tbody tr')!.textContent
  const paid = server.world.rows(payments, 'A1').rows.filter(({ member_name }) => row.includes(member_name!))
  const next_payment_date = writtenDate(daysLater(todayInSeoul(), 400)!)
  for (const payment of paid) Object.assign(payment, { next_payment_date })
  await press('일괄 처리')
  await press('문자 보내기')
  await says('모두에게 보낼까요?')
  await says('목록에서 빠짐 1명: ')
})

it('looks nobody up before a message to former members, whose last day the list shows', async () => {
  const left = { status: '이용종료' as const, end_day: daysLater(todayInSeoul(), -1) }
  for (const member of server.world.rows(members, 'A1').rows) Object.assign(member, left)
  await server.signIn()
  const { router } = await mountApp(DelinquentList, {}, '/center/A1/payment/delinquent')
  await press('필터')
  await press('이용종료')
  await says('기간 만료')
  const lookUp = { route: 'GET /member/{id}/', status: 500 }
  server.world.faults = [lookUp]
  document.querySelector<HTMLInputElement>('tbody input[type=checkbox]')!.click()
  await press('일괄 처리')
  await press('문자 보내기')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('NotificationSend'))
  expect(server.world.faults).toEqual([lookUp])
})

it('deletes payments that are still the last ones for the server, and reports the others', async () => {
  await open()
  const before = rows()
  const stored = server.world.rows(payments, 'A1').rows.length
  choose('현재 페이지 전체 선택')
  server.world.faults.push({ route: 'DELETE /payment/details/{id}/', status: 409, times: 1 })
  await press('일괄 처리')
  await press('납부 내역 삭제')
  await says('실제 결제 환불은 별도로 처리해 주세요.')
  const [asked, leftOut] = [/내역 (\d+)건을 삭제합니다/, /삭제할 수 없는 (\d+)건은 제외했습니다/].map(
    (text) => Number(text.exec(document.body.textContent)?.[1] ?? 0),
  )
  expect(asked! + leftOut!).toBe(before)
  await press('삭제', document.querySelector('[role=alertdialog], [role=dialog]')!)
  await says(`건 / 전체 ${before}건입니다. 목록에서 남은 항목을 확인해 주세요.`)
  const deleted = Number(/삭제 완료 (\d+)건/.exec(document.body.textContent)![1])
  await settled()
  expect(deleted).toBeGreaterThan(0)
  expect(server.world.rows(payments, 'A1').rows).toHaveLength(stored - deleted)
})

it.each([
  ['by its day', false],
  ['that was recorded twice on one day', true],
])(
  'reports an unknown result of a deletion, and does not mistake the previous payment for the deleted one: %s',
  async (_case, isTwin) => {
    const all = server.world.rows(payments, 'A1').rows
    const [last, before] = all.filter(({ member, lesson_id }) => member === 14 && lesson_id === 2)
    for (const row of [last!, before!]) {
      row.amount = 150_000
      row.next_payment_date = daysLater(todayInSeoul(), -1)
    }
    if (isTwin) before!.actual_payment_date = last!.actual_payment_date
    await open()
    server.world.faults.push({ route: 'DELETE /payment/details/{id}/', lost: true })
    const row = () =>
      vi.waitFor(() =>
        buttons(new RegExp(`^${last!.member_name}`), document.querySelector('tbody')!)[0]!.closest('tr')!,
      )
    await press('삭제', await row())
    await says(`${writtenDate(last!.actual_payment_date)} 납부 · 150,000원`)
    await press('삭제', document.querySelector('[role=alertdialog], [role=dialog]')!)
    await says('삭제 결과를 확인하지 못했습니다. 현재 납부 내역을 확인해 주세요.')
    await settled()
    expect(all).not.toContain(last)
    await press('삭제', await row())
    await says(`${writtenDate(before!.actual_payment_date)} 납부 · 150,000원`)
    expect(document.body.textContent!.includes('날짜와 금액이 같은 다른 납부입니다.')).toBe(isTwin)
    expect(all).toContain(before)
  },
)

it('deletes nothing if the list was left before the server was asked about all', async () => {
  const { wrapper } = await open()
  const stored = server.world.rows(payments, 'A1').rows.length
  choose('현재 페이지 전체 선택')
  const checks = server.hold('GET /payment/details/{id}/')
  await press('일괄 처리')
  await press('납부 내역 삭제')
  wrapper.unmount()
  checks.release()
  await settled()
  expect(server.world.rows(payments, 'A1').rows).toHaveLength(stored)
})

it('deletes nothing if the server could not be asked', async () => {
  await open()
  choose('현재 페이지 전체 선택')
  server.world.faults.push({ route: 'GET /payment/details/{id}/', lost: true, times: 100 })
  await press('일괄 처리')
  await press('납부 내역 삭제')
  await says('삭제 가능한 납부 내역인지 확인하지 못했습니다.')
  expect(document.querySelectorAll('tbody input:checked').length).toBeGreaterThan(0)
})

it('lists people who have become due since yesterday on a page that stayed open', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-05T22:00+09:00') })
  await open()
  const asked = vi.spyOn(apiClient, 'request')
  const comeBack = async () => {
    window.dispatchEvent(new Event('focus'))
    await settled()
    return asked.mock.calls.length
  }
  expect(await comeBack()).toBe(0)
  vi.setSystemTime('2026-03-06T09:00+09:00')
  expect(await comeBack()).toBeGreaterThan(0)
})
