import { beforeEach, expect, it, vi } from 'vitest'
import { formRequests } from '../../../local-server/tables/documentForms'
import { browserFetch } from '../../../local-server/testClient'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, field, fill, notices, paste, press, says } from '../../../tests/page'
import PublicForm from './PublicForm.vue'

const server = useLocalServer()
const SUBMIT = 'POST /documents/forms/public/{token}/'
const READ = 'GET /documents/forms/public/{token}/'
beforeEach(() => vi.stubGlobal('fetch', browserFetch(server)))

const stored = (id = 1) => server.world.rows(formRequests, 'A1').get(id)
async function open(id = 1, member = '') {
  const opened = await mountApp(PublicForm, {}, `${stored(id).public_path}#${encodeURIComponent(member)}`)
  await settled()
  return opened
}
const key = (name: string, of: Element) =>
  of.dispatchEvent(new KeyboardEvent('keydown', { key: name, bubbles: true, cancelable: true }))
function sign() {
  const pad = document.querySelector('[role=application]')!
  for (const name of ['Enter', 'ArrowRight', 'ArrowDown', 'Enter']) key(name, pad)
}
const hasSignature = () => !document.body.textContent.includes('이곳에 서명해 주세요')
async function agreeToAll() {
  for (const box of document.querySelectorAll<HTMLElement>('[role=checkbox]')) box.click()
  await settled()
}
/** Fills in the form up to the submit button. */
async function fillAll() {
  await press('작성 시작')
  await fill('회원 이름', '한새봄')
  await fill('주 연락처', '010-2222-3333')
  await press('다음')
  await agreeToAll()
  await press('다음')
  await fill('작성자 이름', '한겨울')
  await fill('회원과의 관계', '아버지')
  sign()
  await settled()
}

it('requests only forms, whatever the link contains', async () => {
  // Stub again instead of spying on the existing stub: restoring a spy later would bring that stub back in
  // other files.
  const asked = vi.fn(browserFetch(server))
  vi.stubGlobal('fetch', asked)
  await mountApp(PublicForm, {}, '/forms/..%2F..%2F..%2Fmember%2F2')
  await says('사용할 수 없는 링크입니다.')
  expect(asked).not.toHaveBeenCalled()
})

it('leads from the start to the receipt, and shows and focuses invalid fields', async () => {
  await open()
  await says('한빛 태권도')
  await says('가입 전에 수업 시간표와 환불 규정을 확인해 주세요.')
  await press('작성 시작')
  await fill('주 연락처', '123')
  await press('다음')
  await says('회원 이름을 입력해 주세요.')
  await says('연락처를 확인해 주세요.')
  expect(document.activeElement).toBe(field('회원 이름'))
  await fill('회원 이름', '한새봄')
  await paste('주 연락처', '+82 10-2222-3333')
  field('주 연락처').dispatchEvent(new FocusEvent('blur'))
  await press('다음')
  await press('다음')
  await says('필수 동의 항목을 확인해 주세요.')
  const names = [...document.querySelectorAll<HTMLButtonElement>('[role=checkbox]')].map(({ labels }) =>
    labels[0]!.textContent.replace(/\s+/g, ' ').trim(),
  )
  expect(names).toEqual([
    '위 내용을 확인하고 동의합니다. 개인정보 수집·이용 동의 (필수)',
    '위 내용을 확인하고 동의합니다. 수업 사진 촬영·게시 동의 (선택)',
  ])
  await agreeToAll()
  await press('다음')
  await press('서명하고 제출')
  await says('작성자 이름을 입력해 주세요.')
  await says('서명 영역에 서명해 주세요.')
  await fill('작성자 이름', ' 한겨울 ')
  await fill('회원과의 관계', '아버지')
  sign()
  await settled()
  await press('서명하고 제출')
  await says('신청서가 제출되었습니다.')
  await says('접수번호')
  expect(stored()).toMatchObject({
    status: 'submitted',
    submission: { signer_name: '한겨울', answers: { name: '한새봄', email: '' } },
  })
})

it('leaves out no date that was typed incompletely', async () => {
  await open()
  await press('작성 시작')
  await fill('회원 이름', '한새봄')
  await fill('주 연락처', '010-2222-3333')
  const birth = field('생년월일')
  const validity = vi.spyOn(birth, 'validity', 'get').mockReturnValue({ badInput: true } as ValidityState)
  await press('다음')
  await vi.waitFor(() => expect(notices()).toEqual(['생년월일: 날짜를 확인해 주세요.']))
  expect(document.activeElement).toBe(birth)
  validity.mockRestore()
  await press('다음')
  await says('2 / 3단계')
})

it("names the member the form is about, and asks before another child's name is accepted", async () => {
  await open(2, '한새봄')
  await says('한새봄 님에 대한 문서입니다.')
  await press('작성 시작')
  await fill('회원 이름', '한가을')
  await fill('주 연락처', '010-2222-3333')
  await press('다음')
  await says('한가을 님의 문서는 따로 받은 링크에서 작성해 주세요.')
  await press('이름 수정')
  await says('한새봄 님의 이름을 입력해 주세요.')
  await press('다음')
  await press('한새봄 님의 문서가 맞음')
  await says('2 / 3단계')
  await press('이전')
  await says('한새봄 님에 대한 문서입니다.')
  await fill('회원 이름', '한 새봄')
  await press('다음')
  await says('2 / 3단계')
})

it('asks for a new signature after any signed content has changed', async () => {
  await open()
  await fillAll()
  expect(hasSignature()).toBe(true)
  await fill('작성자 이름', '한가을')
  await says('내용이 변경되었습니다. 확인 후 다시 서명해 주세요.')
  expect(hasSignature()).toBe(false)
  sign()
  await settled()
  expect(document.body.textContent).not.toContain('내용이 변경되었습니다.')
})

it('goes back step by step with all input, and leaves the form only from the first step', async () => {
  const { router } = await open()
  await fillAll()
  const back = async () => {
    router.back()
    await settled()
  }
  await back()
  await says('2 / 3단계')
  await back()
  expect(field('회원 이름').value).toBe('한새봄')
  await press('다음')
  await press('다음')
  expect(hasSignature()).toBe(true)
  await press('서명하고 제출')
  await says('신청서가 제출되었습니다.')
  await settled()
  expect(router.currentRoute.value.query).toEqual({})
})

it('submits exactly once, even if the response is lost', async () => {
  await open()
  await fillAll()
  server.world.faults.push({ route: SUBMIT, lost: true })
  await press('서명하고 제출')
  await says('제출 결과를 확인하지 못했습니다. 작성 내용은 유지됩니다.')
  await press('서명하고 제출')
  await says('신청서가 제출되었습니다.')
  expect(document.body.textContent).not.toContain('먼저 제출한 내용으로')
  expect(stored().submissions).toHaveLength(1)
})

const MINUTE = 60_000
const OF_OTHER = '다른 보호자가 제출한 내용일 수 있습니다.'
it.each([
  ['earlier', -MINUTE, 0, OF_OTHER],
  ['at that moment', 0, 0, '신청서가 제출되었습니다.'],
  // `performance.now()` stops while a phone sleeps.
  ['at that moment, before the phone slept', 0, 30 * MINUTE, '신청서가 제출되었습니다.'],
  ['while the phone slept', 10 * MINUTE, 30 * MINUTE, OF_OTHER],
])(
  "distinguishes the user's own form from another guardian's: submitted %s",
  async (_when, at, slept, sentence) => {
    await open()
    await fillAll()
    const now = Date.now()
    server.world.faults.push({ route: SUBMIT, status: 503 })
    await press('서명하고 제출')
    await says('제출 결과를 확인하지 못했습니다.')
    Object.assign(stored(), { status: 'submitted', submitted_at: new Date(now + at).toISOString() })
    vi.useFakeTimers({ toFake: ['Date'], now: now + slept })
    await press('서명하고 제출')
    await says(sentence)
    await says('제출 시각')
  },
)

it("shows another guardian's form if it was submitted while the user filled in theirs", async () => {
  await open()
  await fillAll()
  Object.assign(stored(), { status: 'submitted', submitted_at: new Date(Date.now() - 1000).toISOString() })
  await press('서명하고 제출')
  await says('신청서가 이미 제출되어 있습니다.')
  await says(OF_OTHER)
})

it('says that the centre has the earlier version if the user edits a submitted form', async () => {
  await open()
  await fillAll()
  server.world.faults.push({ route: SUBMIT, lost: true })
  await press('서명하고 제출')
  await says('제출 결과를 확인하지 못했습니다.')
  await fill('회원과의 관계', '할아버지')
  sign()
  await settled()
  await press('서명하고 제출')
  await says('그 뒤에 바꾼 내용과 동의는 반영되지 않았습니다.')
  expect(stored().submission!.signer_relation).toBe('아버지')
})

it('opens the step with the field that the server rejected, and keeps all input', async () => {
  await open()
  await fillAll()
  server.world.faults.push({ route: SUBMIT, status: 400, body: { answers: { tel: ['없는 번호입니다.'] } } })
  await press('서명하고 제출')
  await says('1 / 3단계')
  await settled()
  expect(document.activeElement).toBe(field('주 연락처'))
  expect(field('회원 이름').value).toBe('한새봄')
  await press('다음')
  await press('다음')
  expect(hasSignature()).toBe(true)
})

it.each([
  [{ status: 410, body: {} }, '작성 기한이 지났거나 사용할 수 없는 링크입니다.'],
  [{ status: 410, body: { detail: '어제까지였습니다.' } }, '어제까지였습니다.'],
  [{ status: 200, body: { status: 'expired' } }, '작성 기한이 지났거나 사용할 수 없는 링크입니다.'],
  [{ status: 200, body: { status: 'cancelled' } }, '취소된 작성 요청입니다. 센터에 문의해 주세요.'],
  [{ lost: true }, '신청서를 불러오지 못했습니다. 연결 상태를 확인한 뒤 다시 확인해 주세요.'],
])('%o: explains why there is no form, and can load again', async (fault, sentence) => {
  server.world.faults.push({ route: READ, ...fault })
  await open()
  await says('작성 링크를 확인해 주세요')
  await says(sentence)
  await press('다시 확인')
  await says('작성 시작')
})

it('shows an earlier submission without thanking for it, and shows what must be corrected', async () => {
  stored(7).kind = 'consent'
  const { wrapper } = await open(7)
  await says('동의서가 이미 제출되어 있습니다.')
  await says('제출 시각')
  await says('접수번호')
  expect(document.body.textContent).not.toContain('감사합니다')
  wrapper.unmount()
  await open(5)
  await says('생년월일과 비상 연락처를 다시 확인해 주세요.')
  expect(button('작성 시작')).toBeTruthy()
})
