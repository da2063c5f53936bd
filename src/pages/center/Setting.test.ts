import { DOMWrapper } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { centerSettings } from '../../../local-server/tables/centerSettings'
import { appearances } from '../../../local-server/tables/appearance'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { field, fill, press, says } from '../../../tests/page'
import AddressSearchModal from '@/components/shared/AddressSearchModal.vue'
import { useCenterSettingStore } from '@/core/center/centerAppearance'
import Setting from './Setting.vue'

const server = useLocalServer()
const page = new DOMWrapper(document.body)
const stored = () => server.world.rows(centerSettings).get(1)
const save = () => page.get('form').trigger('submit')

let writes: unknown[]
beforeEach(() => {
  writes = []
  const { fetch } = server
  vi.spyOn(server, 'fetch').mockImplementation(async (input, init) => {
    const request = input as Request
    if (request.method !== 'GET') writes.push(await request.clone().json())
    return fetch(input, init)
  })
})

async function open(query = '') {
  await server.signIn('owner', 'A1')
  useCenterSettingStore().activateCenter('A1')
  const app = await mountApp(Setting, {}, `/center/A1/center/setting${query}`)
  writes = []
  await vi.waitFor(() => expect(page.find('fieldset:not([disabled])').exists()).toBe(true))
  // The sender numbers load after the settings.
  await vi.waitFor(() => expect(page.html()).not.toContain('불러오는 중…'))
  return app
}

test('saves only what this person has edited, keeps what others have changed meanwhile, and changes the colours', async () => {
  stored().contact = '15881234'
  await open()
  expect(field('전화번호').value).toBe('1588-1234')
  await fill('상호명', '새솔 태권도')
  await page.get('input[value="green"]').trigger('change')
  expect(document.documentElement.dataset.colorSkin).toBe('default')

  stored().account_number = '999-99'
  // Another window has opened another centre.
  localStorage.setItem('active_center', 'B2')
  await save()
  await says('저장 완료')
  expect(writes).toHaveLength(1)
  expect(Object.keys(writes[0] as object)).toHaveLength(20)
  expect(writes[0]).toMatchObject({
    center_name: '새솔 태권도',
    account_number: '999-99',
    contact: '15881234',
    color_skin: 'green',
  })
  expect(field('계좌번호').value).toBe('999-99')
  expect(document.documentElement.dataset.colorSkin).toBe('green')
  expect(sessionStorage.getItem('active_center_name')).toBe('새솔 태권도')
  expect([localStorage.active_center, localStorage.active_center_name]).toEqual(['A1', '새솔 태권도'])
})

test('two quick presses on a slow server send one request', async () => {
  await open()
  await fill('은행', '새 은행')
  const answer = server.hold('PATCH /center/setting/')
  await Promise.all([save(), save()])
  await answer.asked
  await settled()
  answer.release()
  await says('저장 완료')
  expect(writes).toHaveLength(1)
})

const FAILED = '저장하지 못했습니다. 입력한 내용을 확인하고 다시 시도해 주세요.'
test.each([
  [
    'the record cannot be read again: nothing is sent',
    { route: 'GET /center/setting/', status: 503 },
    FAILED,
    0,
  ],
  [
    'the answer is lost',
    { route: 'PATCH /center/setting/', lost: true },
    '저장 결과를 확인하지 못했습니다. 입력한 내용은 그대로이니 다시 저장해 주세요.',
    1,
  ],
  [
    'the server refuses the colour',
    { route: 'PATCH /center/setting/', status: 400, body: { color_skin: ['사용할 수 없는 색상입니다.'] } },
    '사용할 수 없는 색상입니다.',
    1,
  ],
])('a failed save keeps the input and can be repeated: %s', async (_case, fault, sentence, sent) => {
  const { router } = await open()
  await fill('은행', '새 은행')
  server.world.faults = [fault]
  await save()
  await says(sentence)
  expect([field('은행').value, writes.length]).toEqual(['새 은행', sent])

  void router.push('/center/A1/member')
  await says('저장하지 않고 나갈까요?')
  await press('계속 작성')
  await save()
  await says('저장 완료')
  expect(stored().bank_name).toBe('새 은행')
})

test('restores earlier values on the server that a save without a response has changed', async () => {
  stored().contact = '15881234'
  await open()
  const before = { 계좌번호: field('계좌번호').value, 전화번호: field('전화번호').value }
  await fill('계좌번호', '000-00')
  await fill('전화번호', '02-312-4567')
  server.world.faults = [{ route: 'PATCH /center/setting/', lost: true, times: 1 }]
  await save()
  await says('저장 결과를 확인하지 못했습니다.')
  expect(stored()).toMatchObject({ account_number: '000-00', contact: '02-312-4567' })

  for (const [label, text] of Object.entries(before)) await fill(label, text)
  await save()
  await says('저장 완료')
  expect(stored()).toMatchObject({ account_number: before.계좌번호, contact: '1588-1234' })
  expect(field('계좌번호').value).toBe(before.계좌번호)
})

test('loads the settings again after a failure', async () => {
  await server.signIn('owner', 'A1')
  server.world.faults = [{ route: 'GET /center/setting/', status: 500 }]
  await mountApp(Setting, {}, '/center/A1/center/setting')
  await says('교육기관 설정을 불러오지 못했습니다.')
  expect(field('상호명').closest('fieldset')!.disabled).toBe(true)
  await press('다시 불러오기')
  await vi.waitFor(() => expect(field('상호명').value).toBe('한빛 태권도'))
})

test('clears the address details for another address, and keeps them for the same one', async () => {
  const { wrapper } = await open()
  const choose = (address: string) => wrapper.getComponent(AddressSearchModal).vm.$emit('select', address)
  choose(` ${stored().address} `)
  await nextTick()
  expect(field('상세 주소').value).toBe('3층')
  choose('한빛특별시 가온구 참누리길 7')
  await nextTick()
  expect(field('상세 주소').value).toBe('')
})

test('keeps a colour that is no longer offered until another one is picked', async () => {
  server.world.rows(appearances).get(1).color_skin = 'coral'
  await open()
  expect(page.findAll('input[type=radio]')).toHaveLength(8)
  await page.get('input[value="blue"]').trigger('change')
  expect(page.findAll('input[type=radio]')).toHaveLength(7)
})

test.each([
  ['drive_oauth=success', true, '연동 완료'],
  ['drive=success', true, '연동 완료'],
  ['drive_oauth=success', false, 'Google 연결을 확인하지 못했습니다. 다시 시작해 주세요.'],
  ['drive_oauth=error', true, 'Google 연결을 확인하지 못했습니다. 다시 시작해 주세요.'],
  ['drive_oauth=cancelled', false, 'Google 연결을 취소했습니다. 다시 시작할 수 있습니다.'],
])('back from Google with %s, linked %s', async (result, isLinked, sentence) => {
  stored().is_drive_linked = isLinked
  const { router } = await open(`?${result}&message=x&from=menu`)
  await says(sentence)
  expect(router.currentRoute.value.query).toEqual({ from: 'menu', tab: 'integration' })
})

test('saves the form before opening Google, opens web addresses only, and notices the link in a page that stays open', async () => {
  stored().is_drive_linked = false
  await open('?tab=integration')
  const drive = page
    .findAll('section')
    .findLast((one) => one.text().startsWith('구글 드라이브 연동'))!.element
  const leave = vi.spyOn(location, 'assign').mockReturnValue()
  const start = 'POST /center/drive/auth-url/'
  server.world.faults = [{ route: start, status: 200, body: { auth_url: 'javascript:alert(1)' } }]
  await press('연동 시작', drive)
  await says('연동 URL을 가져오지 못했습니다.')

  server.world.faults = [{ route: start, status: 200, body: { auth_url: 'https://consent.invalid/' } }]
  await press('연동 시작', drive)
  await says('현재 설정을 저장하고 Google 로그인 화면으로 이동합니다.')
  server.world.faults = [
    { route: 'PATCH /center/setting/', status: 400, body: { detail: '저장할 수 없습니다.' } },
  ]
  await press('연동 화면 열기')
  await says('저장할 수 없습니다.')
  expect(leave).not.toHaveBeenCalled()

  server.world.faults = [{ route: start, status: 200, body: { auth_url: 'https://consent.invalid/' } }]
  await press('연동 시작', drive)
  await press('연동 화면 열기')
  await vi.waitFor(() => expect(leave).toHaveBeenCalledWith('https://consent.invalid/'))

  // The desktop application hands the address to the system's browser, and this page stays.
  const comeBack = () => window.dispatchEvent(new Event('focus'))
  comeBack()
  await settled()
  expect(drive.textContent).toContain('미연동')
  Object.assign(stored(), { is_drive_linked: true, gdrive_folder_id: 'f1', gdrive_folder_name: '수업 자료' })
  comeBack()
  await vi.waitFor(() => expect(drive.textContent).toContain('연동 완료'))
  expect(field('저장 폴더').value).toBe('수업 자료')
})

test.each([
  ['연동 해제 완료', {}],
  [
    '팝빌 연동을 해제하지 못했습니다. 현재 연동 상태를 확인해 주세요.',
    { route: 'PATCH /center/setting/', lost: true },
  ],
])(
  'leaves other edits unsaved when unlinking Popbill, also without a response: %s',
  async (sentence, fault) => {
    const { router } = await open('?tab=basic')
    await fill('은행', '새 은행')
    await router.replace({ query: { tab: 'integration' } })
    await vi.waitFor(() => expect(page.find('#popbill').exists()).toBe(true))
    if ('route' in fault) server.world.faults = [fault as { route: string }]
    await page.get('#popbill').findAll('button').at(-1)!.trigger('click')
    await says(sentence)
    await vi.waitFor(() => expect(page.get('#popbill').text()).toContain('미연동'))
    expect([stored().popbill_id, stored().bank_name]).toEqual(['', '한빛은행'])

    void router.push('/center/A1/member')
    await says('저장하지 않고 나갈까요?')
  },
)

test('connecting Popbill checks the number, saves, and chooses a sender number', async () => {
  Object.assign(stored(), {
    popbill_id: '',
    popbill_corp_num: '',
    is_popbill_linked: false,
    sender_number: '',
  })
  await open('?tab=integration')
  await page.get('#popbill').findAll('button').at(0)!.trigger('click')
  await vi.waitFor(() => expect(page.find('#popbill-account').exists()).toBe(true))
  const [id, number] = page.get('#popbill-account').findAll('input')
  await id!.setValue(' saesol ')
  await number!.setValue('123456789')
  const connect = () => page.get('#popbill-account').trigger('submit')
  await connect()
  await says('사업자등록번호 10자리를 입력해 주세요.')
  expect(writes).toEqual([])

  await number!.setValue('1234567890')
  server.world.faults = [
    { route: 'POST /notification/check-popbill/', status: 200, body: { is_linked: 'yes' } },
  ]
  await connect()
  await says('팝빌 연동을 확인하지 못했습니다. 입력값을 확인한 뒤 다시 시도해 주세요.')
  await connect()
  await says('연동 완료')
  expect(writes.at(-1)).toEqual({ popbill_id: 'saesol', popbill_corp_num: '123-45-67890' })
  await vi.waitFor(() => expect(page.get('#popbill').text()).toContain('023124567'))
})

test('loads the sender numbers again when Popbill’s window has been closed', async () => {
  await open('?tab=integration')
  const blocked = vi.spyOn(window, 'open').mockReturnValueOnce(null)
  await press('발신번호 관리')
  await says('팝업이 차단되었습니다. 브라우저에서 팝업을 허용해 주세요.')

  const popup = {
    closed: false,
    opener: window,
    location: { replace: vi.fn() },
    focus: vi.fn(),
    close: vi.fn(),
  }
  blocked.mockReturnValueOnce(popup as unknown as Window)
  await press('발신번호 관리')
  await vi.waitFor(() => expect(popup.location.replace).toHaveBeenCalledOnce())
  expect(popup.location.replace.mock.lastCall![0]).toContain('/popbill/numbers/')
  expect(popup.opener).toBeNull()
  await press('발신번호 관리')
  await vi.waitFor(() => expect(popup.focus).toHaveBeenCalledTimes(2))
  expect(blocked).toHaveBeenCalledTimes(2)
  server.world.faults = [{ route: 'GET /notification/sender-numbers/', status: 200, body: { items: [] } }]
  popup.closed = true
  await says('사용 가능한 발신번호가 없습니다. 팝빌에서 발신번호를 등록해 주세요.')
})

const MOVED = { attempted: true, moved: true }
test.each([
  ['', false, { gdrive_folder_id: 'folder-2' }, ['저장 폴더 선택 완료']],
  ['folder-1', true, { gdrive_folder_id: 'folder-2', move_result: MOVED }, ['저장 폴더 변경 완료']],
  [
    'folder-1',
    true,
    { gdrive_folder_id: 'folder-1', move_result: { attempted: true, error: '권한 없음' } },
    ['기존 파일 이동 일부 실패: 권한 없음'],
  ],
])('a folder picked in place of "%s", files moved: %s', async (before, moves, answer, toasts) => {
  stored().gdrive_folder_id = before
  standInForPicker({ id: 'folder-2', name: '2026 학기 자료' })
  await open('?tab=integration')
  await press(before ? '저장 폴더 변경' : '저장 폴더 선택')
  server.world.faults = [{ route: 'POST /center/drive/set-folder/', status: 200, body: answer }]
  await press(before ? '변경' : '선택')
  if (moves) {
    await says('기존 기관 폴더의 파일도 새 폴더로 옮길까요?')
    await press('이동')
  }
  await says(toasts[0]!)
  expect(writes).toEqual([{ folder_id: 'folder-2', move_existing: moves }])
  if (answer.gdrive_folder_id === before) expect(page.text()).not.toContain('저장 폴더 변경 완료')
})

/** Simulates Google's dialog, in which somebody picks this folder at once. */
function standInForPicker(folder: { id: string; name: string }) {
  class PickerBuilder {
    answer = (_answer: unknown) => {}
    addView = () => this
    setDeveloperKey = () => this
    setOAuthToken = () => this
    setOrigin = () => this
    setAppId = () => this
    setCallback = (answer: (answer: unknown) => void) => Object.assign(this, { answer })
    build = () => ({ setVisible: () => this.answer({ action: 'picked', docs: [folder] }) })
  }
  class DocsView {
    setIncludeFolders = () => this
    setSelectFolderEnabled = () => this
  }
  const picker = { PickerBuilder, DocsView, ViewId: {}, Action: { PICKED: 'picked' } }
  vi.stubGlobal('gapi', { load: (_module: string, { callback }: { callback: () => void }) => callback() })
  vi.stubGlobal('google', { picker })
}
