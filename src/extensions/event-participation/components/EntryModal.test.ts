import { defineComponent, h, reactive, ref } from 'vue'
import { beforeAll, expect, it, vi } from 'vitest'
import { formRequests } from '../../../../local-server/tables/documentForms'
import { eventEntries, eventPeople, events } from '../../../../local-server/tables/events'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, buttons, choose, field, fill, press, says } from '../../../../tests/page'
import { eventParticipationApi as api } from '../api'
import EntryModal from './EntryModal.vue'

const FEE = 'POST /event-participation/events/{id}/entries/{entry}/fees/'
const server = useLocalServer()
beforeAll(fetchPanels)
const row = (id = 1) => server.world.rows(eventEntries, 'A1').get(id)
const changedByColleague = (values: object) => Object.assign(row(), values, { revision: row().revision + 1 })

async function open(resultMode = false, meanwhile: () => unknown = () => {}) {
  await server.signIn()
  const [event, read] = await Promise.all([api.event('A1', 1), api.settings('A1')])
  meanwhile()
  const settings = reactive(read)
  const isOpen = ref(true)
  const goOn = vi.fn(async () => {})
  const outdated = vi.fn()
  const Page = defineComponent(
    () => () =>
      h(EntryModal, {
        modelValue: isOpen.value,
        'onUpdate:modelValue': (now: boolean) => (isOpen.value = now),
        code: 'A1',
        event,
        settings,
        entryId: 1,
        resultMode,
        distinctName: ({ name }) => name ?? '',
        goOn,
        onOutdated: outdated,
      }),
  )
  await mountApp(Page, {}, '/center/A1/extensions/event-participation/1')
  await vi.waitFor(() => expect(field('실제 참가')).toBeTruthy())
  return { isOpen, goOn, outdated, settings }
}

it.each([
  ['its answer is', []],
  ['two answers are', [{ route: FEE, status: 503 }]],
])(
  'records a payment exactly once, though %s lost and the entry is saved in between',
  async (_case, faults) => {
    await open()
    const paid = () => row().lines.filter(({ amount }) => amount === 7000)
    await press(/^참가비 확인/)
    await fill('처리 금액', '7000')
    server.world.faults.push({ route: FEE, lost: true })
    await press('처리 기록')
    await says('내용을 바꾸기 전에 같은 요청으로 다시 시도해 주세요.')
    expect(field('처리 금액').disabled).toBe(true)
    server.world.faults.push(...faults)
    for (const _fault of faults) await press('같은 요청 다시 시도')
    await settled()
    await press('저장')
    await settled()
    expect(document.body.textContent).not.toContain('저장했습니다.')
    // After a reload the entry has a new revision, but the payment must still count as the same one.
    await fill('접수번호', 'B-7')
    await press('저장')
    await press('최신 기록 확인')
    await press('내 변경 내용 유지하기')
    await press('저장')
    await says('저장했습니다.')
    await press(/^(같은 요청 다시 시도|처리 기록)$/)
    await vi.waitFor(() => expect(field('처리 금액').value).toBe(''))
    await settled()
    expect(paid()).toHaveLength(1)
    expect(row().registration_number).toBe('B-7')
  },
)

it("records a payment once even if the server refuses the repetition because of the entry's new revision", async () => {
  server.world.checksKeysLast = true
  await open()
  await press(/^참가비 확인/)
  await fill('처리 금액', '7000')
  server.world.faults.push({ route: FEE, lost: true })
  await press('처리 기록')
  await press('같은 요청 다시 시도')
  await says('앞서 보낸 요청이 이미 처리됐을 수 있습니다.')
  await settled()
  await press('처리 기록')
  await vi.waitFor(() => expect(field('처리 금액').value).toBe(''))
  expect(row().lines.filter(({ amount }) => amount === 7000)).toHaveLength(1)
})

it('uses the current date for a payment, even on a page left open overnight', async () => {
  const { settings } = await open()
  settings.today = '2027-03-02'
  await press(/^참가비 확인/)
  await fill('처리 금액', '7000')
  await press('날짜 초기화')
  await press('처리 기록')
  await says('처리일을 입력해 주세요.')
  await fill('처리일', '2027-03-02')
  await press('처리 기록')
  await vi.waitFor(() => expect(row().lines.at(-1)).toMatchObject({ amount: 7000, date: '2027-03-02' }))
})

it('sends no empty payment when the button is pressed again', async () => {
  await open()
  await press(/^참가비 확인/)
  await fill('처리 금액', '7000')
  await press('처리 기록')
  await vi.waitFor(() => expect(field('처리 금액').value).toBe(''))
  await settled()
  server.world.faults.push({ route: FEE, status: 503 })
  await press('처리 기록')
  await says('처리 금액을 1원 이상 입력해 주세요.')
  expect(field('처리 금액').disabled).toBe(false)
})

it("continues with all input after a colleague's change", async () => {
  await open()
  await press(/^참가비 확인/)
  await fill('처리 금액', '3000')
  changedByColleague({ content: '동료의 내용' })
  await press('처리 기록')
  await says('다른 곳에서 내용이 변경되었습니다.')
  await vi.waitFor(() => expect(field('참가 내용').value).toBe('동료의 내용'))
  expect(field('처리 금액').value).toBe('3,000')
  await settled()
  await press('처리 기록')
  await vi.waitFor(() => expect(row().lines.at(-1)!.amount).toBe(3000))
})

it("names a payment that a colleague has just recorded, so that it isn't recorded twice", async () => {
  await open()
  await press(/^참가비 확인/)
  await fill('처리 금액', '7000')
  const paid = {
    id: 90,
    date: '2026-03-02',
    kind: 'income' as const,
    amount: 7000,
    note: '현금',
    voided: false,
  }
  changedByColleague({ lines: [...row().lines, paid] })
  await press('처리 기록')
  await says('그사이 기록된 참가비: 2026-03-02 · 입금 7,000원 · 현금. 같은 건이면 다시 기록하지 마세요.')
  expect(row().lines.filter(({ amount }) => amount === 7000)).toHaveLength(1)
})

it('reloads the event if the entry was locked together with it', async () => {
  const { outdated } = await open(false, () => (server.world.rows(events, 'A1').get(1).state = 'cancelled'))
  await vi.waitFor(() => expect(outdated).toHaveBeenCalledOnce())
})

it('shows payments of a cancelled event, and records refunds', async () => {
  server.world.rows(events, 'A1').get(1).state = 'cancelled'
  row().lines = [{ id: 1, date: '2026-03-02', kind: 'income', amount: 40_000, note: '', voided: false }]
  await open()
  await press(/^참가비 확인/)
  await says('입금 40,000원')
  expect(buttons('기록 취소')).toEqual([])
  await fill('처리 금액', '400000')
  await press('처리 기록')
  await says('돌려줄 수 있는 금액은 40,000원인데')
  await press('금액 고치기')
  expect(row().lines).toHaveLength(1)
  await fill('처리 금액', '40000')
  const body = { detail: '진행 중인 행사만 변경할 수 있습니다.' }
  server.world.faults.push({ route: FEE, status: 400, body })
  await press('처리 기록')
  await says('진행 중인 행사만 변경할 수 있습니다. 행사가 끝나서 거절되면 ‘다시 열기’를 먼저 해 주세요.')
  await press('처리 기록')
  await says('환불 완료 40,000원')
  expect(row().lines.at(-1)).toMatchObject({ kind: 'refund', amount: 40_000 })
})

it.each([
  ['the participant has withdrawn', { registration: 'cancelled' }],
  ['a refund is planned', { refund_due: 40_000 }],
])('asks if a payment is meant as a refund when %s', async (_why, values) => {
  const paid = { id: 1, date: '2026-03-02', kind: 'income', amount: 40_000, note: '', voided: false } as const
  Object.assign(row(), { ...values, lines: [paid] })
  await open()
  await press('참가비 확인 · 환불 확인 40,000원')
  await fill('처리 금액', '40000')
  await press('처리 기록')
  await says('환불이 아니라 입금인가요?')
  await press('처리 종류 고치기')
  expect(row().lines).toEqual([paid])
})

it('requests no payment after the event was cancelled', async () => {
  server.world.rows(events, 'A1').get(1).state = 'cancelled'
  row().lines = []
  await open()
  await says('참가비 확인 · 받을 참가비 없음')
})

it('tells that another division has a different fee, and applies it on request', async () => {
  await open()
  const { division_id, due } = row()
  const dearer = server.world
    .rows(events, 'A1')
    .get(1)
    .divisions.find(({ id, mode }) => mode === 'individual' && id !== division_id)!
  await choose(await vi.waitFor(() => field('참가 부문')), dearer.name)
  await says(`예정 참가비는 ${due.toLocaleString()}원 그대로입니다.`)
  await press(`예정 참가비 ${dearer.fee!.toLocaleString()}원 적용`)
  await press('저장')
  await vi.waitFor(() => expect(row()).toMatchObject({ division_id: dearer.id, due: dearer.fee }))
})

it("keeps the entry's own fee when another division was chosen by mistake", async () => {
  row().due = 35_000
  await open()
  const { divisions } = server.world.rows(events, 'A1').get(1)
  const own = divisions.find(({ id }) => id === row().division_id)!
  const other = divisions.find(({ id, mode }) => mode === 'individual' && id !== own.id)!
  await choose(await vi.waitFor(() => field('참가 부문')), other.name)
  await press(/^예정 참가비 .*원 적용$/)
  await choose(field('참가 부문'), own.name)
  await fill('접수번호', 'B-7')
  await press('저장')
  await vi.waitFor(() => expect(row().registration_number).toBe('B-7'))
  expect(row()).toMatchObject({ division_id: own.id, due: 35_000 })
})

it('cancels a payment only with a reason', async () => {
  await open()
  await press(/^참가비 확인/)
  await fill('처리 금액', '10')
  await press('처리 기록')
  await press('기록 취소')
  await vi.waitFor(() => expect(field('취소 사유')).toBeTruthy())
  await fill('취소 사유', ' ')
  expect(button('기록 취소').disabled).toBe(true)
  await fill('취소 사유', '오기')
  await press('기록 취소')
  await vi.waitFor(() => expect(row().lines).toMatchObject([{ amount: 10, voided: true }]))
})

it("shows a colleague's version of the same entry, and keeps the edits of both", async () => {
  await open()
  await fill('접수번호', 'A-1')
  changedByColleague({ content: '동료의 내용', registration: 'cancelled', internal_note: '확인함' })
  await press('저장')
  await says('현재 입력은 유지되어 있습니다.')
  await press('최신 기록 확인')
  await says('최신 접수: 참가 취소 · 참가: 미확인')
  await says('최신 내부 메모: 확인함')
  await press('내 변경 내용 유지하기')
  await press('저장')
  await says('저장했습니다.')
  expect(row()).toMatchObject({
    registration_number: 'A-1',
    content: '동료의 내용',
    registration: 'cancelled',
  })
})

it('saves a value that was changed back after a lost response', async () => {
  await open()
  const { registration_number } = row()
  await fill('접수번호', 'X')
  server.world.faults.push({ route: 'PATCH /event-participation/events/{id}/entries/{entry}/', lost: true })
  await press('저장')
  await says('다시 저장해 주세요.')
  expect(row().registration_number).toBe('X')
  await fill('접수번호', registration_number)
  await press('저장')
  await vi.waitFor(() => expect(row().registration_number).toBe(registration_number))
})

it("saves one person's documents and keeps the input for the next", async () => {
  await open()
  await press('동의서·서류 확인')
  await fill('서류 메모', '원본 확인')
  await press('서류 확인 저장')
  await vi.waitFor(() => expect(row().documents).toMatchObject([{ note: '원본 확인' }]))
  await says('현재 상태: ')
})

/** Moves a consent form to the entry's participant, as if one had been requested. */
function requestConsent() {
  const { member_id, name } = server.world.rows(eventPeople, 'A1').get(row().person_id!)
  const consent = server.world.rows(formRequests, 'A1').rows.find(({ kind }) => kind === 'consent')!
  Object.assign(consent, { member_id, status: 'completed', created_at: '2025-05-06T01:00:00Z' })
  return { consent, name }
}

it.each([
  ['with the day of its request', {}, ' · 2025.05.06 요청'],
  ['without it where the requests can’t be listed', { status: 403 }, ''],
])('offers a consent form %s', async (_how, fault, day) => {
  const { consent, name } = requestConsent()
  if (day === '') server.world.faults.push({ route: 'GET /documents/forms/requests/', ...fault })
  await open()
  await press('동의서·서류 확인')
  await settled()
  await choose(field(`${name} 동의서`), `${consent.title} · 처리 완료${day}`)
  await press('서류 확인 저장')
  await vi.waitFor(() => expect(row().documents).toMatchObject([{ request_id: consent.id }]))
})

it('offers a consent form that was just requested in another window', async () => {
  await open()
  await press('동의서·서류 확인')
  await settled()
  const { consent, name } = requestConsent()
  window.dispatchEvent(new Event('focus'))
  await settled()
  await choose(field(`${name} 동의서`), `${consent.title} · 처리 완료 · 2025.05.06 요청`)
})

it('names the awards that are deleted with the completed state, before and not after saving', async () => {
  await open(true, () => Object.assign(row(), { result_state: 'completed', awards: ['금상', '특별상'] }))
  expect(document.body.textContent).not.toContain('삭제됩니다')
  await choose(field('결과 상태'), '확인 중')
  await says('저장하면 수상 기록이 삭제됩니다.금상, 특별상')
  await press('저장')
  await says('저장했습니다.')
  expect(row().awards).toEqual([])
  expect(document.body.textContent).not.toContain('삭제됩니다')
})

it('warns of no loss if a result that was never completed has awards: they stay', async () => {
  await open(true, () => Object.assign(row(), { result_state: 'pending', awards: ['금상'] }))
  await fill('결과 의견', '침착함')
  expect(document.body.textContent).not.toContain('삭제됩니다')
  await press('저장')
  await says('저장했습니다.')
  expect(row()).toMatchObject({ comment: '침착함', awards: ['금상'] })
})

it('keeps an entered link on the other tab, and asks before it is lost', async () => {
  const { isOpen } = await open()
  await press('참가 자료')
  await press('자료 추가')
  await fill('자료 링크', 'https://example.com/film')
  await press('결과')
  await press('참가 준비')
  expect(field('자료 링크').value).toBe('https://example.com/film')
  await press('취소')
  await press('계속 작성')
  expect(isOpen.value).toBe(true)
  await press('자료 등록')
  await settled()
  await press('취소')
  expect(isOpen.value).toBe(false)
})

it('corrects a published result only with a reason', async () => {
  Object.assign(row(), { published: {}, published_at: '2026-03-01T00:00:00Z' })
  await open(true)
  await fill('결과 의견', '고친 의견')
  await press('저장')
  await says('정정 사유를 입력해 주세요.')
  await fill('정정 사유', '재심사')
  await press('저장')
  await says('저장했습니다.')
  expect(row().comment).toBe('고친 의견')
})

it('only displays an entry of an event that has been finished meanwhile', async () => {
  const { isOpen } = await open(true)
  server.world.rows(events, 'A1').get(1).state = 'completed'
  await fill('결과 의견', '늦은 의견')
  await press('저장하고 다음')
  await says('마무리하거나 취소한 행사입니다.')
  await press('최신 기록 확인')
  await press('최신 내용으로 바꾸기')
  await vi.waitFor(() => expect(buttons('저장')).toEqual([]))
  expect(field('결과 의견').value).toBe('')
  await press('닫기')
  await vi.waitFor(() => expect(isOpen.value).toBe(false))
  expect(row().comment).toBe('')
})

it('continues to the next entry even if there was nothing to save', async () => {
  const { goOn } = await open(true)
  await press('저장하고 다음')
  await vi.waitFor(() => expect(goOn).toHaveBeenCalledTimes(1))
  expect(row().revision).toBe(1)
})
