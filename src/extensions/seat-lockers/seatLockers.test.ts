import { expect, it, vi } from 'vitest'
import { staffAccess } from '../../../local-server/tables/centers'
import { spaceSettings, spaceUnits } from '../../../local-server/tables/seatLockers'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, field, fill, press, says } from '../../../tests/page'
import {
  actionStillAllowed,
  batchRangePreview,
  operationSummary,
  spaceKindLabel,
  spacePeriodText,
  type SpaceUnit,
} from './records'
import SeatLockersApp from './SeatLockersApp.vue'

const server = useLocalServer()
const units = () => server.world.rows(spaceUnits, 'A1').rows
const unit = (label: string) => units().find((one) => one.label === label)!
async function open(account = 'owner') {
  await server.signIn(account)
  await mountApp(SeatLockersApp, {}, '/center/A1/extensions/seat-lockers')
  await settled()
}

it.each([
  [{ start: '1', count: '10', padding: 2, prefix: ' A- ' }, 'A-01 ~ A-10'],
  [{ start: 1, count: 1, padding: 3 }, '001'],
  [{ start: 1000, count: 1, padding: 2 }, '1000'],
  [{ start: 1, count: 201, padding: 1 }, ''],
  [{ start: 1, count: 0, padding: 1 }, ''],
  [{ start: '', count: 1, padding: 1 }, ''],
  [{ start: 1.5, count: 1, padding: 1 }, ''],
  [{ start: 99_999, count: 2, padding: 1 }, ''],
])('shows for %j the numbers "%s"', (input, text) => expect(batchRangePreview(input)).toBe(text))

it('formats periods, kinds and actions', () => {
  expect(spacePeriodText({ start_date: '2026-03-01', end_date: null })).toBe('2026-03-01 ~ 종료일 미정')
  expect([
    spaceKindLabel('seat', { seat_label: '' }),
    spaceKindLabel('locker', { seat_label: '자습석' }),
  ]).toEqual(['좌석', '사물함'])
  const summary = (action: any, details: object) => operationSummary({ action, details, note: '메모' })
  expect(summary('extend', { before_end: null, end_date: '2026-05-01' })).toBe('종료일 미정 → 2026-05-01')
  expect(summary('block', { reason: '수리' })).toBe('수리')
  expect(summary('archive', {})).toBe('메모')
})

it('checks whether an action is still possible after the unit has changed', () => {
  const used = { state: 'occupied', archived: false, assignment: { id: 1 } } as SpaceUnit
  const others = { ...used, assignment: { id: 2 } } as SpaceUnit
  const free = { state: 'available', archived: false, assignment: null } as unknown as SpaceUnit
  expect(actionStillAllowed('return', used, { ...used })).toBe(true)
  expect(actionStillAllowed('return', used, others)).toBe(false)
  expect(actionStillAllowed('assign', free, used)).toBe(false)
  expect(actionStillAllowed('archive', free, free)).toBe(true)
  expect(actionStillAllowed('create', free, free)).toBe(false)
})

it('assigns a locker to a member, and takes it back', async () => {
  await open()
  await press(/A-02(?!\d)/)
  await press('회원 배정')
  expect(button('회원 배정').disabled).toBe(true)
  const search = field('회원 검색')
  search.dispatchEvent(new FocusEvent('focus'))
  search.click()
  await vi.waitFor(() => expect(document.querySelectorAll('[role=option]').length).toBeGreaterThan(1))
  ;(document.querySelectorAll('[role=option]')[1] as HTMLElement).click()
  await press('회원 배정')
  await says('회원을 배정했습니다.')
  expect(unit('A-02')).toMatchObject({ state: 'occupied' })
  await press(/A-02(?!\d)/)
  await press('반납 처리')
  await press('반납 처리')
  await says('반납을 처리했습니다.')
  expect(unit('A-02')).toMatchObject({ state: 'available', assignment: null })
})

it('changes the pages of the number grid', async () => {
  await open()
  await press('2 페이지')
  await vi.waitFor(() => expect(buttons(/A-21(?!\d)/)).toHaveLength(1))
})

it('doesn’t undo a colleague’s earlier change', async () => {
  await open()
  await press(/A-01(?!\d)/)
  await press('반납 처리')
  server.world.rows(spaceUnits, 'A1').change(unit('A-01').id, {
    assignment: { ...unit('A-01').assignment!, id: 9999, member_name: '새회원' },
  })
  await press('반납 처리')
  await says('다른 곳에서 번호 정보가 변경되었습니다.')
  await press('최신 정보 다시 불러오기')
  await says('회원 배정이나 번호 상태가 변경되었습니다.')
  expect(button('반납 처리').disabled).toBe(true)
  expect(unit('A-01').assignment!.member_name).toBe('새회원')
})

it('registers a series of lockers once when the request without a response is repeated', async () => {
  await open()
  const before = units().length
  await press('사물함 등록')
  await fill(document.querySelector<HTMLInputElement>('[role=dialog] [aria-label="위치"]')!, '3층')
  await fill('등록 개수', '3')
  await says('01 ~ 03 · 총 3개')
  server.world.faults.push({ route: 'POST /seat-lockers/units/', lost: true })
  await press('3개 등록')
  await press('같은 요청 다시 시도')
  await says('3개를 등록했습니다.')
  expect(units()).toHaveLength(before + 3)

  await press('사물함 등록')
  await fill(document.querySelector<HTMLInputElement>('[role=dialog] [aria-label="위치"]')!, '3층')
  await fill('등록 개수', '1')
  await press('1개 등록')
  await says('3층에 이미 등록한 번호가 있습니다: 01')
})

it('opens no suggestions that the next Enter would take when a location is missing', async () => {
  await open()
  await press('사물함 등록')
  button('10개 등록').focus()
  await press('10개 등록')
  const location = document.querySelector<HTMLInputElement>('[role=dialog] [aria-label="위치"]')!
  await vi.waitFor(() => expect(document.activeElement).toBe(location))
  await settled()
  expect(location.getAttribute('aria-expanded')).toBe('false')
  location.click()
  await vi.waitFor(() => expect(location.getAttribute('aria-expanded')).toBe('true'))
})

it('asks first what the centre has', async () => {
  await server.signIn()
  server.world.rows(spaceSettings, 'A1').rows[0]!.configured = false
  await open()
  await press('사용할 기능 선택')
  server.world.faults.push({ route: 'PATCH /seat-lockers/settings/', status: 500 })
  await press('사용 시작')
  await settled()
  expect(button('사용 시작').disabled).toBe(false)
  await press('사용 시작')
  await says('사용 설정을 저장했습니다.')
  await says('총 95개')
})

it('hides actions from users who may only read', async () => {
  await server.signIn()
  const access = server.world.rows(staffAccess, 'A1').get(2).resources
  access.find(({ key }) => key === 'seat-lockers')!.permissions = { view: true }
  await open('staff')
  await press(/A-02(?!\d)/)
  await says('이용 이력')
  expect(buttons('회원 배정')).toHaveLength(0)
  expect(buttons('번호 관리')).toHaveLength(0)
  expect(buttons('사물함 등록')).toHaveLength(0)
})

it('offers another number after a colleague has taken the chosen one', async () => {
  await open()
  await press(/A-01(?!\d)/)
  await press('번호 이동')
  expect(button('번호 이동').disabled).toBe(true)
  await press(/· A-02$/)
  server.world
    .rows(spaceUnits, 'A1')
    .change(unit('A-02').id, { state: 'blocked', unavailable_reason: '수리' })
  await press('번호 이동')
  await says('이동할 번호의 상태가 변경되었습니다.')
  await press('최신 정보 다시 불러오기')
  await says('이전에 선택한 번호는 더 이상 배정할 수 없습니다.')
  await vi.waitFor(() => expect(buttons(/· A-02$/)).toHaveLength(0))
})

it('shows the current state after a request without a response', async () => {
  await open()
  await press(/A-01(?!\d)/)
  await press('반납 처리')
  server.world.faults.push({ route: 'POST /seat-lockers/units/{id}/actions/', lost: true })
  await press('반납 처리')
  await says('처리 결과를 확인하지 못했습니다.')
  await press('취소')
  await press('나가기')
  await vi.waitFor(() => expect(buttons('회원 배정')).toHaveLength(1))
})

it('assigns a locker once, with the original input, if the request gets no response', async () => {
  await open()
  await press(/A-01(?!\d)/)
  await press('기간 연장')
  server.world.faults.push({ route: 'POST /seat-lockers/units/{id}/actions/', lost: true })
  await press('기간 연장')
  await says('내용을 바꾸기 전에 같은 요청으로 다시 시도해 주세요.')
  expect(field('메모').closest('fieldset')!.disabled, 'an edit would meet its own first attempt').toBe(true)
  const { revision } = unit('A-01')
  await press('기간 연장')
  await says('사용 기간을 연장했습니다.')
  expect(unit('A-01').revision).toBe(revision)
})

it('starts without earlier input at each opening, and shows only the unit’s own history', async () => {
  await open()
  await press(/A-01(?!\d)/)
  await press('반납 처리')
  await press('닫기')
  await press(/A-01(?!\d)/)
  await press('이용 이력')
  await says('전체 이력 보기')
})

it('keeps settings that were saved while a locker was loading', async () => {
  await open()
  const late = server.hold('GET /seat-lockers/units/{id}/')
  await press(/A-02(?!\d)/)
  await late.asked
  await press('좌석·사물함 관리 설정')
  await press('사물함만')
  await press('저장')
  await says('사용 설정을 저장했습니다.')
  late.release()
  await settled()
  expect(buttons('좌석')).toHaveLength(0)
})
