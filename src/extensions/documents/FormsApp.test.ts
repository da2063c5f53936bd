import { beforeAll, expect, it, vi } from 'vitest'
import { formRequests, formTemplates } from '../../../local-server/tables/documentForms'
import { members } from '../../../local-server/tables/members'
import { prospects } from '../../../local-server/tables/prospects'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, field, fill, press, says } from '../../../tests/page'
import FormsApp from './FormsApp.vue'

const server = useLocalServer()
beforeAll(fetchPanels)
const rows = () => server.world.rows(formRequests, 'A1')
const template = (id: number) => server.world.rows(formTemplates, 'A1').get(id)
async function open(query = '', account = 'owner') {
  await server.signIn(account)
  const opened = await mountApp(FormsApp, {}, `/center/A1/extensions/forms${query}`)
  await settled()
  return opened
}
const openRequest = async (id: number) => {
  const opened = await open(`?request=${id}`)
  await says('받는 사람')
  return opened
}
const tick = (label: RegExp) =>
  [...document.querySelectorAll('label')].findLast((one) => label.test(one.textContent))!.click()
const dialogs = () => document.querySelectorAll('[role=dialog]').length

it('explains missing rights, and sends no other request', async () => {
  server.world.faults.push({ route: 'GET /documents/forms/templates/', status: 500 })
  await open('?request=7', 'teacher')
  await says('신청서·동의서 사용 권한이 없습니다. 센터 관리자에게 권한을 요청해 주세요.')
  expect(server.world.faults).toHaveLength(1)
})

it('sends a form only after its example has been completed and confirmed', async () => {
  await open()
  await press('양식 관리')
  await press('회원 가입 신청서')
  await press('개인정보 동의 예시 넣기')
  await says('예시의 빈칸을 채우면 작성 요청을 시작할 수 있습니다.')
  const reading = server.hold('GET /documents/forms/templates/')
  await press('저장')
  await vi.waitFor(() => expect(template(1)).toMatchObject({ ready: false, revision: 2 }))
  // Opened again before the list has reloaded, the form must contain the saved content.
  await reading.asked
  await press('회원 가입 신청서')
  const texts = [...document.querySelectorAll<HTMLTextAreaElement>('[role=dialog] textarea')]
  await fill(texts.at(-1)!, '1년 동안 보관합니다.')
  tick(/센터 안내와 동의 내용을 확인했습니다/)
  await press('저장')
  await vi.waitFor(() => expect(template(1)).toMatchObject({ ready: true, revision: 3 }))
  expect(template(1).consents).toHaveLength(3)
  reading.release()
})

it("merges the edits of a form with a colleague's, and handles a lost response", async () => {
  await open()
  await press('양식 관리')
  await press('여름 캠프 참가 동의서')
  const { consents } = template(2)
  server.world.rows(formTemplates, 'A1').change(2, {
    intro: '동료의 안내',
    consents: [{ ...consents[0]!, label: '동료의 제목', required: !consents[0]!.required }, consents[1]!],
  })
  await fill('양식 이름', '겨울 캠프 참가 동의서')
  const [, text] = document.querySelectorAll<HTMLTextAreaElement>('[role=dialog] textarea')
  await fill(text!, '새 내용')
  await press('저장')
  await press('최신 정보 확인하고 내 입력 유지')
  await says('최신 정보를 반영했습니다.')
  server.world.faults.push({ route: 'PATCH /documents/forms/templates/{id}/', lost: true })
  await press('저장')
  await says('입력한 내용은 그대로이니 다시 저장해 주세요.')
  await fill('양식 이름', '겨울 캠프 동의서')
  await press('저장')
  await vi.waitFor(() => expect(template(2).name).toBe('겨울 캠프 동의서'))
  expect(template(2).intro).toBe('동료의 안내')
  expect(template(2).consents[0]).toMatchObject({
    label: '동료의 제목',
    body: '새 내용',
    required: !consents[0]!.required,
  })
})

it('asks before edits of a form are lost, but ignores a different order of fields', async () => {
  await open()
  await press('양식 관리')
  await press('회원 가입 신청서')
  await press('입력 항목 변경')
  tick(/^학교·직장$/)
  await settled()
  await press('취소')
  await says('저장하지 않고 나갈까요?')
  await press('계속 작성')
  tick(/^학교·직장$/)
  await settled()
  await press('취소')
  await vi.waitFor(() => expect(dialogs()).toBe(0))
})

it('creates one link for a prospect, even if the response is lost and the name was corrected', async () => {
  const before = rows().rows.length
  await open('?compose=signup&prospect=3')
  const { name } = server.world.rows(prospects, 'A1').get(3)
  await vi.waitFor(() => expect(field('받는 사람 이름').value).toBe(name))
  server.world.faults.push({ route: 'POST /documents/forms/requests/', lost: true })
  await press('작성 링크 만들기')
  await says('다시 눌러도 한 번만 처리됩니다.')
  await fill('받는 사람 이름', `${name} 보호자`)
  await press('작성 링크 만들기')
  await press('등록된 내용 보기')
  await says('아직 작성하지 않았습니다.')
  await says(`받는 사람 ${name} ·`)
  expect(rows().rows).toHaveLength(before + 1)
  expect(rows().rows.at(-1)).toMatchObject({ prospect_id: '3', member_id: null })
})

it("locks the recipient's fields while the prospect is loading", async () => {
  const late = server.hold('GET /member/prospect/{id}/')
  await open('?compose=signup&prospect=3')
  const locked = () => ['받는 사람 이름', '받는 사람 연락처'].map((label) => field(label).disabled)
  expect(locked()).toEqual([true, true])
  late.release()
  await vi.waitFor(() => expect(locked()).toEqual([false, false]))
  expect(field('받는 사람 이름').value).toBe(server.world.rows(prospects, 'A1').get(3).name)
})

it('preselects the guardian of the member that a consent form was opened for', async () => {
  await open('?compose=consent&member=12')
  await vi.waitFor(() => expect(field('받는 사람 이름').value).toBe('정하린'))
  await fill('받는 사람 연락처', '123')
  await press('작성 링크 만들기')
  await says('받는 사람의 이름과 연락처를 확인해 주세요.')
  await fill('받는 사람 이름', '정회원')
  await fill('받는 사람 연락처', '01022223333')
  await press('작성 링크 만들기')
  await says('요청 상세')
  await settled()
  expect(rows().rows.at(-1)).toMatchObject({
    title: '여름 캠프 참가 동의서',
    member_id: 12,
    recipient_name: '정회원',
    recipient_phone: '010-2222-3333',
  })
  const { public_path } = rows().rows.at(-1)!
  expect(field('작성 링크').value).toBe(`${location.origin}${public_path}#${encodeURIComponent('정하린')}`)
})

it('offers no second request when all records are shown after the first', async () => {
  await open('?compose=consent&member=12')
  await vi.waitFor(() => expect(field('받는 사람 이름').value).toBe('정하린'))
  await fill('받는 사람 연락처', '01022223333')
  await press('작성 링크 만들기')
  await says('요청 상세')
  await press('닫기')
  await vi.waitFor(() => expect(dialogs()).toBe(0))
  await press('전체 내역 보기')
  await settled()
  expect(dialogs()).toBe(0)
})

it.each([
  ['a plain list', (results: object[]) => results],
  ['a page without a count', (results: object[]) => ({ results })],
])('shows the requests from %s', async (_, answerOf) => {
  const body = answerOf(rows().rows.slice(0, 2))
  server.world.faults.push({ route: 'GET /documents/forms/requests/', status: 200, body })
  await open()
  await says('총 2건')
  await says(rows().get(2).recipient_name)
})

it('marks a consent form whose name differs from the member it belongs to', async () => {
  const { submission, member_id } = rows().get(9)
  submission!.answers.name = '한가을'
  await open()
  await vi.waitFor(() => expect(document.body.textContent.match(/이름 확인/g)).toHaveLength(1))
  await openRequest(9)
  const { name } = server.world.rows(members, 'A1').get(member_id)
  await says(`${name} 님의 문서 내역에 있는데 한가을 님으로 작성되었습니다.`)
})

it('opens only the new request if the address also contains an existing one', async () => {
  await open('?compose=signup&request=7')
  await says('링크를 받을 사람')
  expect(document.body.textContent).not.toContain('요청 상세')
})

it('requests a correction with a new link', async () => {
  await openRequest(7)
  await says('문하린')
  const { public_path } = rows().get(7)
  await press('수정 요청')
  await fill('수정할 내용', ' 생일이 없습니다. ')
  await press('수정 요청')
  await says('이전 링크는 중지되었습니다. 새 작성 링크를 전달해 주세요.')
  const now = rows().get(7)
  expect(now.public_path).not.toBe(public_path)
  expect(now.events.at(-1)!.reason).toBe('생일이 없습니다.')
  expect(field('새 작성 링크').value).toContain(now.public_path)
  await vi.waitFor(() => expect(document.activeElement!.textContent).toContain(now.title))
})

it('does not send a form that a colleague is still editing', async () => {
  await open('?compose=consent&member=12')
  await vi.waitFor(() => expect(field('받는 사람 이름').value).toBe('정하린'))
  await fill('받는 사람 연락처', '01022223333')
  template(2).ready = false
  await press('작성 링크 만들기')
  await says('내용을 확인하지 않은 양식은 보낼 수 없습니다.')
})

it('continues with the latest request after a colleague was faster', async () => {
  await openRequest(1)
  await press('요청 취소')
  rows().change(1, { status: 'submitted' })
  await fill('취소 이유', '전화로 등록')
  await press('요청 취소')
  await says('다른 직원이 먼저 처리한 요청입니다.')
  await says('신청서가 제출되었습니다.')
  await press('돌아가기')
  await press('나가기')
  await vi.waitFor(() => expect(button('수정 요청').disabled).toBe(false))
})

it('links an application to the member it was sent to, exactly once', async () => {
  await openRequest(6)
  await says('요청 대상 회원: 정도윤')
  await press('확인하고 처리 완료')
  server.world.faults.push({ route: 'POST /documents/forms/requests/{id}/link/', lost: true })
  await press('확인하고 연결')
  await says('이미 처리되었는지 확인한 뒤 다시 시도해 주세요.')
  await press('취소')
  await says('신청서 검토와 회원 연결이 완료되었습니다.')
  expect(rows().get(6)).toMatchObject({ status: 'completed', member_id: 15 })
})

it('removes a deleted request from the screen', async () => {
  await openRequest(7)
  await press('수정 요청')
  await fill('수정할 내용', '생일')
  server.world.faults.push({
    route: 'POST /documents/forms/requests/{id}/revise/',
    status: 404,
    body: { detail: '삭제된 요청입니다.' },
  })
  await press('수정 요청')
  await says('삭제된 요청입니다.')
  await settled()
  expect(document.body.textContent).not.toContain('harin@example.com')
  await press('다시 불러오기')
  await says('harin@example.com')
})

it('keeps the typed reason when the server refuses without an explanation', async () => {
  await openRequest(1)
  await press('요청 취소')
  await fill('취소 이유', '전화로 등록')
  server.world.faults.push({ route: 'POST /documents/forms/requests/{id}/cancel/', status: 400, body: {} })
  await press('요청 취소')
  await says('요청을 처리하지 못했습니다. 다시 시도해 주세요.')
  expect(field('취소 이유').value).toBe('전화로 등록')
  await press('요청 취소')
  await says('취소된 요청입니다. 작성 링크는 사용할 수 없습니다.')
  expect(rows().get(1).status).toBe('cancelled')
})

it('does not copy a link that expired while the device was asleep', async () => {
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  await openRequest(1)
  await press('링크 복사')
  await vi.waitFor(() => expect(copied).toHaveBeenCalledOnce())
  // While the device was asleep, `performance.now()` stood still; its clock and the server's went on.
  const later = Date.parse(rows().get(1).expires_at) + 1_000
  server.world.now = new Date(later)
  vi.spyOn(Date, 'now').mockReturnValue(later)
  await press(/링크 복사|복사 완료/)
  await says('작성 기한이 지나 이 링크로는 제출할 수 없습니다.')
  expect(copied).toHaveBeenCalledOnce()
  expect(buttons('문자 작성')).toEqual([])
  vi.restoreAllMocks()
})
