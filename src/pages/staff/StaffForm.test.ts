import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { listStaff, readStaff, readStaffPermissions } from '@/api/staff'
import { apiClient } from '@/core/apiClient'
import { daysLater } from '@/utils/dates'
import { employees } from '../../../local-server/tables/employees'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, field, fill, press, says } from '../../../tests/page'
import StaffForm from './StaffForm.vue'

const server = useLocalServer()

async function open(address: string) {
  const { router } = await mountApp(StaffForm, {}, `/center/A1/staff/${address}`)
  await vi.waitFor(() => expect(button('저장').disabled).toBe(false))
  return router
}
const named = async (name: string) => (await listStaff('A1')).filter((one) => one.name === name)
const half = (label: string) =>
  document.querySelector<HTMLInputElement>(`[aria-label="주민등록번호 ${label}"]`)!
async function type(input: HTMLInputElement, text: string) {
  input.value = text
  input.dispatchEvent(new Event('input', { bubbles: true }))
  await flushPromises()
}

const changeElsewhere = async (change: object) =>
  apiClient.post('/staff/1/update-with-photo/', { name: (await readStaff('A1', 1)).name, ...change })

test('registers an employee once and returns to the list', async () => {
  await server.signIn()
  const router = await open('create')
  await fill('이름', '윤새별')
  await fill('급여', '2500000')
  await type(half('앞 6자리'), '9003111')
  expect([half('앞 6자리').value, document.activeElement]).toEqual(['900311', half('뒤 7자리')])
  await type(half('뒤 7자리'), '1234567')
  button('저장').click()
  button('저장').click()
  await says('직원 등록 완료')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('StaffList'))
  const [staff, ...others] = await named('윤새별')
  expect(others).toEqual([])
  expect(staff).toMatchObject({
    status: '재직',
    start_day: server.world.today,
    resident_number: '900311-1234567',
    salary: '2500000',
  })
  expect(staff).not.toHaveProperty('email')
})

test('asks before a returning employee is registered a second time', async () => {
  await server.signIn()
  const left = { status: '퇴사', tel: '010-1234-5678' }
  const { name } = server.world.rows(employees, 'A1').change(3, left)
  await open('create')
  await fill('이름', name!)
  await fill('전화번호', '010-1234-5678')
  await press('저장')
  await says(`${name} · 1003 · 퇴사`)
  expect(await named(name!)).toHaveLength(1)
  await press('새로 등록')
  await says('직원 등록 완료')
  expect(await named(name!)).toHaveLength(2)
})

test('does not repeat a registration without a response, and opens the employee', async () => {
  await server.signIn()
  const router = await open('create')
  await fill('이름', '윤새별')
  server.world.faults = [{ route: 'POST /staff/', lost: true }]
  button('저장').click()
  await says('저장 결과를 확인하지 못했습니다. 직원 목록에서 등록 여부를 확인해 주세요.')
  button('저장').click()
  await says('앞서 저장한 내용이 등록되어 있어 다시 등록하지 않았습니다.')
  const [staff, ...others] = await named('윤새별')
  expect(others).toEqual([])
  button('등록된 내용 보기').click()
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe(`/center/A1/staff/${staff!.id}`))
})

test('saves only the edited fields, and keeps what a colleague has changed meanwhile', async () => {
  await server.signIn()
  await changeElsewhere({ resident_number: '900311-1******' })
  const before = await readStaff('A1', 1)
  const router = await open('1/edit')
  await changeElsewhere({ email: 'new@example.com' })
  await fill('은행', '')
  button('저장').click()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('StaffList'))
  const { tags_detail: _tags, ...after } = await readStaff('A1', 1)
  expect(after).toMatchObject({
    email: 'new@example.com',
    bank: '',
    bank_number: before.bank_number,
    resident_number: '900311-1******',
    linked_users: before.linked_users,
    tags: before.tags,
  })
})

test('says that a colleague has changed the same field before it is overwritten', async () => {
  await server.signIn()
  const router = await open('1/edit')
  await changeElsewhere({ bank_number: '777', position_tags: '["2"]' })
  await fill('계좌번호', '888')
  await fill('예금주', '박새봄')
  button('저장').click()
  await says('그사이 다른 곳에서 변경된 항목이 있습니다: 계좌번호.')
  expect(await readStaff('A1', 1)).toMatchObject({ bank_number: '777', bank_name: '박강사' })

  server.world.faults = [{ route: 'POST /staff/{id}/update-with-photo/', lost: true }]
  await press('저장')
  await says('저장 결과를 확인하지 못했습니다.')
  await fill('계좌번호', '999')
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('StaffList'))
  expect(await readStaff('A1', 1)).toMatchObject({ bank_number: '999', bank_name: '박새봄', tags: [2] })
})

test.each([
  ['900311', ''],
  ['901311', '1234567'],
  ['900300', '1234567'],
  ['900311', '9234567'],
  ['', '1234567'],
])('the resident number %s-%s is not sent', async (front, back) => {
  await server.signIn()
  await open('create')
  await fill('이름', '윤새별')
  await type(half('앞 6자리'), front)
  await type(half('뒤 7자리'), back)
  button('저장').click()
  await says('주민등록번호를 확인해 주세요.')
  expect(await named('윤새별')).toEqual([])
  await type(half('앞 6자리'), '')
  await type(half('뒤 7자리'), '')
  button('저장').click()
  await says('직원 등록 완료')
})

test('lets people leave a saved form whose next page does not open', async () => {
  await server.signIn()
  const router = await open('1/edit')
  const allow = router.beforeEach(() => false)
  await press('저장')
  await says('직원 수정 완료')
  expect(router.currentRoute.value.name).toBe('StaffEdit')
  allow()
  await press('취소')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('StaffList'))
})

test('a refused field is named and gets the focus', async () => {
  await server.signIn()
  await open('create')
  await fill('이름', '윤새별')
  await fill('직원번호', '1001')
  button('저장').click()
  await says('직원번호: 이미 사용 중인 직원번호입니다.')
  await vi.waitFor(() => expect(document.activeElement).toBe(field('직원번호')))
})

test('removes a deleted tag from the record with the next save', async () => {
  await server.signIn()
  await changeElsewhere({ position_tags: '["1","999"]' })
  const router = await open('1/edit')
  await says('삭제된 태그가 포함되어 있어 자동으로 제거했습니다.')
  button('저장').click()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('StaffList'))
  expect((await readStaff('A1', 1)).tags).toEqual([1])
})

test('says when an employee returns that the account waits for its permissions', async () => {
  await server.signIn()
  await changeElsewhere({ status: '퇴사' })
  const router = await open('1/edit')
  const hint = '권한도 다시 저장해 주세요.'
  expect(document.body.textContent).not.toContain(hint)
  await press('재직')
  await says(hint)
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('StaffList'))
  expect((await readStaffPermissions('A1', 1)).accounts?.[0]?.access_suspended).toBe(true)
  await server.signIn('teacher', '')
  expect((await apiClient.get('/center/my/')).data).toMatchObject([{ center_code: 'B2' }])
})

test('explains how the record changes if an employee leaves before the last day or comes back after it', async () => {
  await server.signIn()
  await open('1/edit')
  await press('퇴사')
  expect(document.body.textContent).not.toContain('오늘부터 접속할 수 없습니다')
  await fill('퇴사일', daysLater(server.world.today, 21))
  await says('저장하면 오늘부터 접속할 수 없습니다. 마지막 근무일에 퇴사로 저장해 주세요.')
  await press('재직')
  expect(document.body.textContent).not.toContain('지워집니다')
  await press('퇴사')
  await fill('퇴사일', '2025-12-31')
  await press('재직')
  await says('저장하면 퇴사일(2025-12-31)이 지워집니다. 다시 입사한 사람이면 입사일도 고쳐 주세요.')
})

test.each([
  ['keeps a planned last day when the employee is marked as former by mistake', false],
  ['cancels a planned last day that was emptied', true],
])('%s', async (_title, isEmptied) => {
  await server.signIn()
  const end_day = daysLater(server.world.today, 21)
  await changeElsewhere({ end_day })
  const router = await open('1/edit')
  await press('퇴사')
  if (isEmptied) await press('날짜 초기화', field('퇴사일').closest('[data-date-picker-mode]')!)
  await press('재직')
  await press('저장')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('StaffList'))
  const saved = await readStaff('A1', 1)
  expect([saved.status, saved.end_day || '']).toEqual(['재직', isEmptied ? '' : end_day])
})

test('offers no form with the right to view only', async () => {
  await server.signIn('teacher')
  await mountApp(StaffForm, {}, '/center/A1/staff/create')
  await says('직원 정보를 등록·수정할 권한이 없습니다.')
  expect(buttons('저장')).toEqual([])
})

test('loads an employee again who could not be loaded', async () => {
  await server.signIn()
  server.world.faults = [{ route: 'GET /staff/{id}/', status: 500 }]
  await mountApp(StaffForm, {}, '/center/A1/staff/1/edit')
  await says('직원 정보나 태그를 불러오지 못했습니다.')
  expect(button('저장').disabled).toBe(true)
  await press('다시 불러오기')
  await vi.waitFor(() => expect(button('저장').disabled).toBe(false))
  expect(field('이름').value).toBe('박강사')
})
