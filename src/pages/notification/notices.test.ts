import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import BaseRichTextEditor from '@/components/common/BaseRichTextEditor.vue'
import { request } from '@/api/request'
import { UNCERTAIN_BUT_REPEATABLE } from '@/core/errors'
import { platformNotices } from '../../../local-server/tables/platformNotices'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, fill, press, says } from '../../../tests/page'
import NoticeDetail from './NoticeDetail.vue'
import NoticeForm from './NoticeForm.vue'
import NoticeList from './NoticeList.vue'

beforeAll(fetchPanels)
const server = useLocalServer()
const CREATE = 'POST /notices/manage/'
const notices = () => server.world.rows(platformNotices).rows
const dialog = () => [...document.querySelectorAll('[role=dialog]')].at(-1)!
const check = (label: string) => press(label)

async function open(page: object, address: string) {
  await server.signIn('operator', 'SAE501')
  const app = await mountApp(page, {}, address)
  await settled()
  const write = async (title: string, content: string) => {
    await fill('제목', title)
    app.wrapper.getComponent(BaseRichTextEditor).vm.$emit('update:modelValue', content)
  }
  return { ...app, write }
}

test('shows the latest notice first, whatever the time zone of its time', async () => {
  notices()[0]!.published_at = '2099-01-01T00:10:00+09:00'
  notices()[1]!.published_at = '2098-12-31T23:48:00Z'
  await open(NoticeList, '/notification/platform')
  const titles = [...document.querySelectorAll('tbody tr')].map((row) => row.textContent)
  expect(titles[0]).toContain(notices()[1]!.title)
})

test('lists the notices with their recipients, and opens each in the same context', async () => {
  const { router } = await open(NoticeList, '/notification/platform')
  const row = [...document.querySelectorAll('tbody tr')].map((one) => one.textContent)
  expect(row[1]).toMatch(/^결제선생.*3개 기관기관 관리자 · 직원\s*게시 중12/)
  expect(row[3]).toMatch(/전체 기관기관 관리자 · 직원\s*게시 종료1,284/)
  expect(button('알림 등록').getAttribute('href')).toBe('/notification/platform/create')
  buttons('알림 수정')[0]!.click()
  await settled()
  expect(router.currentRoute.value.fullPath).toBe('/notification/platform/4/edit')
  document.querySelectorAll('tbody td')[1]!.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  await settled()
  expect(router.currentRoute.value.fullPath).toBe('/notification/platform/4')
})

test('says what a new notice lacks before its recipients are counted', async () => {
  const { write } = await open(NoticeForm, '/notification/platform/create')
  const sent = vi.spyOn(request, 'post')
  const send = async (says_: string) => {
    await press('보내기')
    await says(says_)
  }
  await send('제목을 입력해 주세요.')
  await write('점검', '<p>&nbsp; </p>')
  await send('내용을 입력해 주세요.')
  await write('점검', '<p><img src="/a.png"></p>')
  await check('특정 기관')
  await send('기관과 받는 대상을 선택해 주세요.')
  await check('전체 기관')
  await check('전체')
  await send('기관과 받는 대상을 선택해 주세요.')
  expect(sent).not.toHaveBeenCalled()
})

test('posts one notice to the chosen centres, also without a response', async () => {
  const { router, write } = await open(NoticeForm, '/center/SAE501/notification/platform/create')
  await check('특정 기관')
  await says('찾는 기관이 없으면 검색어를 입력해 주세요.')
  await check('새솔 미술학원')
  await fill(document.querySelector<HTMLInputElement>('[aria-label="기관 검색"]')!, '가온 피아노')
  await says('GN0002')
  await check('가온 피아노')
  expect(buttons(/ 선택 해제$/).map((one) => one.textContent)).toEqual(['새솔 미술학원', '가온 피아노'])

  await write(' 특강 안내 ', '<p>특강</p>')
  const posted = vi.spyOn(request, 'post')
  button('보내기').click()
  await press('보내기')
  await says('새 가입자도 알림함에서 확인할 수 있습니다.')
  expect(dialog().textContent).toContain('특강 안내2개 기관 · 전체받는 대상43명휴대폰 푸시34명')
  await press('취소')
  await settled()
  await write('특강 안내', '<p>여름 특강</p>')
  await press('보내기')
  await says('새 가입자도 알림함에서 확인할 수 있습니다.')
  server.world.faults.push({ route: CREATE, lost: true })
  await press('보내기', dialog())
  await says(UNCERTAIN_BUT_REPEATABLE)
  button('보내기', dialog()).click()
  await press('보내기', dialog())
  await says('알림 등록 완료')
  await settled()

  expect(notices().slice(4)).toMatchObject([
    { title: '특강 안내', content: '<p>여름 특강</p>', center_codes: ['SAE501', 'GN0002'] },
  ])
  expect(new Set(posted.mock.calls.map(([, , body]) => (body as any).request_key)).size).toBe(1)
  expect(posted).toHaveBeenCalledTimes(4)
  expect(router.currentRoute.value.fullPath).toBe('/center/SAE501/notification/platform/5')
})

test.each([
  ['another text', 'write', { content: '<p>오타</p>' }],
  ['the same for others', '직원', { content: '<p>오타</p>', target_roles: ['admin', 'staff', 'member'] }],
])('says so when an earlier attempt has posted %s', async (_case, change, posted) => {
  const { write } = await open(NoticeForm, '/notification/platform/create')
  await write('특강 안내', '<p>오타</p>')
  await press('보내기')
  await says('새 가입자도 알림함에서 확인할 수 있습니다.')
  server.world.faults.push({ route: CREATE, lost: true })
  await press('보내기', dialog())
  await says(UNCERTAIN_BUT_REPEATABLE)
  await press('취소')
  await settled()
  if (change === 'write') await write('특강 안내', '<p>바른 글</p>')
  else await check(change)
  await press('보내기')
  await says('새 가입자도 알림함에서 확인할 수 있습니다.')
  await press('보내기', dialog())
  await says('먼저 보낸 내용으로 이미 등록되어 있습니다.')
  expect(notices().slice(4)).toMatchObject([posted])
})

test.each([
  [3, '/notification/platform/3'],
  ['03', undefined],
  [undefined, undefined],
])('a refusal that names the notice %j leads to %s', async (existing_notice_id, address) => {
  const { write } = await open(NoticeForm, '/notification/platform/create')
  await write('특강 안내', '<p>특강</p>')
  await press('보내기')
  await says('새 가입자도 알림함에서 확인할 수 있습니다.')
  server.world.faults.push({
    route: CREATE,
    status: 409,
    body: { detail: '이미 등록된 알림입니다.', existing_notice_id },
  })
  await press('보내기', dialog())
  await says('이미 등록된 알림입니다.')
  const link = buttons('등록된 알림 확인')[0]
  expect([link?.getAttribute('href'), link?.getAttribute('rel')]).toEqual([address, address && 'opener'])
})

test('asks before the form is left in the desktop application, which opens no second window', async () => {
  window.desktopBridge = { isDesktopShell: true } as never
  onTestFinished(() => void delete window.desktopBridge)
  const { router, write } = await open(NoticeForm, '/notification/platform/create')
  await write('특강 안내', '<p>특강</p>')
  await press('보내기')
  await says('새 가입자도 알림함에서 확인할 수 있습니다.')
  server.world.faults.push({ route: CREATE, status: 409, body: { existing_notice_id: 3 } })
  await press('보내기', dialog())
  await says('등록된 알림 확인')
  expect(button('등록된 알림 확인').getAttribute('target')).toBeNull()
  await press('등록된 알림 확인', dialog())
  await says('저장하지 않고 나갈까요?')
  await press('나가기')
  await settled()
  expect(router.currentRoute.value.fullPath).toBe('/notification/platform/3')
})

test('corrects only the text, and opens the next page on another click if it has failed', async () => {
  const { router, write } = await open(NoticeForm, '/notification/platform/3/edit')
  await says('3개 기관 · 기관 관리자 · 직원')
  await says('내용만 수정되며 푸시는 다시 보내지 않습니다.')
  const changed = vi.spyOn(request, 'patch')
  await write('복구 완료', '<p>복구되었습니다.</p>')
  const stop = router.beforeEach(() => false)
  await press('저장')
  await says('알림은 저장됐지만 상세 화면으로 이동하지 못했습니다. 다시 이동해 주세요.')
  stop()
  await press('상세로 이동')
  await settled()
  expect(changed.mock.calls.map(([, , body]) => body)).toEqual([
    { title: '복구 완료', content: '<p>복구되었습니다.</p>' },
  ])
  expect(router.currentRoute.value.fullPath).toBe('/notification/platform/3')
})

test('corrects the title of an older notice and keeps its plain text', async () => {
  const notice = notices()[0]!
  notice.content = '<점검> 1 < 2 &lt;\n\n문의는 고객센터로'
  await open(NoticeForm, '/notification/platform/1/edit')
  await vi.waitFor(() => expect(document.querySelector('.rich-text')).not.toBeNull())
  const lines = [...document.querySelectorAll('.rich-text p')].map((line) => line.textContent)
  expect(lines).toEqual(['<점검> 1 < 2 &lt;', '', '문의는 고객센터로'])
  await fill('제목', '개정 안내')
  await press('저장')
  await vi.waitFor(() => expect(notice.title).toBe('개정 안내'))
  expect(notice.content).toBe('<점검> 1 < 2 &lt;\n\n문의는 고객센터로')
})

test('keeps a text that a colleague has corrected when the title is corrected, and asks about the same title', async () => {
  const notice = notices()[2]!
  await open(NoticeForm, '/notification/platform/3/edit')
  await fill('제목', '복구 완료')
  Object.assign(notice, { title: '점검 연장', content: '<p>8시까지입니다.</p>' })
  await press('저장')
  await says('그사이 다른 곳에서 변경된 항목이 있습니다: 제목.')
  await press('저장')
  await says('저장 완료')
  expect(notice).toMatchObject({ title: '복구 완료', content: '<p>8시까지입니다.</p>' })
})

test('shows the progress of the pushes until all are sent', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'setTimeout'] })
  await open(NoticeDetail, '/notification/platform/3')
  await says('3개 기관 A1, SAE501, GN0002')
  await says('대기')
  await vi.advanceTimersByTimeAsync(15_000)
  await says('1명 제외')
  const asked = vi.spyOn(request, 'get')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(asked).not.toHaveBeenCalled()
})

test('ends a notice from its menu, once', async () => {
  await open(NoticeDetail, '/notification/platform/2')
  await says('휴대폰 푸시 실패 3명 · 결과 미확인 2명. 대상자는 알림함에서 내용을 확인할 수 있습니다.')
  const ask = async () => {
    await press('알림 관리')
    await press('게시 종료')
    await says('사용자의 알림함에서 숨겨집니다.')
  }
  await ask()
  server.world.faults.push({ route: 'POST /notices/manage/{id}/end/', status: 403 })
  await press('게시 종료', dialog())
  await says('게시를 종료하지 못했습니다.')
  server.world.faults.push({ route: 'POST /notices/manage/{id}/end/', lost: true })
  await press('게시 종료', dialog())
  await says('게시 종료 완료')
  await says('5,120명 처리 · 게시 종료')
  await settled()
  await press('알림 관리')
  await settled()
  expect(buttons('게시 종료')).toEqual([])
  expect(notices()[1]!.status).toBe('ended')
})

test('shows a notice as ended if a colleague has ended it first', async () => {
  await open(NoticeDetail, '/notification/platform/2')
  await press('알림 관리')
  await press('게시 종료')
  await says('사용자의 알림함에서 숨겨집니다.')
  notices()[1]!.status = 'ended'
  await press('게시 종료', dialog())
  await says('게시 종료 완료')
})
