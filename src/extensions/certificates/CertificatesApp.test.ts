import { defineComponent, h } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { beforeAll, expect, it, onTestFinished, vi } from 'vitest'
import {
  certificateAssets,
  certificateDrafts,
  certificateIssues,
  certificateTemplates,
} from '../../../local-server/tables/certificates'
import { staffAccess } from '../../../local-server/tables/centers'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { buildMemberToolMenu } from '@/api/memberTools'
import * as recipients from '@/api/notificationRecipients'
import MemberExtensionsTab from '@/components/member/detail/MemberExtensionsTab.vue'
import { useListScrollRestoration } from '@/composables/useListViewState'
import { guardDoubleClicks } from '@/core/doubleClick'
import * as download from '@/utils/download'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, chooseFiles, doubleClick, field, fill, press, says } from '../../../tests/page'
import CertificatesApp from './CertificatesApp.vue'
import { freshIssueData } from './issueData'

const server = useLocalServer()
beforeAll(fetchPanels)
beforeAll(guardDoubleClicks)
const rows = () => server.world.rows(certificateIssues, 'A1').rows
const drafts = () => server.world.rows(certificateDrafts, 'A1').rows
const templates = () => server.world.rows(certificateTemplates, 'A1').rows
async function open(address = '', user = 'owner') {
  await server.signIn(user)
  const opened = await mountApp(CertificatesApp, {}, `/center/A1/extensions/certificates${address}`)
  await settled()
  return opened
}
/** Adds guests as recipients, one for each line of `names`, and opens the wizard's last step. */
async function compose(names: string) {
  const opened = await open('/issue?template=4')
  await press('대상자 선택')
  await press('이름 직접 입력 · 외부 대상자 추가')
  await fill('외부 대상자 이름', names)
  await press('이름 추가')
  await press('발급 내용 확인')
  return opened
}

it('issues exactly once, even after a lost response, and saves one PDF', async () => {
  const saved = vi.spyOn(download, 'saveFile').mockResolvedValue(undefined)
  const { router } = await compose('박보호\n\n 이보호 \n')
  await press('발급')
  await says('상장 발급 확인')
  server.world.faults.push({ route: 'POST /certificates/batches/', lost: true })
  await press('2명 발급 확정')
  await says('다시 누르면 같은 발급 요청의 결과를 확인합니다.')
  await press('2명 발급 확정')
  await vi.waitFor(() => expect(rows().filter(({ title }) => title === '임명장')).toHaveLength(2))
  await settled()
  expect(drafts()).toEqual([])
  for (const row of rows()) if (row.due) row.due = 1
  await press('발급 내역 보기')
  await says('총 26건')
  expect(router.currentRoute.value.fullPath).toBe('/center/A1/extensions/certificates?tab=history')
  await press('현재 페이지 발급 완료 선택')
  await press('선택 PDF 내려받기')
  await vi.waitFor(() => expect(saved.mock.calls[0]?.[1]).toBe('상장_발급본.pdf'))
})

it('leaves out no name that was typed but not added', async () => {
  await compose('박보호')
  await press('이전 단계')
  await press('이름 직접 입력 · 외부 대상자 추가')
  await fill('외부 대상자 이름', '이보호')
  await press('이름 직접 입력 · 외부 대상자 추가')
  const reason = [...document.querySelectorAll('p')].find(({ textContent }) => textContent.includes('지우면'))
  expect(reason?.closest('[data-state=closed]')).toBeNull()
  expect([button('발급 내용 확인').disabled, button('3. 확인·발급').disabled]).toEqual([true, true])
  await press('이전 단계')
  await press('대상자 선택')
  await press('이름 추가')
  await press('발급 내용 확인')
  await says('개별 내용 수정 (2명)')
})

it('leaves out only one person on a double click', async () => {
  await compose('박보호\n이보호\n최보호')
  await press('이전 단계')
  await doubleClick('박보호 제외')
  expect(buttons(/ 제외$/).map((one) => one.getAttribute('aria-label'))).toEqual([
    '이보호 제외',
    '최보호 제외',
  ])
})

it('asks once before a name is lost that was typed but not added', async () => {
  const { router } = await compose('박보호')
  await press('이전 단계')
  await press('이름 직접 입력 · 외부 대상자 추가')
  await fill('외부 대상자 이름', '이보호')
  void router.push('/center/A1/extensions')
  await says('이름을 추가하지 않고 나갈까요?')
  await press('계속 작성')
  await settled()
  expect(field('외부 대상자 이름').value).toBe('이보호')
  expect(document.body.textContent).not.toContain('초안을 저장하지 못했습니다')

  await press('박보호 제외')
  server.world.faults.push({ route: 'PATCH /certificates/drafts/{id}/', status: 403, times: 9 })
  void router.push('/center/A1/extensions')
  await says('저장하지 않고 나갈까요?')
  await press('나가기')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('ExtensionsList'))
})

it("keeps a member's own text when the member is removed by mistake and selected again", async () => {
  await open('/issue?template=example-3')
  await press('대상자 선택')
  const select = async () => {
    await press('현재 페이지 선택')
    await press('발급 내용 확인')
    await press(/^개별 내용 수정/)
    await settled()
    return field('급수')
  }
  await fill(await select(), '3급')
  await press('이전 단계')
  await press('전체 선택 해제')
  expect((await select()).value).toBe('3급')
})

it('issues nothing that would print a broken placeholder instead of the name', async () => {
  await compose('박보호')
  const broken = '‘{{recipient_name}’ 부분이 그대로 인쇄됩니다.'
  await press('내용·디자인 수정')
  await fill('본문', '{{recipient_name} 님께 드립니다.')
  await says(broken)
  expect(button('대상자 선택').disabled).toBe(true)

  // Copy a certificate that was issued with a broken placeholder.
  rows()[0]!.content.body = '{{recipient_name} 님께 드립니다.'
  await open(`/issue?source=${rows()[0]!.id}`)
  await press('발급')
  await says(broken)
  expect(buttons('1명 발급 확정')).toEqual([])
})

it("scrolls to the person whose certificate can't be issued yet", async () => {
  await compose('박보호\n이보호')
  await press('개별 내용 수정 (2명)')
  await fill('2. 표시 이름 · 외부 대상자', '')
  await press('발급')
  await press('2번째 대상자: 이름을 입력해 주세요.')
  await vi.waitFor(() => expect(document.activeElement).toBe(field('2. 표시 이름 · 외부 대상자')))
  await fill('2. 표시 이름 · 외부 대상자', '이보호')
  await settled()
  expect(buttons(/이름을 입력해 주세요/)).toEqual([])
})

it('asks before unsaved text is lost, but lets the user leave', async () => {
  const { router } = await open('/issue')
  await fill('상장 제목', '감사장')
  server.world.faults.push({ route: 'POST /certificates/drafts/', status: 403, times: 9 })
  void router.push('/center/A1/extensions')
  await press('계속 작성')
  await settled()
  expect(router.currentRoute.value.name).toBe('CertificateIssue')
  await says('자동 저장 실패')
  void router.push('/center/A1/extensions')
  await press('나가기')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('ExtensionsList'))
})

it('saves what is typed while the draft is being saved before leaving', async () => {
  const { router } = await open('/issue')
  await fill('상장 제목', '감사')
  const save = server.hold('POST /certificates/drafts/')
  void router.push('/center/A1/extensions')
  await save.asked
  await fill('상장 제목', '감사장')
  save.release()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('ExtensionsList'))
  expect(drafts().map(({ data }) => data.content.title)).toEqual(['감사장'])
})

it('lists the drafts at once, even if people go on typing on a slow connection', async () => {
  await open('/issue')
  await fill('상장 제목', '감사')
  const save = server.hold('POST /certificates/drafts/')
  await press('임시 저장')
  await save.asked
  await fill('상장 제목', '감사장')
  server.hold('PATCH /certificates/drafts/{id}/')
  save.release()
  await says('내가 작성한 초안만 표시합니다.')
})

it('opens no other draft once the list of drafts is closed', async () => {
  server.world
    .rows(certificateDrafts, 'A1')
    .add({ name: '표창장', user: 1, data: freshIssueData({ center_name: '', today: '' }) })
  await open('/issue')
  await fill('상장 제목', '감사')
  await press('임시 저장 (1)')
  await says('표창장')
  await fill('상장 제목', '감사장')
  const save = server.hold('PATCH /certificates/drafts/{id}/')
  await press(/^표창장/)
  await save.asked
  await press('닫기')
  save.release()
  await settled()
  expect(field('상장 제목').value).toBe('감사장')
})

it('asks people to wait before they leave only while something is being done', async () => {
  const { router } = await compose('박보호')
  const check = server.hold('POST /certificates/validate/')
  await press('발급')
  await check.asked
  void router.push('/center/A1/extensions')
  await says('처리 중입니다.')
  check.release()
  await says('1명 발급 확정')
  await vi.waitFor(() => expect(document.body.textContent).not.toContain('처리 중입니다.'))
})

it('asks nobody to wait in the list of certificates, even if a phone still writes their file', async () => {
  let endWriting = () => {}
  vi.spyOn(download, 'saveFile').mockReturnValue(new Promise((done) => (endWriting = () => done(undefined))))
  // Otherwise later tests of this process would wait for it, too.
  onTestFinished(() => endWriting())
  const { router } = await compose('박보호')
  await press('발급')
  const issued = { id: 1, issues: [{ id: 12, name: '박보호', status: 'issued' }] }
  server.world.faults.push({ route: 'POST /certificates/batches/', status: 200, body: issued })
  await press('1명 발급 확정')
  const pdf = server.hold('POST /certificates/issues/merged-pdf/')
  await press('완료된 PDF 내려받기')
  await pdf.asked
  void router.push('/center/A1/extensions/certificates')
  await says('처리 중입니다.')
  pdf.release()
  await vi.waitFor(() => expect(download.saveFile).toHaveBeenCalled())
  await router.push('/center/A1/extensions/certificates')
  await says('총 24건')
  expect(document.body.textContent).not.toContain('처리 중입니다.')
})

it('leaves where people pressed last while saving takes long, after a single question', async () => {
  const { router } = await open('/issue')
  await fill('상장 제목', '감사장')
  const save = server.hold('POST /certificates/drafts/', { status: 403 })
  server.world.faults.push({ route: 'POST /certificates/drafts/', status: 403, times: Infinity })
  void router.push('/center/A1/extensions')
  await save.asked
  void router.push('/center/A1/member')
  save.release()
  await press('나가기')
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/center/A1/member'))
})

it('asks before an example replaces edited text, and changes the design only by a template', async () => {
  await open('/issue')
  await fill('상장 제목', '감사장')
  await press('문구 예시 (3)')
  await press(/^개근상/)
  await says('지금 수정한 제목과 본문을 선택한 예시로 바꿀까요?')
  await press('계속 작성')
  expect(field('상장 제목').value).toBe('감사장')
  await press('문구 예시 (3)')
  await press(/^개근상/)
  await press('불러오기')
  await vi.waitFor(() => expect(field('상장 제목').value).toBe('개근상'))
  expect(field('대표자 이름').value).toBe('김대표')
})

it('corrects a name, and links the old certificate with the new one', async () => {
  const { router } = await open()
  const row = () => server.world.rows(certificateIssues, 'A1').get(12)
  await press(row().recipient_name)
  await press('정정 발급')
  await says('정정 발급입니다.')
  expect(router.currentRoute.value.query).toEqual({ source: '12', correct: '1' })
  await press('발급')
  await says('정정 이유를 입력해 주세요.')
  await fill('정정 이유', '이름이 틀림')
  await press('개별 내용 수정 (1명)')
  await fill('1. 표시 이름', '김새이름')
  await press('발급')
  await vi.waitFor(() => button('1명 발급 확정'))
  row().status = 'cancelled'
  const shown = vi.spyOn(Element.prototype, 'scrollIntoView')
  await press('1명 발급 확정')
  await says('이미 취소하거나 정정한 발급본입니다.')
  // The message appears below the list, far from the button.
  await vi.waitFor(() =>
    expect(shown.mock.contexts.map((element) => (element as Element).textContent)).toContain(
      '이미 취소하거나 정정한 발급본입니다.',
    ),
  )
  row().status = 'issued'
  await settled()
  await press('발급')
  await press('1명 발급 확정')
  await vi.waitFor(() => expect(rows().at(-1)).toMatchObject({ recipient_name: '김새이름' }))
  const made = rows().at(-1)!
  made.due = 1
  // A reload must not begin the same correction again.
  await vi.waitFor(() => expect(router.currentRoute.value.query).toEqual({}))
  await press('발급 내역 보기')
  await says('김새이름')
  expect(row()).toMatchObject({ status: 'corrected', corrected_by_id: made.id })
})

it('cancels with a reason, and shows the certificate as cancelled after a failed reload', async () => {
  await open()
  const row = rows().find(({ id }) => id === 12)!
  await press(row.recipient_name)
  await press('발급 취소')
  await fill('취소 이유', '두 번 발급함')
  server.world.faults.push({ route: 'GET /certificates/issues/{id}/', status: 502 })
  await press('발급 취소')
  await press('다시 시도')
  await says('취소된 발급본입니다.')
  expect([row.status, row.cancel_reason]).toEqual(['cancelled', '두 번 발급함'])
  expect(buttons('정정 발급')).toEqual([])
})

it('reports that a colleague has cancelled a certificate, for every action', async () => {
  await open()
  const row = (id: number) => server.world.rows(certificateIssues, 'A1').get(id)
  await press('현재 페이지 발급 완료 선택')
  row(11).status = 'cancelled'
  await press('선택 PDF 내려받기')
  await says('발급 완료된 상장만 모을 수 있습니다.')
  await press(row(12).recipient_name)
  await press('발급 취소')
  await fill('취소 이유', '두 번 발급함')
  row(12).status = 'cancelled'
  await press('발급 취소')
  await says('이미 취소하거나 정정한 발급본입니다.')
})

it('keeps a note being written while the certificate reloads, even if saving the note failed', async () => {
  vi.spyOn(download, 'saveFile').mockResolvedValue(undefined)
  await open()
  const row = rows().find(({ id }) => id === 12)!
  await press(row.recipient_name)
  await fill('내부 메모', '원본은 월요일에')
  await press('PDF 내려받기')
  await settled()
  await says('작업 이력 (3)')
  expect(field('내부 메모').value).toBe('원본은 월요일에')
  server.world.faults.push({ route: 'PATCH /certificates/issues/{id}/', status: 409 })
  await press('저장', document.querySelector('[role=dialog]')!)
  await settled()
  expect(field('내부 메모').value).toBe('원본은 월요일에')
  await press('저장', document.querySelector('[role=dialog]')!)
  await vi.waitFor(() => expect(row.note).toBe('원본은 월요일에'))
})

it('sends messages to the selected members, without looking up guests', async () => {
  const asked = vi.spyOn(recipients, 'listNotificationRecipients').mockResolvedValue([])
  await open()
  const [member, guest] = rows().filter(({ id }) => [12, 22].includes(id))
  expect(guest!.member_id).toBeNull()
  for (const { recipient_name } of [member!, guest!])
    document.querySelector<HTMLElement>(`[aria-label="${recipient_name} 발급본 선택"]`)!.click()
  await press('일괄 처리')
  await press('문자 보내기')
  await vi.waitFor(() => expect(asked.mock.calls[0]?.[1]).toEqual([String(member!.member_id)]))
})

it("uses the centre's name if a template has no issuer", async () => {
  templates().find(({ id }) => id === 4)!.content.issuer = ''
  await open('/issue?template=4')
  expect(field('발급기관').value).toBe('한빛 태권도')
})

it('uploads a logo again as a logo, even after the button for a seal was pressed', async () => {
  const assets = () => server.world.rows(certificateAssets, 'A1').rows
  const before = assets().length
  await open('/issue?template=4')
  await press('로고·직인 및 상세 설정')
  server.world.faults.push({ route: 'POST /certificates/assets/', status: 500 })
  await press('센터 로고 파일 선택')
  chooseFiles([new File(['x'], '로고.png', { type: 'image/png' })])
  await says('로고.png')
  await press('직인 파일 선택')
  await press('다시 시도')
  await vi.waitFor(() => expect(assets()).toHaveLength(before + 1))
  expect(assets().at(-1)!.kind).toBe('logo')
})

it('saves, copies and deletes templates', async () => {
  await open('?tab=templates')
  await press('복사')
  await says('센터 양식 등록')
  const name = field('관리용 양식 이름').value
  expect(name).toMatch(/ 복사$/)
  server.world.faults.push({ route: 'POST /certificates/templates/', lost: true })
  await press('저장')
  await says('처리 결과를 확인하지 못했습니다.')
  await press('저장')
  await press('등록된 내용 보기')
  await says('총 5개')
  expect(templates().filter((one) => one.name === name)).toHaveLength(1)
  await press('삭제')
  await press('삭제')
  await says('총 4개')
})

it('changes only the edited fields of a template, even if the list is outdated', async () => {
  await open('?tab=templates')
  const template = templates().at(-1)!
  await press(
    '수정',
    [...document.querySelectorAll('tr')].find((row) => row.textContent.includes(template.name)),
  )
  await fill('상장 제목', '표창장')
  template.content = { ...template.content, representative_name: '새 원장' }
  await press('저장')
  await vi.waitFor(() => expect(template.content.title).toBe('표창장'))
  expect(template.content.representative_name).toBe('새 원장')
})

it("shows a member's certificates when opened from that member, regardless of the last view", async () => {
  await server.signIn()
  const menu = buildMemberToolMenu('admin', { tools: { certificates: { enabled: true, view: true } } })
  const member = { code: 'A1', memberId: '1', memberName: '김하은', role: 'admin', menu }
  const Layout = defineComponent({
    setup() {
      const route = useRoute()
      useListScrollRestoration(useRouter(), route, null, () => '')
      return () => (route.name === 'Certificates' ? h(CertificatesApp) : h(MemberExtensionsTab, member))
    },
  })
  const { router } = await mountApp(Layout, {}, '/center/A1/member')
  await press('상장·수료증 이력')
  await says('선택한 회원의 발급 내역을 표시합니다.')
  await press('양식 관리')
  await says('양식 등록')
  await router.push('/center/A1/member')
  await press('상장·수료증 이력')
  await settled()
  expect(button('양식 관리').getAttribute('aria-selected')).toBe('false')
})

it.each([
  [['view'], ['발급 내역', '양식 관리'], ['상장·수료증 발급']],
  [['view', 'issue'], ['상장·수료증 발급'], []],
  [[], [], ['발급 내역']],
])('shows an employee with %j only what they may use', async (granted, shown, hidden) => {
  const { permissions } = server.world
    .rows(staffAccess, 'A1')
    .get(2)
    .resources.find(({ key }) => key === 'certificates')!
  for (const action of Object.keys(permissions)) permissions[action] = granted.includes(action)
  await open('', 'staff')
  for (const name of shown) button(name)
  for (const name of hidden) expect(buttons(name)).toEqual([])
  if (!granted.length) await says('상장·수료증 사용 권한이 없습니다.')
})
