/*
 * Runs the whole certificate extension against the local server: preview and issue, the history
 * with voiding, and the issuer's settings. Issuing takes two steps, since "발급" refers to the
 * preview made by "내용 확인" before it. Many cases change or remove a server row between such steps,
 * or lose a response, and then check both the message and the stored records.
 */
import { expect, it, vi } from 'vitest'
import {
  attestationIssuers,
  attestationPreviews,
  attestations,
} from '../../../local-server/tables/attestations'
import { staffAccess } from '../../../local-server/tables/centers'
import { members } from '../../../local-server/tables/members'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, field, fill, press, says } from '../../../tests/page'
import AttestationsApp from './AttestationsApp.vue'

const server = useLocalServer()
const PATH = '/center/A1/extensions/attestations'
const records = () => server.world.rows(attestations, 'A1').rows
/**
 * The address decides which screen opens and what it preselects. Without an account, the default
 * of `signIn` applies.
 */
const open = async (address: string, account?: string) => {
  await server.signIn(account)
  const opened = await mountApp(AttestationsApp, {}, address)
  await settled()
  return opened
}

it('issues the previewed certificate exactly once, even if the response is lost', async () => {
  const { router } = await open(`${PATH}/issue?kind=enrollment&person=12`)
  await press('내용 확인')
  await says('제출 용도를 입력해 주세요.')
  await fill('제출 용도', '주민센터 제출용')
  await press('내용 확인')
  await says('위 사람은 본 교육기관에 재원 중임을 증명합니다.')
  // Counted after the preview, so the comparison further down covers just the two attempts to
  // issue.
  const before = records().length
  // The server stores the certificate, but the page never learns of it. The second attempt must
  // therefore return that certificate and not make another.
  server.world.faults.push({ route: 'POST /documents/certificates/records/', lost: true })
  await press('발급')
  await says('내용을 바꾸기 전에 같은 요청으로 다시 시도해 주세요.')
  // The input stays locked: a different purpose would issue a second certificate.
  await press('취소', document.querySelector('[role=dialog]')!)
  await says('내용을 바꾸기 전에 같은 요청으로 다시 시도해 주세요.')
  // Cancelling the dialog doesn't unlock the form, because the outcome of the first request is
  // still unknown.
  expect(field('제출 용도').closest('fieldset')!.disabled).toBe(true)
  // Opening the help changes the address, but must not reset the form.
  await router.push({ query: { ...router.currentRoute.value.query, help: '1' } })
  expect(field('제출 용도').value).toBe('주민센터 제출용')
  await press('내용 확인')
  await press('발급')
  await says('증명서를 발급했습니다')
  expect(records()).toHaveLength(before + 1)
  expect(records().at(-1)).toMatchObject({ person_name: '정하린', status: 'issued' })
})

// The link names a person who has left. The search for this kind of certificate filters such
// people out, so the form finds nobody.
it('finds no former employee for a certificate of employment', async () => {
  await open(`${PATH}/issue?kind=employment&person=5`)
  await says('연결된 대상을 찾을 수 없습니다.')
})

// Both events make the preview unusable, but with different reasons. The empty change alters no
// field of the issuer and still has to count as a change; emptying the array removes all stored
// previews.
it.each([
  [
    'the issuer has changed',
    () => server.world.rows(attestationIssuers, 'A1').change(1, {}),
    '발급 정보가 변경되었습니다.',
  ],
  [
    'too much time has passed',
    () => (server.world.rows(attestationPreviews, 'A1').rows.length = 0),
    '확인한 내용이 만료되었습니다.',
  ],
])('requires a new preview when %s', async (_what, happens, reason) => {
  await open(`${PATH}/issue?kind=enrollment&person=12`)
  await fill('제출 용도', '주민센터 제출용')
  await press('내용 확인')
  await says('발급 내용 확인')
  happens()
  await press('발급')
  await says(`${reason} 내용을 다시 확인해 주세요.`)
  // The purpose is not filled in again: the form keeps its input, and a new preview is enough to
  // go on.
  await press('내용 확인')
  await press('발급')
  await says('증명서를 발급했습니다')
})

it('reports that the person has been deleted', async () => {
  await open(`${PATH}/issue?kind=enrollment&person=12`)
  await fill('제출 용도', '주민센터 제출용')
  // The person is removed after the form has loaded them, so the preview is the first request to
  // notice.
  server.world.rows(members, 'A1').remove(12)
  await press('내용 확인')
  await says('발급 대상을 찾을 수 없습니다.')
})

it('reports that a colleague has already voided the certificate', async () => {
  await open(`${PATH}?audience=member&tab=history`)
  await press(/^강유진/)
  await press('발급 취소')
  await fill('취소 사유', '제출처가 바뀌었습니다.')
  // Changes only the server's row. The open page still shows the certificate as issued and lets
  // the user send the request.
  records().find(({ person_name }) => person_name === '강유진')!.status = 'voided'
  await press('발급 취소')
  await says('이미 취소한 증명서입니다.')
})

it('includes only the selected payments, after the user has confirmed them', async () => {
  await open(`${PATH}/issue?kind=tuition&person=3`)
  await fill('제출 용도', '회사 제출용')
  // No payments have been loaded yet, so nothing can be selected and the preview is refused.
  await press('내용 확인')
  await says('증명서에 포함할 납입 내역을 선택해 주세요.')
  // Start in the previous year: in early January there are no payments in the current one.
  await fill('납입 시작일', `${Number(server.world.today.slice(0, 4)) - 1}-01-01`)
  await press('납입 내역 불러오기')
  await says('선택한 납입 금액')
  // The test ticks no payment before this preview, so the loaded ones must start out selected.
  await press('내용 확인')
  await says('납입 금액 합계')
  // For payments a preview alone is not enough: the button stays disabled until the user confirms
  // having compared the records with the actual payments.
  expect(button('발급').disabled).toBe(true)
  field('저장된 수납 내역과 실제 납입·환불 내역을 확인했어요.').click()
  await press('발급')
  await says('증명서를 발급했습니다')
})

it('voids a certificate and shows the reason', async () => {
  await open(`${PATH}?audience=member&tab=history`)
  await press(/^강유진/)
  await says('발급 당시 내용을 보관한 원본입니다.')
  await press('발급 취소')
  await fill('취소 사유', '제출처가 바뀌었습니다.')
  // The first press opened the field for the reason; this one sends it.
  await press('발급 취소')
  await says('제출처가 바뀌었습니다. · 취소일')
  expect(records().find(({ person_name }) => person_name === '강유진')).toMatchObject({ status: 'voided' })
})

it('shows employees what they may see, and opens the form from links only with the right to issue', async () => {
  await server.signIn()
  const access = server.world.rows(staffAccess, 'A1').get(2).resources
  // This object belongs to the server's row, so replacing its `permissions` changes what the
  // account may do from the next request for its rights.
  const grant = access.find(({ key }) => key === 'document-certificates')!
  grant.permissions = { staff_view: true }
  const { router } = await open(`${PATH}?kind=employment&person=2`, 'staff')
  // The link asks for a certificate, but with the right to view alone it must end at the list and
  // not in the form.
  expect(router.currentRoute.value.name).toBe('DocumentCertificates')
  expect(buttons('증명서 발급')).toHaveLength(0)
  await press('전체 내역 보기')
  // The kind and person from the link have to disappear, or the full history would remain narrowed
  // to them.
  expect(router.currentRoute.value.query).toEqual({ tab: 'history' })
  await router.push(`${PATH}?audience=member`)
  await says('이 발급 내역을 조회할 권한이 없습니다.')
  await router.push(PATH)
  grant.permissions = { staff_view: true, staff_issue: true }
  // Signs in and mounts again, so that the page starts with the extended rights.
  const second = await open(`${PATH}?kind=employment&person=2`, 'staff')
  await vi.waitFor(() => expect(second.router.currentRoute.value.name).toBe('DocumentCertificateIssue'))
})

it('shows a missing issuer field only once', async () => {
  await open(PATH)
  await press('증명서 발급 설정')
  await fill('센터 이름', '')
  await press('저장')
  await says('이 항목을 입력해 주세요.')
  // The global pattern counts every occurrence, so the same message shown both at the field and in
  // a summary would give 2.
  expect(document.body.textContent.match(/이 항목을 입력해 주세요/g)).toHaveLength(1)
})

it('keeps the typed issuer when a colleague has saved it first', async () => {
  await open(PATH)
  await press('증명서 발급 설정')
  await fill('대표자', '새대표')
  server.world.rows(attestationIssuers, 'A1').change(1, {})
  await press('저장')
  await says('최신 설정을 불러오면 현재 입력 내용이 최신 값으로 바뀝니다.')
  expect(field('대표자').value).toBe('새대표')
  // Saving stays blocked until the latest settings are loaded, so the typed name can't overwrite
  // the colleague's version.
  expect(button('저장').disabled).toBe(true)
  await press('최신 설정 불러오기')
  // Loading would discard the typed name, so the page asks first and this press agrees.
  await press('나가기')
  await vi.waitFor(() => expect(field('대표자').value).toBe('정우진'))
  await fill('대표자', '새대표')
  await press('저장')
  await vi.waitFor(() =>
    expect(server.world.rows(attestationIssuers, 'A1').get(1).issuer.representative).toBe('새대표'),
  )
})
