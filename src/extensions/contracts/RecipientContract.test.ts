import { expect, it, vi } from 'vitest'
import { contracts } from '../../../local-server/tables/contracts'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, field, fill, press, says } from '../../../tests/page'
import { confirmAll, sign, useOwnViewer } from '../../../tests/signing'
import MyContracts from './MyContracts.vue'
import RecipientContract from './RecipientContract.vue'

useOwnViewer()
const server = useLocalServer()
const SIGN = 'POST /documents/contracts/mine/{id}/sign/'
const stored = (id = 6) => server.world.rows(contracts).rows.find((row) => row.id === id)!

async function open(id = 6, account = 'staff') {
  await server.signIn(account, '')
  const address = `/employment-contracts/${`00000000-0000-4000-8000-${id.toString(16).padStart(12, '0')}`}?page=3`
  const opened = await mountApp(RecipientContract, {}, address)
  await settled()
  return opened
}
async function prepare(name = ' 이직원 ') {
  await press('모든 쪽 보기')
  await confirmAll()
  await fill('서명할 직원 본인 이름', name)
  await sign()
  await fill('직원 현재 계정 비밀번호', 'orvena')
}

it("accepts only the employee's own name, and a signature for that name", async () => {
  await open()
  await prepare('이 직원')
  await press('서명하고 계약 체결')
  await says('계약서에 표시된 직원 본인 이름을 입력해 주세요.')
  expect(document.activeElement).toBe(field('서명할 직원 본인 이름'))
  await fill('서명할 직원 본인 이름', '이직원')
  expect(button('서명하고 계약 체결').disabled).toBe(true)
  // A dot isn't accepted as a signature.
  await sign(['Enter', 'Enter'])
  await press('서명하고 계약 체결')
  await says('서명 영역에 서명해 주세요.')
  expect(document.activeElement?.getAttribute('role')).toBe('application')
  await sign()
  server.world.faults.push({ route: SIGN, lost: true })
  await press('서명하고 계약 체결')
  await says('다시 눌러도 한 번만 처리됩니다.')
  await says('다시 서명하려면 비밀번호를 입력해 주세요.')
  await fill('직원 현재 계정 비밀번호', 'orvena')
  await press('서명하고 계약 체결')
  await says('근로계약 체결이 완료되었습니다.')
  expect(stored()).toMatchObject({ status: 'completed', signatures: [{}, {}], employee_downloaded_at: null })
  await press('완료본 화면에서 보기')
  await vi.waitFor(() => expect(stored().employee_downloaded_at).toBeTruthy())
})

it("can be signed although the employee's record has a space after the name", async () => {
  stored().staff_name = '이직원 '
  await open()
  await prepare('이직원')
  await press('서명하고 계약 체결')
  await says('근로계약 체결이 완료되었습니다.')
})

it('keeps the first signature if another one is drawn after a lost response, and says so', async () => {
  await open()
  await prepare()
  server.world.faults.push({ route: SIGN, lost: true })
  await press('서명하고 계약 체결')
  await says('다시 눌러도 한 번만 처리됩니다.')
  const held = JSON.stringify(stored().signatures)
  await sign()
  await fill('직원 현재 계정 비밀번호', 'orvena')
  await press('서명하고 계약 체결')
  await says('근로계약 체결이 완료되었습니다.')
  await says('먼저 서명한 내용으로 처리되었습니다.')
  expect(JSON.stringify(stored().signatures)).toBe(held)
})

it('can be opened again after the signed copy was refused', async () => {
  stored().status = 'completed'
  await open()
  server.world.faults.push({ route: 'GET /documents/contracts/mine/{id}/pdf/', status: 403 })
  await press('체결 완료본 다운로드')
  await says('계약을 확인할 수 없습니다')
  await settled()
  await press('다시 확인')
  await says('근로계약 체결이 완료되었습니다.')
})

it('can be declined with a reason', async () => {
  await open()
  await press('서명하지 않고 거절')
  await fill('근로계약 거절 사유', '근무 시간이 다릅니다.')
  await press('서명 거절')
  await says('현재 서명할 수 없는 계약입니다. 센터에 문의해 주세요.')
  await says('근무 시간이 다릅니다.')
  expect(stored().status).toBe('declined')
})

it("can't be signed after the employer has cancelled it", async () => {
  await open()
  await prepare()
  Object.assign(stored(), { status: 'cancelled', reason: '급여를 고칩니다.', revision: 2 })
  await press('서명하고 계약 체결')
  await says('계약 상태가 변경되었습니다.')
  expect(document.body.textContent).not.toContain('다시 서명하려면')
  expect([button('서명하고 계약 체결').disabled, button('서명하지 않고 거절').disabled]).toEqual([true, true])
  // If loading fails, the outdated contract must not stay on screen.
  server.world.faults.push({ route: 'GET /documents/contracts/mine/{id}/', status: 500 })
  await press('최신 내역 불러오기')
  await says('계약을 확인할 수 없습니다')
  expect(buttons('서명하고 계약 체결')).toHaveLength(0)
  await press('다시 확인')
  await says('급여를 고칩니다.')
  expect(stored().signatures).toHaveLength(1)
})

it('shows nothing to other accounts, and returns to the contract after switching to the right one', async () => {
  const nested = { id: 7, user: { username: 'guest-7' } }
  server.world.faults.push({ route: 'GET /user/me/', status: 200, body: nested, times: 2 })
  const { router } = await open(6, 'member')
  await says('요청받은 직원 계정으로 로그인했는지 확인해 주세요.')
  await says('guest-7')
  expect(document.body.textContent).not.toContain('이직원')
  const address = router.currentRoute.value.fullPath
  await press('다른 계정으로 로그인')
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/login'))
  expect(router.currentRoute.value.query.next).toBe(address)
})

it("asks once before switching accounts with a signature that isn't submitted", async () => {
  const { router } = await open()
  await prepare()
  await press('다른 계정으로 로그인')
  await says('저장하지 않고 나갈까요?')
  await press('계속 작성')
  await settled()
  expect(router.currentRoute.value.name).toBe('SignEmploymentContract')
  expect(button('다른 계정으로 로그인').disabled).toBe(false)
  await press('다른 계정으로 로그인')
  await press('나가기')
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/login'))
})

it("lists an account's contracts of all centres, and corrects a page number that doesn't exist", async () => {
  await server.signIn('staff', '')
  const { router } = await mountApp(MyContracts, {}, '/employment-contracts?page=3')
  await says('소리샘 음악학원')
  expect(router.currentRoute.value.fullPath).toBe('/employment-contracts')
  expect(buttons(/^\d{4}년 이직원 근로계약/).map((link) => link.getAttribute('href'))).toContain(
    '/employment-contracts/00000000-0000-4000-8000-000000000006',
  )
  expect(buttons(/작성 중/)).toHaveLength(0)
})
