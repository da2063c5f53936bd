import { expect, it, onTestFinished, vi } from 'vitest'
import { staffAccess } from '../../../local-server/tables/centers'
import {
  inventoryAssignments,
  inventoryItems,
  inventoryOperations,
  inventorySettings,
} from '../../../local-server/tables/inventory'
import { members } from '../../../local-server/tables/members'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, chooseFiles, field, fill, press, says } from '../../../tests/page'
import * as download from '@/utils/download'
import { workbookOf } from '../../../tests/workbookOf'
import { inventoryApi as api } from './api'
import InventoryApp from './InventoryApp.vue'

const server = useLocalServer()
const items = () => server.world.rows(inventoryItems, 'A1')
const item = (name: string) => items().rows.find((one) => one.name === name)!
const placesOf = (name: string) =>
  Object.fromEntries(
    item(name).balances.map(({ location, available, unavailable }) => [location, [available, unavailable]]),
  )
const given = () => server.world.rows(inventoryAssignments, 'A1').rows
const dialog = () => document.querySelectorAll('[role=dialog]:not([data-state=closed])')

async function open(account = 'owner') {
  await server.signIn(account)
  await mountApp(InventoryApp, {}, '/center/A1/extensions/inventory')
  await settled()
}
/** Opens an item on the first page and starts an action. */
async function begin(name: string, action: string) {
  await press(name)
  await press(action)
  await vi.waitFor(() => button(`${action} 처리`))
}
async function choose(...people: RegExp[]) {
  for (const name of people) {
    const box = await vi.waitFor(() => button(name))
    box.click()
  }
}

it('issues one each to several people, and never more than available', async () => {
  await open()
  await begin('미트', '지급')
  const { 창고: before } = placesOf('미트')
  await choose(/^황소율 회원 선택$/, /^한하은 회원 선택$/)
  await fill('1인당 수량', '2000')
  await says('부족합니다.')
  expect(button('지급 처리').disabled).toBe(true)
  await fill('1인당 수량', '2')
  await says('2명 × 2개 = 총 4개')
  await press('지급 처리')
  await says('지급 처리를 완료했습니다.')
  expect(placesOf('미트').창고).toEqual([before![0]! - 4, before![1]])
  expect(given().slice(-2)).toMatchObject([
    { recipient_name: '황소율', quantity: 2, remaining: 2 },
    { recipient_name: '한하은', quantity: 2, remaining: 2 },
  ])

  await begin('미트', '지급')
  await choose(/^황소율 회원 선택$/)
  await says('황소율에게 지급한 이력이 있습니다. 추가 지급할게요.')
  expect(button('지급 처리').disabled).toBe(true)
})

it('issues an item to current members of a lesson, and to a former one only if chosen individually', async () => {
  await server.signIn()
  const pupils = server.world
    .rows(members, 'A1')
    .rows.filter(({ lesson_schedules: own }) => own.some(({ lesson_id }) => lesson_id === 1))
  for (const pupil of pupils) Object.assign(pupil, { status: '이용중', end_day: null })
  const [former, leaving, namesake] = pupils
  Object.assign(former!, { status: '이용종료', end_day: '2026-01-31' })
  Object.assign(leaving!, { status: '이용종료', end_day: '2999-12-31' })
  namesake!.name = former!.name
  given().length = 0
  await open()
  await begin('미트', '지급')
  await press('대상 수업')
  const roster = server.hold('GET /lesson/{id}/members/')
  await press('유아부', await vi.waitFor(() => document.querySelector('[role=listbox]') ?? expect.fail()))
  await roster.asked
  await settled()
  button('검색 결과 전체 선택').click()
  roster.release()
  await settled()
  await press('검색 결과 전체 선택')
  await says('이용종료 1명은 제외했습니다. 필요하면 한 명씩 선택해 주세요.')
  const before = given().length
  await press('지급 처리')
  await says('지급 처리를 완료했습니다.')
  const ids = given()
    .slice(before)
    .map(({ recipient_id }) => recipient_id)
  expect(ids.toSorted()).toEqual(
    pupils
      .slice(1)
      .map(({ id }) => id)
      .toSorted(),
  )
})

it('asks before issuing a second one, even if a colleague issued the first a moment ago', async () => {
  await open()
  await begin('미트', '지급')
  await choose(/^황소율 회원 선택$/)
  const { id, revision } = item('미트')
  const { id: child } = server.world.rows(members, 'A1').rows.find(({ name }) => name === '황소율')!
  const usual = {
    request_id: 'a colleague',
    destination: '',
    stock_state: 'available',
    damaged: 0,
    unavailable: 0,
    due_date: '',
    note: '',
  } as const
  const recipients = [{ kind: 'member' as const, id: child }]
  const { today: date } = server.world
  await api.action('A1', id, {
    ...usual,
    action: 'issue',
    revision,
    quantity: 1,
    location: '창고',
    date,
    recipients,
  })
  await press('지급 처리')
  await press('최신 수량 확인')
  await says('황소율에게 지급한 이력이 있습니다. 추가 지급할게요.')
  expect(button('지급 처리').disabled).toBe(true)
})

it('records a receipt once when the request without a response is repeated', async () => {
  await open()
  await begin('미트', '입고')
  const [before] = placesOf('미트').창고!
  await fill('수량', '40')
  server.world.faults.push({ route: 'POST /inventory/items/{id}/actions/', lost: true })
  await press('입고 처리')
  await says('처리 결과를 확인하지 못했습니다.')
  expect(field('수량').closest('fieldset')!.disabled).toBe(true)
  await press('같은 요청 다시 시도')
  await says('입고 처리를 완료했습니다.')
  expect(placesOf('미트').창고![0]).toBe(before! + 40)
})

it('issues items once, even if the server refuses the repeated request because of the first one', async () => {
  server.world.checksKeysLast = true
  await open()
  await begin('미트', '지급')
  const [before] = placesOf('미트').창고!
  await choose(/^황소율 회원 선택$/)
  server.world.faults.push({ route: 'POST /inventory/items/{id}/actions/', lost: true })
  await press('지급 처리')
  await press('같은 요청 다시 시도')
  await says('앞서 보낸 요청이 이미 처리됐을 수 있습니다.')
  await press('최신 수량 확인')
  await says('최신 수량을 불러왔습니다.')
  await press('지급 처리')
  await says('지급 처리를 완료했습니다.')
  expect(placesOf('미트').창고![0]).toBe(before! - 1)
})

it('returns loaned items, one of them damaged, and undoes a wrong entry', async () => {
  await open()
  await press('지급·대여')
  await settled()
  const loan = given().findLast(({ kind, remaining }) => kind === 'loan' && remaining === 2)!
  const { name } = items().get(loan.item_id)
  const before = placesOf(name).창고!
  const row = [...document.querySelectorAll('tr')].find(({ textContent: text }) =>
    [name, loan.recipient_name, loan.date].every((part) => text.includes(part)),
  )!
  await press('반납', row)
  await vi.waitFor(() => button('반납 처리'))
  expect(field('수량').value).toBe('2')
  await fill('그중 사용 불가 수량', '3')
  await press('반납 처리')
  await says('0~2 사이의 정수로 입력해 주세요.')
  await fill('그중 사용 불가 수량', '1')
  await press('반납 처리')
  await says('반납 처리를 완료했습니다.')
  expect(placesOf(name).창고).toEqual([before[0]! + 1, before[1]! + 1])
  expect(loan.remaining).toBe(0)

  await press('더보기')
  await press('전체 이력')
  await vi.waitFor(() => button('입력 취소'))
  await press('입력 취소', buttons('입력 취소')[0]!.parentElement!)
  await press('입력 취소 처리')
  await says('변경 사유를 입력해 주세요.')
  await fill('사유', '잘못 눌렀습니다')
  await press('입력 취소 처리')
  await says('물품 처리를 반영했습니다.')
  expect(placesOf(name).창고).toEqual(before)
  expect(loan.remaining).toBe(2)
  expect(server.world.rows(inventoryOperations, 'A1').rows.at(-2)).toMatchObject({ reversed: true })
})

it('reloads the item when it is unknown whether an entry was undone', async () => {
  await open()
  const shown = () => button('미트').closest('tr')!.textContent
  const before = shown()
  await begin('미트', '입고')
  await fill('수량', '40')
  await press('입고 처리')
  await says('입고 처리를 완료했습니다.')
  await settled()
  expect(shown()).not.toBe(before)

  await press('더보기')
  await press('전체 이력')
  await vi.waitFor(() => button('입력 취소'))
  await press('입력 취소', buttons('입력 취소')[0]!.parentElement!)
  await fill('사유', '잘못 셌습니다')
  server.world.faults.push({ route: 'POST /inventory/items/{id}/actions/', lost: true })
  await press('입력 취소 처리')
  await says('처리 결과를 확인하지 못했습니다.')
  await press('취소')
  await press('나가기')
  await vi.waitFor(() => expect(dialog()).toHaveLength(1))
  await press('닫기')
  await vi.waitFor(() => expect(dialog()).toHaveLength(0))
  await settled()
  expect(shown()).toBe(before)
})

it('keeps the input after a colleague’s change, and calculates with the latest quantities', async () => {
  await open()
  await begin('미트', '사용')
  await fill('수량', '9000')
  await press('사용 처리')
  await says('선택한 위치의 수량이 부족합니다.')
  await fill('수량', '3')
  const before = placesOf('미트').창고!
  const { id, balances } = item('미트')
  items().change(id, { balances: balances.map((one) => ({ ...one, available: one.available - 1 })) })
  await press('사용 처리')
  await says('다른 곳에서 물품 정보나 수량이 변경되었습니다.')
  expect(button('사용 처리').disabled).toBe(true)
  await press('최신 수량 확인')
  await says('최신 수량을 불러왔습니다.')
  expect(field('수량').value).toBe('3')
  await press('사용 처리')
  await says('사용 처리를 완료했습니다.')
  expect(placesOf('미트').창고![0]).toBe(before[0]! - 4)
})

it('uses today’s date after a device that slept over midnight wakes up offline', async () => {
  const day = (hours: number) => new Date(Date.parse('2026-03-03T20:00+09:00') + hours * 3_600_000)
  vi.useFakeTimers({ now: day(0), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  await open()
  vi.setSystemTime(day(12))
  server.world.faults.push({ route: 'GET /inventory/settings/', status: 503 })
  window.dispatchEvent(new Event('focus'))
  await settled()
  await begin('미트', '입고')
  await press('입고 처리')
  await says('입고 처리를 완료했습니다.')
  expect(server.world.rows(inventoryOperations, 'A1').rows.at(-1)!.date).toBe('2026-03-04')
})

it('opens no dialog for a loan that was returned elsewhere meanwhile', async () => {
  await open()
  await press('지급·대여')
  await settled()
  const row = buttons('반납')[0]!.closest('tr')!
  for (const loan of given()) loan.remaining = 0
  await press('반납', row)
  await says('이미 취소되거나 남은 수량이 없는 내역입니다. 최신 목록을 확인해 주세요.')
  expect(dialog()).toHaveLength(0)
})

it('doesn’t undo an entry that a colleague has already undone', async () => {
  await open()
  await press('더보기')
  await press('전체 이력')
  await vi.waitFor(() => button('입력 취소'))
  for (const entry of server.world.rows(inventoryOperations, 'A1').rows) entry.reversed = true
  await press('입력 취소', buttons('입력 취소')[0]!.parentElement!)
  await fill('사유', '잘못 눌렀습니다')
  await press('입력 취소 처리')
  await says('이미 취소한 기록입니다.')
})

it('registers an item once, even if its name is corrected after a request without a response', async () => {
  await open()
  const before = items().rows.length
  await press('물품 등록')
  await fill('물품명', '가위')
  await fill('현재 가진 수량', '7')
  server.world.faults.push({ route: 'POST /inventory/items/', lost: true })
  await press('등록')
  await says('처리 결과를 확인하지 못했습니다.')
  await fill('규격·단계', '소형')
  await press('등록')
  await says('이미 등록되어 있습니다')
  await press('등록된 내용 보기')
  await says('위치별 수량')
  expect(items().rows).toHaveLength(before + 1)
  expect(item('가위')).toMatchObject({ category: 'teaching', unit: '개', minimum: null, archived: false })
})

it('merges two edits of one item, and shows where they differ', async () => {
  await open()
  await press('미트')
  await press('물품 더보기')
  await press('정보 수정')
  await fill('물품명', '큰 미트')
  items().change(item('미트').id, { name: '새 미트', note: '동료가 씀' })
  await press('저장')
  await press('최신 정보 다시 불러오기')
  await says('물품명 · 최신 값: 새 미트')
  await press('저장')
  await says('물품을 저장했습니다.')
  expect(item('큰 미트')).toMatchObject({ note: '동료가 씀', unit: '개' })
})

it('registers a whole workbook, or shows the errors of each row', async () => {
  await open()
  const before = items().rows.length
  const head = ['물품명', '분류', '규격·단계', '초기 수량', '단위', '보관 위치']
  const take = async (...rows: (string | number)[][]) => takeSheet([head, ...rows])
  const takeSheet = async (rows: (string | number)[][]) => {
    const file = new File([workbookOf({ 물품: rows, 지난해: [['줄넘기']] })], '물품.xlsx')
    chooseFiles([file], document.querySelector('[role=dialog]')!)
    await settled()
  }
  await press('더보기')
  await press('엑셀 업로드')
  await vi.waitFor(() => button('양식 다운로드'))
  await takeSheet([['품목', '개수']])
  await says('양식의 제목 행을 찾지 못했습니다.')
  await take(...Array.from({ length: 501 }, () => ['가위', '비품']))
  await says('한 번에 500개까지 등록할 수 있습니다.')
  await take()
  await says('파일에서 가져올 행을 찾지 못했습니다.')
  const disk = vi.spyOn(download, 'saveFile').mockRejectedValue(new Error('no room'))
  await press('양식 다운로드')
  await says('파일을 만들지 못했습니다.')
  disk.mockRestore()
  await take(['가위', '문구', '', 3, '개', ''], ['풀', '소모품', '', '많음', '개', '창고'])
  await says('오류 2개')
  expect(document.body.textContent).not.toMatch(/변경 없음|null/)
  expect(button('2개 등록').disabled).toBe(true)
  await take(['미트', '비품', item('미트').specification, 0, '개', ''], ['풀', '소모품', '', 5, '개', '창고'])
  await says('읽지 않은 시트: 지난해')
  await says('이미 등록된 물품이 1개 있습니다. 등록하면 같은 물품이 하나씩 더 생깁니다.')
  // An exported item list has "규격" instead of "규격·단계" as its heading.
  const { rows: listed } = items()
  await takeSheet([
    ['물품명', '분류', '규격', '사용 가능'],
    ...listed.slice(0, 42).map(({ name, specification }) => [name, '비품', specification, 3]),
  ])
  await says('이미 등록된 물품이 42개 있습니다.')
  await take(['가위', '비품', '', 3, '개', ''], ['풀', '소모품', '', 5, '개', '창고'])
  server.world.faults.push({ route: 'POST /inventory/spreadsheet/', lost: true })
  await press('2개 등록')
  await press('같은 요청 다시 시도')
  await says('2개 물품을 등록했습니다.')
  expect(items().rows).toHaveLength(before + 2)
  expect(placesOf('풀')).toEqual({ 창고: [5, 0] })
  const entries = server.world.rows(inventoryOperations, 'A1').rows
  expect(entries.filter(({ item_id }) => item_id === item('풀').id)).toHaveLength(1)
})

it('keeps the search text when switching lists', async () => {
  const search = (text?: string) => {
    const inputs = [...document.querySelectorAll<HTMLInputElement>('input[aria-label="물품·내역 검색"]')]
    const shown = inputs.find((input) => !input.closest('[style*="display: none"]'))!
    return text === undefined ? shown.value : fill(shown, text)
  }
  await open()
  await search('글러브')
  await press('지급·대여')
  await settled()
  expect(search()).toBe('글러브')
  await search('')
  await press('물품')
  await settled()
  expect(search()).toBe('')
})

it('keeps the order of locations and removes empty lines', async () => {
  await open()
  await press('물품 관리 설정')
  await fill('보관 위치', ' 창고 \n\n3층\n')
  await press('저장')
  await says('설정을 저장했습니다.')
  await press('물품 관리 설정')
  await vi.waitFor(() => expect(field('보관 위치').value).toBe('창고\n3층'))
})

it('keeps locations that a colleague has added meanwhile', async () => {
  await open()
  await press('물품 관리 설정')
  const before = await vi.waitFor(() => field('보관 위치').value)
  await fill('보관 위치', `${before}\n3층`)
  server.world.rows(inventorySettings, 'A1').change(1, { locations: [...before.split('\n'), '지하'] })
  await press('저장')
  await press('최신 설정 다시 불러오기')
  await vi.waitFor(() => expect(field('보관 위치').value).toBe(`${before}\n3층\n지하`))
  await press('저장')
  await says('설정을 저장했습니다.')
})

it('edits several items in the list', async () => {
  await open()
  await press('더보기')
  await press('빠른 편집')
  await says('성인용')
  await press(/^2 물품명 편집/)
  const input = () => document.querySelector<HTMLInputElement>('tbody input:not([type=checkbox])')
  await vi.waitFor(() => expect(input()).toBeTruthy())
  await fill(input()!, '손미트')
  await press(/^변경사항 저장/)
  await says('변경사항을 저장했습니다.')
  expect(item('손미트')).toMatchObject({ specification: '성인용', unit: '개' })
})

it('hides actions from users who may only read, and everything from others', async () => {
  await server.signIn()
  const access = server.world.rows(staffAccess, 'A1').get(2).resources
  const grant = access.find(({ key }) => key === 'inventory')!
  grant.permissions = { view: true }
  await open('staff')
  await press('미트')
  await says('위치별 수량')
  for (const name of ['물품 등록', '입고', '물품 더보기', '실제 수량 맞추기', '물품 관리 설정'])
    expect(buttons(name)).toHaveLength(0)
  grant.permissions = {}
  await open('staff')
  await says('물품 관리 권한이 없습니다.')
})
