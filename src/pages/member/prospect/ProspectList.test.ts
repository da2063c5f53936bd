import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { deleteProspect, getProspect, listProspects } from '@/api/prospects'
import { prospects } from '../../../../local-server/tables/prospects'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, buttons, fill, press, says } from '../../../../tests/page'
import ProspectList from './ProspectList.vue'

const server = useLocalServer()

async function open() {
  await server.signIn()
  const { router } = await mountApp(ProspectList, {}, '/center/A1/prospect')
  await says('총 14명')
  return router
}
const rowOf = (name: string) =>
  [...document.querySelectorAll('tr')].find((row) => row.textContent?.includes(name))!

async function openForm(opener: HTMLElement, save: string) {
  opener.click()
  await vi.waitFor(() => expect(document.querySelector('[role=dialog] form:not([inert])')).toBeTruthy())
  return () => button(save).click()
}
async function removeChosen(question: string) {
  button('일괄 처리').click()
  await vi.waitFor(() => [...document.querySelectorAll<HTMLElement>('[role=menuitem]')].at(-1)!.click())
  await says(question)
  button('삭제').click()
}

test('registers a prospect once, however often the button is pressed', async () => {
  await open()
  const save = await openForm(button('예비 회원 등록'), '저장')
  save()
  await says('이름을 입력해 주세요')
  await fill('이름', '윤새별')
  await fill('전화번호', '01055501234')
  save()
  save()
  await says('예비 회원 등록 완료')
  await says('총 15명')
  const { id: _id, ...values } = (await listProspects('A1')).at(-1)!
  expect(values).toMatchObject({ name: '윤새별', tel: '010-5550-1234', status: '신규', birth: null })
})

test('asks before a message also goes to prospects who are marked as ended', async () => {
  await server.signIn()
  for (const [at, prospect] of server.world.rows(prospects, 'A1').rows.entries())
    Object.assign(prospect, { status: at ? '진행중' : '종료', name: at ? prospect.name : '윤새별' })
  await open()
  const all = document.querySelector<HTMLElement>('thead [type=checkbox]')
  all!.click()
  await press('일괄 처리')
  await press('문자 보내기')
  await says('종료 1명: 윤새별')
})

test('shows that a date was rejected before quick edit saves the other changes', async () => {
  await open()
  const { rows } = server.world.rows(prospects, 'A1')
  const { id, name, birth } = rows[0]!
  await press('더보기')
  await press('빠른 편집')
  await press(new RegExp(`^${id} 이름 편집`))
  await fill(`${id} 이름`, '윤새별')
  await press(new RegExp(`^${id} 생년월일 편집`))
  await fill(document.querySelector<HTMLInputElement>('tbody [role=group]')!, '올해 봄')
  await press(/^변경사항 저장/)
  await says('날짜 또는 시간 형식을 확인해 주세요.')
  expect(rows[0]).toMatchObject({ name, birth })
  await press(/^변경사항 저장/)
  await says('변경사항을 저장했습니다.')
  expect(rows[0]).toMatchObject({ name: '윤새별', birth })
})

test('looks up a registration without a response before it is sent again', async () => {
  await open()
  const save = await openForm(button('예비 회원 등록'), '저장')
  const found = async () => (await listProspects('A1')).filter(({ name }) => name === '윤새별')
  await fill('이름', '윤새별')
  for (const fault of [{ status: 500 }, { lost: true }]) {
    server.world.faults = [{ route: 'POST /member/prospect/', ...fault }]
    save()
    await vi.waitFor(() => expect(server.world.faults).toEqual([]))
    await vi.waitFor(() => expect(button('저장').disabled).toBe(false))
  }
  await says('저장 결과를 확인하지 못했습니다. 목록에서 반영 여부를 확인해 주세요.')
  await fill('유입 경로', '전단지')
  save()
  await says('그 뒤에 바꾼 내용은 저장되지 않았습니다.')
  expect((await found()).map(({ path }) => path)).toEqual([''])
  await fill('유입 경로', '')
  button('닫기').click()
  await vi.waitFor(() => expect(buttons('등록된 내용 보기')).toEqual([]))
  save()
  await says('이미 등록되어 있습니다')
  expect(buttons('지금 입력한 내용을 새로 등록')).toEqual([])
  button('등록된 내용 보기').click()
  await vi.waitFor(() => expect(document.querySelector('[role=dialog] h2')?.textContent).toBe('윤새별'))
  expect(await found()).toHaveLength(1)
})

test('saves only the edited fields, and keeps what somebody else has changed meanwhile', async () => {
  await open()
  const known = await getProspect('A1', 6)
  const edit = rowOf(known.name).querySelector<HTMLElement>('[aria-label=수정]')!
  const save = await openForm(edit, '수정')
  const changes = { status: '보류' as const, memo: '다음 주에 다시 전화', path: 'VIP**' }
  const before = { ...known, ...changes }
  await settled()
  server.world.rows(prospects, 'A1').change(6, changes)
  await fill('비고', '쌍둥이 동생과 함께')
  server.world.faults = [{ route: 'GET /member/prospect/{id}/', status: 500 }]
  save()
  await says('예비 회원 정보를 불러오지 못했습니다.')
  await vi.waitFor(() => expect(button('수정').disabled).toBe(false))
  await fill('상담 메모', '오늘 통화함')
  save()
  await says('그사이 다른 곳에서 변경된 항목이 있습니다: 상담 메모.')
  save()
  await says('예비 회원 수정 완료')
  const { revision: _now, ...after } = (await getProspect('A1', 6)) as typeof before & { revision?: number }
  expect(after).toEqual({ ...before, note: '쌍둥이 동생과 함께', memo: '오늘 통화함' })
})

test('shows edited details before they have loaded again', async () => {
  await open()
  const { name } = await getProspect('A1', 6)
  const view = () => press(name, rowOf(name))
  const dialog = () => document.querySelector('[role=dialog]')
  await view()
  await says('유입 경로:')
  await settled()
  await press('닫기')
  await vi.waitFor(() => expect(dialog()).toBeNull())
  const save = await openForm(rowOf(name).querySelector<HTMLElement>('[aria-label=수정]')!, '수정')
  await vi.waitFor(() => expect(button('수정').disabled).toBe(false))
  await fill('유입 경로', '현수막')
  save()
  await says('예비 회원 수정 완료')
  await vi.waitFor(() => expect(dialog()).toBeNull())
  await settled()
  server.hold('GET /member/prospect/{id}/')
  await view()
  await vi.waitFor(() => expect(dialog()?.textContent).toContain('현수막'))
})

test('deletes the chosen prospects and no other', async () => {
  await open()
  const before = await listProspects('A1')
  for (const { name } of before.slice(5, 7)) {
    rowOf(name).querySelector<HTMLElement>('[type=checkbox]')!.click()
    await flushPromises()
  }
  await removeChosen('선택한 예비 회원 2명을 삭제합니다.')
  await says('2명 삭제 완료')
  await says('총 12명')
  expect(await listProspects('A1')).toEqual(before.toSpliced(5, 2))
})

test('shows the result of a deletion without a response', async () => {
  await open()
  document.querySelector<HTMLElement>('tbody [type=checkbox]')!.click()
  await flushPromises()
  server.world.faults = [{ route: 'POST /member/prospect/bulk/', lost: true }]
  await removeChosen('선택한 예비 회원 1명을 삭제합니다.')
  await says('저장 결과를 확인하지 못했습니다. 목록에서 반영 여부를 확인해 주세요.')
  await says('총 13명')
})

test('shows who is left after a deletion without a response', async () => {
  await open()
  const { name } = await getProspect('A1', 6)
  server.world.faults = [{ route: 'DELETE /member/prospect/{id}/', lost: true }]
  await press('삭제', rowOf(name))
  await press('삭제')
  await says('예비 회원 정보를 삭제하지 못했습니다. 목록에서 현재 상태를 확인해 주세요.')
  await says('총 13명')
})

test('shows that somebody else has deleted a prospect first', async () => {
  await open()
  const { name } = await getProspect('A1', 6)
  await deleteProspect('A1', 6)
  await press('삭제', rowOf(name))
  await press('삭제')
  await says('예비 회원 정보를 삭제하지 못했습니다. 목록에서 현재 상태를 확인해 주세요.')
  await says('총 13명')
})

test('reports that the list could not be loaded, and loads it again', async () => {
  await server.signIn()
  server.world.faults = [{ route: 'GET /member/prospect/', status: 500 }]
  await mountApp(ProspectList, {}, '/center/A1/prospect')
  await says('예비 회원 목록을 불러오지 못했습니다.')
  button('다시 시도').click()
  await says('총 14명')
})
