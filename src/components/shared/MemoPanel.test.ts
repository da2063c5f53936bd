import { expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import type { MemoTargetType } from '@/api/memos'
import { memos } from '../../../local-server/tables/memos'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, chooseFiles, fill, press } from '../../../tests/page'
import MemoPanel from './MemoPanel.vue'

const server = useLocalServer()
const stored = (id: number) => server.world.rows(memos, 'A1').get(id)
const editor = () => document.querySelector<HTMLTextAreaElement>('[aria-label="메모 내용"]')
const shown = () => document.querySelectorAll('article').length
const text = () => document.body.textContent
const attach = (name: string, bytes = 3) => chooseFiles([new File([new Uint8Array(bytes)], name)])

async function open(account = 'owner', targetType: MemoTargetType = 'member', isListHeld = false) {
  await server.signIn(account)
  if (isListHeld) server.hold('GET /member/memo/')
  const props = reactive({ targetType, targetId: '1' })
  const app = await mountApp(MemoPanel, props, '/center/A1/member/1')
  await vi.waitFor(() => expect(shown()).toBe(isListHeld ? 0 : 5))
  return { ...app, props }
}
async function edit() {
  document.querySelector<HTMLElement>('article [aria-label="수정"]')!.click()
  await vi.waitFor(() => expect(text()).toContain('파일 선택'))
}

it('finds memos by text and file name, five to a page, newest first', async () => {
  const { wrapper } = await open()
  const times = wrapper.findAll('article p:first-child').map((one) => Date.parse(one.text().split('/ ')[1]!))
  expect(times).toEqual(times.toSorted((a, b) => b - a))
  const search = wrapper.get('input')
  await search.setValue('서명).pdf')
  await vi.waitFor(() => expect(shown()).toBe(3))
  await search.setValue('없는 말')
  await vi.waitFor(() => expect(text()).toContain('검색 결과 없음'))
  await search.setValue('')
  await vi.waitFor(() => expect(shown()).toBe(5))
})

it('scrolls to the top when the page changes', async () => {
  await open()
  const shownFrom = vi.spyOn(Element.prototype, 'scrollIntoView')
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, -400, 300, 900))
  const first = document.querySelector('article')!.textContent
  await press('다음 페이지')
  await vi.waitFor(() => expect(document.querySelector('article')!.textContent).not.toBe(first))
  expect(shownFrom.mock.contexts).toEqual([document.querySelector('article')!.parentElement])
})

it('quotes the beginning of the memo in the question before deleting', async () => {
  await open()
  const newest = document.querySelector('article')!
  const content = newest.querySelector('.whitespace-pre-wrap')!.textContent
  await press('삭제', newest)
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')?.textContent).toContain(content))
})

it('replaces and removes a file', async () => {
  await open()
  await edit()
  attach('그림.exe')
  await vi.waitFor(() => expect(text()).toContain('지원하지 않는 파일 형식입니다.'))
  button('첨부 제거').click()
  attach('확인서.pdf')
  await vi.waitFor(() => expect(text()).toContain('새 첨부를 저장한 뒤 기존 파일을 삭제합니다.'))
  await fill(editor()!, '  고친 메모 ')
  button('수정').click()
  await vi.waitFor(() => expect(editor()).toBeNull())
  expect(stored(1)).toMatchObject({ content: '고친 메모', file_name: '확인서.pdf', revision: 2 })

  await vi.waitFor(() => expect(text()).toContain('확인서.pdf'))
  await edit()
  button('첨부 제거').click()
  await vi.waitFor(() => expect(text()).toContain('저장하면 드라이브 파일도 삭제됩니다.'))
  button('수정').click()
  await vi.waitFor(() => expect(stored(1).file_id).toBeUndefined())
})

it("shows a colleague's change before overwriting it", async () => {
  await open()
  await edit()
  Object.assign(stored(1), { revision: 9, content: '동료가 고친 메모' })
  await fill(editor()!, '내 메모')
  button('수정').click()
  await vi.waitFor(() => expect(text()).toContain('동료가 고친 메모\n\n내가 쓴 내용으로 바꿀까요?'))
  expect(editor()!.value).toBe('내 메모')
  expect(stored(1).content).toBe('동료가 고친 메모')
  button('내 내용으로 바꾸기').click()
  await vi.waitFor(() => expect(editor()).toBeNull())
  expect(stored(1)).toMatchObject({ content: '내 메모', revision: 10 })
})

it('edits the memo as last saved, even before the list has loaded again', async () => {
  await open()
  await edit()
  await fill(editor()!, '오늘 상담했습니다.')
  const reading = server.hold('GET /member/memo/')
  await press('수정')
  await reading.asked
  await vi.waitFor(() => expect(editor()).toBeNull())
  await edit()
  expect(editor()!.value).toBe('오늘 상담했습니다.')
  await fill(editor()!, '오늘과 어제 상담했습니다.')
  await press('수정')
  await vi.waitFor(() => expect(editor()).toBeNull())
  expect(text()).not.toContain('그사이 메모가 변경되었습니다.')
  reading.release()
})

it('shows in the list whether a request without a response has saved the memo', async () => {
  await open()
  await edit()
  server.world.faults = [{ route: 'PUT /member/memo/{id}/', lost: true }]
  await fill(editor()!, '답이 없던 메모')
  button('수정').click()
  await vi.waitFor(() => expect(text()).toContain('메모 목록에서 반영 여부를 확인해 주세요.'))
  expect(editor()!.value).toBe('답이 없던 메모')
  await vi.waitFor(() => expect(document.querySelector('article')?.textContent).toContain('답이 없던 메모'))
})

it.each([
  ['once the list was there', false],
  ['before the list had come', true],
])(
  'creates one memo when the first request gets no response, with its editor opened %s',
  async (_case, isListHeld) => {
    await open('owner', 'member', isListHeld)
    const count = () => server.world.rows(memos, 'A1').rows.length
    const before = count()
    await vi.waitFor(() => button('메모 등록').click())
    await vi.waitFor(() => expect(text()).toContain('파일 선택'))
    server.world.faults = [{ route: 'POST /member/memo/', lost: true }]
    attach('확인서.pdf')
    await fill(editor()!, '답이 없던 새 메모')
    await vi.waitFor(() => expect(button('저장').disabled).toBe(false))
    button('저장').click()
    await vi.waitFor(() => expect(text()).toContain('메모 목록에서 반영 여부를 확인해 주세요.'))
    button('저장').click()
    await vi.waitFor(() => expect(text()).toContain('앞서 저장한 내용이 등록되어 있어'))
    button('등록된 내용 보기').click()
    await vi.waitFor(() => expect(editor()).toBeNull())
    expect(count()).toBe(before + 1)
  },
)

it('saves later changes and the last chosen file after a request without a response', async () => {
  await open()
  await edit()
  server.world.faults = [{ route: 'PUT /member/memo/{id}/', lost: true }]
  attach('확인서.pdf')
  await fill(editor()!, '첫 메모')
  await press('수정')
  await vi.waitFor(() => expect(text()).toContain('메모 목록에서 반영 여부를 확인해 주세요.'))
  expect(stored(1)).toMatchObject({ content: '첫 메모', file_name: '확인서.pdf' })
  attach('동의서.pdf')
  await fill(editor()!, '고친 메모')
  await press('수정')
  await vi.waitFor(() => expect(editor()).toBeNull())
  expect(stored(1)).toMatchObject({ content: '고친 메모', file_name: '동의서.pdf' })
})

it('reports that another file is not attached to the memo that a request without a response has created', async () => {
  await open()
  await press('메모 등록')
  await vi.waitFor(() => expect(text()).toContain('파일 선택'))
  server.world.faults = [{ route: 'POST /member/memo/', lost: true }]
  attach('틀린 파일.pdf')
  await fill(editor()!, '새 메모')
  await press('저장')
  await vi.waitFor(() => expect(text()).toContain('메모 목록에서 반영 여부를 확인해 주세요.'))
  attach('맞는 파일.pdf')
  await press('저장')
  await vi.waitFor(() => expect(text()).toContain('그 뒤에 바꾼 내용은 저장되지 않았습니다.'))
})

it('resumes an interrupted upload', async () => {
  await open()
  await edit()
  attach('확인서.pdf')
  server.hold('POST /common/memo/direct-upload/{id}/content/')
  button('수정').click()
  await vi.waitFor(() => expect(document.activeElement).toBe(button('업로드 중지')))
  button('업로드 중지').click()
  await vi.waitFor(() => expect(text()).toContain('저장을 누르면 이어서 올립니다.'))
  const prepared = server.world.files.size
  button('수정').click()
  await vi.waitFor(() => expect(stored(1).file_name).toBe('확인서.pdf'))
  expect(server.world.files.size).toBe(prepared)
})

it('shows no message about a save once another member is on screen', async () => {
  const { props } = await open()
  await edit()
  const save = server.hold('PUT /member/memo/{id}/')
  await fill(editor()!, '앞 회원의 메모')
  button('수정').click()
  await vi.waitFor(() => expect(editor()!.disabled).toBe(true))
  props.targetId = '3'
  await vi.waitFor(() => expect([editor(), shown()]).toEqual([null, 1]))
  save.release()
  await settled()
  expect(text()).not.toMatch(/수정 완료|저장하지 못했습니다|업로드를 중지/)
  expect(shown()).toBe(1)
})

it('shows memos read-only to employees who may not manage members', async () => {
  await open('teacher')
  expect(['메모 등록', '수정', '삭제'].flatMap((name) => buttons(name))).toEqual([])
})
