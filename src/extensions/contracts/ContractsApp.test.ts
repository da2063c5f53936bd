import { expect, it, vi } from 'vitest'
import { staffAccess } from '../../../local-server/tables/centers'
import { contracts } from '../../../local-server/tables/contracts'
import { employees } from '../../../local-server/tables/employees'
import { pdf } from '../../../local-server/tables/extensions'
import { changeFile } from '../../../tests/changedFile'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, chooseFiles, field, fill, press, says } from '../../../tests/page'
import { confirmAll, sign, useOwnViewer } from '../../../tests/signing'
import { contractsApi } from './api'
import ContractsApp from './ContractsApp.vue'
import type { ContractRequest } from './records'

/** Replaces the PDF viewer by a button that reports all pages as viewed. */
useOwnViewer()
const server = useLocalServer()
const PATH = '/center/A1/extensions/contracts'
const ID = '00000000-0000-4000-8000-000000000008'
const stored = () => server.world.rows(contracts).rows
const draft = () => stored().find(({ id }) => id === 8)!

async function open(address: string, account?: string) {
  await server.signIn(account)
  const opened = await mountApp(ContractsApp, {}, PATH + address)
  await settled()
  return opened
}
async function prepareSignature(password = 'orvena') {
  await press('모든 쪽 보기')
  await confirmAll()
  await sign()
  await fill('사업주 측 현재 계정 비밀번호', password)
}

async function chooseFile(name = '계약.pdf', content = pdf('계약', { pages: 3 })) {
  const file = new File([await content.arrayBuffer()], name)
  chooseFiles([file])
  await settled()
  return file
}

async function compose() {
  const opened = await open('/new?staff=2')
  await says('서명할 직원 계정')
  const enter = { key: 'Enter', bubbles: true }
  document.querySelector('button[role=combobox]')!.dispatchEvent(new KeyboardEvent('keydown', enter))
  const account = await vi.waitFor(() => button('이직원 · staff'))
  account.dispatchEvent(new KeyboardEvent('keydown', enter))
  await fill('사업주 측 서명자 이름', '김대표')
  return opened
}

it('creates a contract exactly once, even if the response is lost and the title was corrected since', async () => {
  const { router } = await compose()
  expect(field('계약 제목').value).toBe('이직원 근로계약')
  expect(button('저장하고 내용 확인').disabled).toBe(true)
  await chooseFile('계약.hwp')
  await says('PDF 파일만 올릴 수 있습니다.')
  await chooseFile()
  const before = stored().length
  server.world.faults.push({ route: 'POST /documents/contracts/contracts/', lost: true })
  await press('저장하고 내용 확인')
  await says('저장 결과를 확인하지 못했습니다.')
  await fill('계약 제목', '이직원 새 근로계약')
  await press('저장하고 내용 확인')
  await press('등록된 내용 보기')
  await settled()
  expect(stored()).toHaveLength(before + 1)
  expect(stored().at(-1)).toMatchObject({ status: 'draft', company_name: '한빛 태권도', pages: 3 })
  expect(router.currentRoute.value).toMatchObject({ name: 'EmploymentContracts', query: { staff: '2' } })
  await says('계약서 내용 확인')
})

it("lists contracts that are still waiting for a signature, and doesn't mistake one for the new contract", async () => {
  const waiting = stored().find(({ id }) => id === 6)!
  waiting.title = '이직원 근로계약'
  await compose()
  await says('서명을 기다리는 계약이 있습니다. 새 계약으로 바꾸려면 먼저 취소해 주세요.이직원 근로계약')
  await chooseFile()
  const before = stored().length
  server.world.faults.push({ route: 'POST /documents/contracts/contracts/', status: 503 })
  await press('저장하고 내용 확인')
  await says('저장 결과를 확인하지 못했습니다.')
  await fill('사업주 측 서명자 이름', '김새대표')
  await press('저장하고 내용 확인')
  await says('계약서 내용 확인')
  expect(stored()).toHaveLength(before + 1)
  expect(stored().at(-1)).toMatchObject({ employer_name: '김새대표' })
})

it.each<[string, Response, () => unknown]>([
  ['1~20페이지의 PDF를 올려 주세요.', pdf('계약', { pages: 21 }), () => {}],
  ['PDF를 읽을 수 없습니다. 암호가 없는 일반 PDF로 다시 저장해 주세요.', new Response('계약'), () => {}],
  [
    '이 직원에게 연결된 계정이 아닙니다.',
    pdf('계약'),
    () => (server.world.rows(employees, 'A1').get(2).linked_users = []),
  ],
])('explains why a contract is rejected: %s', async (reason, content, happens) => {
  await compose()
  await chooseFile('계약.pdf', content)
  happens()
  await press('저장하고 내용 확인')
  await says(reason)
})

it('asks to choose a file again that has changed since', async () => {
  await compose()
  changeFile(await chooseFile())
  await press('저장하고 내용 확인')
  await says('선택한 뒤에 파일이 바뀌었거나 옮겨졌습니다. 파일을 다시 선택해 주세요.')
  await chooseFile()
  await press('저장하고 내용 확인')
  await says('계약서 내용 확인')
})

it('keeps text that was entered while the employee was loading', async () => {
  const late = server.hold('GET /documents/contracts/staff/')
  await open('/new?staff=2')
  await fill('계약 제목', '2027년 연봉 계약')
  await chooseFile('연봉.pdf')
  late.release()
  await says('서명할 직원 계정')
  expect(field('계약 제목').value).toBe('2027년 연봉 계약')
  await says('연봉.pdf')
})

it('offers an account linked meanwhile when the employee is chosen again, and keeps the input', async () => {
  await open('/new?staff=4')
  await says('연결된 직원 계정이 없습니다. 직원 상세에서 오르베나 계정을 연결한 후 다시 선택해 주세요.')
  await fill('계약 제목', '복직 계약')
  const staff = server.world.rows(employees, 'A1')
  staff.get(4).linked_users = staff.get(2).linked_users
  field('계약할 직원').click()
  await press('김사범')
  await says('서명할 직원 계정')
  expect(field('계약 제목').value).toBe('복직 계약')
})

it('asks before another employee is chosen for a contract with input', async () => {
  await open('/new?staff=2')
  await fill('계약 제목', '바뀐 제목')
  await fill('사업주 측 서명자 이름', '김대표')
  const clear = () => press('검색 초기화')
  await clear()
  await says('계약할 직원을 변경할까요?')
  await press('계속 작성')
  expect(field('계약 제목').value).toBe('바뀐 제목')
  await clear()
  await press('직원 변경')
  expect([field('계약 제목').value, field('사업주 측 서명자 이름').value]).toEqual(['', '김대표'])
})

it('lets the employer sign only after viewing all pages, and only once', async () => {
  await open(`?contract=${ID}`)
  await confirmAll()
  await sign()
  await fill('사업주 측 현재 계정 비밀번호', 'orvena')
  expect(button('서명 링크 만들기').disabled).toBe(true)
  await press('모든 쪽 보기')
  server.world.faults.push({ route: 'POST /documents/contracts/contracts/{id}/request/', lost: true })
  await press('서명 링크 만들기')
  await says('다시 눌러도 한 번만 처리됩니다.')
  expect(field('사업주 측 현재 계정 비밀번호').value).toBe('')
  await fill('사업주 측 현재 계정 비밀번호', 'orvena')
  await press('서명 링크 만들기')
  await says('직원에게 서명 링크를 공유해 주세요')
  expect(draft().signatures).toHaveLength(1)
  expect(field('직원 서명 링크').value).toBe(`${location.origin}/employment-contracts/${ID}`)
})

it('stores a rejected password nowhere, and keeps all other input for the next attempt', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  await open(`?contract=${ID}`)
  await prepareSignature('not-my-password')
  await press('서명 링크 만들기')
  await says('비밀번호가 올바르지 않습니다.')
  const kept = JSON.stringify([log.mock.calls, { ...localStorage }, { ...sessionStorage }])
  expect(kept + document.body.innerHTML).not.toContain('not-my-password')
  const body: ContractRequest = {
    revision: 1,
    source_sha256: '',
    signature: { width: 600, height: 200, strokes: [] },
    content_confirmed: true,
    authority_confirmed: true,
    expires_days: 14,
    request_id: 'x',
    password: 'not-my-password',
  }
  const refusal = await contractsApi.request('A1', ID, body).catch((cause: unknown) => cause)
  expect(JSON.stringify(refusal)).toContain('ERR_BAD_REQUEST')
  expect(JSON.stringify(refusal)).not.toContain('not-my-password')
  await fill('사업주 측 현재 계정 비밀번호', 'orvena')
  expect(button('서명 링크 만들기').disabled).toBe(false)
  log.mockRestore()
})

it("shows a colleague's change before the contract can be signed or cancelled", async () => {
  await open(`?contract=${ID}`)
  await prepareSignature()
  Object.assign(draft(), { status: 'cancelled', reason: '잘못 올렸습니다.', revision: 2 })
  await press('서명 링크 만들기')
  await says('계약 상태가 변경되었습니다.')
  expect([button('서명 링크 만들기').disabled, button('계약 요청 취소').disabled]).toEqual([true, true])
  await press('최신 내역 불러오기')
  await says('취소 사유')
  await says('잘못 올렸습니다.')
})

it('cancels with a reason and updates the list', async () => {
  const { router } = await open(`?staff=2&contract=${ID}`)
  await press('계약 요청 취소')
  await fill('계약 취소 사유', ' 급여를 고칩니다. ')
  await press('계약 요청 취소')
  await says('급여를 고칩니다.')
  expect(draft()).toMatchObject({ status: 'cancelled', reason: '급여를 고칩니다.' })
  await press('닫기')
  await vi.waitFor(() => expect(router.currentRoute.value.query).toEqual({ staff: '2' }))
  await says('이직원의 계약 내역을 보고 있습니다.')
})

it('explains why nothing was cancelled if the employee has signed meanwhile', async () => {
  const waiting = stored().find(({ id }) => id === 6)!
  await open('?contract=00000000-0000-4000-8000-000000000006')
  await press('계약 요청 취소')
  await fill('계약 취소 사유', '급여를 고칩니다.')
  Object.assign(waiting, { status: 'completed', revision: 2 })
  await press('계약 요청 취소')
  await says('계약 상태가 변경되었습니다.')
  await vi.waitFor(() => expect(button('계약 요청 취소').disabled).toBe(true))
  await press('돌아가기')
  await says('양쪽의 서명이 완료되었습니다.')
  expect(waiting.status).toBe('completed')
})

it('offers only what the user has the right to do', async () => {
  await server.signIn()
  const grant = server.world
    .rows(staffAccess, 'A1')
    .get(2)
    .resources.find(({ key }) => key === 'employment-contracts')!
  await open('', 'staff')
  await says('전자 근로계약 사용 권한이 없습니다.')
  grant.permissions = { view: true }
  await open(`?compose=1&contract=${ID}`, 'staff')
  await says('계약서 내용 확인')
  expect([...buttons('계약 등록'), ...buttons('계약 요청 취소'), ...buttons('서명 링크 만들기')]).toEqual([])
  grant.permissions = { view: true, manage: true }
  const { router } = await open('?compose=1&staff=2', 'staff')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('EmploymentContractCreate'))
  expect(router.currentRoute.value.query).toEqual({ staff: '2' })
})
