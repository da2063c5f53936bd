import type { AxiosRequestConfig } from 'axios'
import { expect, it, vi } from 'vitest'
import { members } from '../../../local-server/tables/members'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, field, fill, press, says } from '../../../tests/page'
import { apiClient } from '@/core/apiClient'
import { todayInSeoul } from '@/utils/dates'
import MemberList from './MemberList.vue'

const server = useLocalServer()
const dialog = () => document.querySelector<HTMLElement>('[role=dialog]')!
const openList = async () => {
  await server.signIn()
  await mountApp(MemberList, {}, '/center/A1/member')
  return vi.waitFor(
    () =>
      document.querySelector<HTMLInputElement>('tbody input[type=checkbox]') ??
      Promise.reject(new Error('no rows')),
  )
}

it('offers today as the end of chosen memberships', async () => {
  const tick = await openList()
  tick.click()
  await press('일괄 처리')
  await press('이용종료 처리')
  await says('이용종료일')
  await vi.waitFor(() => expect(dialog().textContent).toContain(todayInSeoul().slice(0, 4)))
})

it('leaves out a member whom a colleague has ended since the list was loaded', async () => {
  await openList()
  const rows = server.world.rows(members, 'A1')
  const row = document.querySelector('tbody tr')!
  const { id, name } = rows.rows.find((one) => row.textContent.includes(one.name))!
  row.querySelector<HTMLElement>('input[type=checkbox]')!.click()
  rows.change(id, { status: '이용종료', end_day: '2026-01-31' })
  await press('일괄 처리')
  await press('이용정지 처리')
  await says(`1명은 제외합니다.이용종료 1명: ${name}`)
  expect(button('적용').disabled).toBe(true)
})

it('shows that a last day was rejected before memberships end on another one', async () => {
  const tick = await openList()
  tick.click()
  await press('일괄 처리')
  await press('이용종료 처리')
  await says('이용종료일')
  await fill('이용종료일', '다음 달 말')
  await press('적용')
  expect(dialog().textContent).toContain('날짜 또는 시간 형식을 확인해 주세요.')
  expect(dialog().querySelector('fieldset')!.disabled, 'is being sent').toBe(false)
  await press('적용')
  await says('이용종료 처리 완료')
})

it('changes the others when one selected member was deleted, also those missing from the short list of members', async () => {
  const rows = server.world.rows(members, 'A1')
  rows.change(1, { name: '가별하', status: '이용중' })
  rows.change(2, { name: '가별한', status: '이용중' })
  await openList()
  for (const row of [0, 1]) {
    document.querySelectorAll<HTMLInputElement>('tbody input[type=checkbox]')[row]!.click()
    await settled()
  }
  await press('일괄 처리')
  await press('학교/직장 변경')
  await fill('학교/직장', '한빛초')
  rows.remove(2)
  const send = apiClient.request.bind(apiClient)
  vi.spyOn(apiClient, 'request').mockImplementation((request: AxiosRequestConfig) =>
    request.params?.compact ? Promise.resolve({ data: [] }) : send(request),
  )
  await press('적용')
  await says('그사이 삭제된 1명은 제외했습니다: 가별한')
  expect(rows.get(1).school).toBe('한빛초')
})

it('opens the quick view of somebody in the birthday list, on a second try', async () => {
  await openList()
  server.world.faults.push({ route: 'GET /member/birthday/', status: 403, body: { detail: '권한 없음' } })
  await press('더보기')
  await press('생일자 보기')
  await says('생일자 정보를 불러오지 못했습니다.')
  await press('더보기')
  await press('생일자 보기')
  await press(/오늘/)
  await says('자세히 보기')
})

it('leads a new centre to the Excel upload, but nobody whose search finds no one', async () => {
  server.world.rows(members, 'A1').rows.length = 0
  await server.signIn()
  await mountApp(MemberList, {}, '/center/A1/member')
  await says('더보기 메뉴의 ‘엑셀 업로드’로 한꺼번에 등록하세요.')
  await fill('검색', '가온')
  await says('검색 결과 없음')
  expect(document.body.textContent).not.toContain('‘엑셀 업로드’')
})

it('tells people of the same name apart while their rows are edited', async () => {
  await server.signIn()
  const rows = server.world.rows(members, 'A1')
  for (const id of [1, 2]) rows.change(id, { name: '가별하', status: '이용중' })
  await mountApp(MemberList, {}, '/center/A1/member')
  await press('더보기')
  await press('빠른 편집')
  for (const id of [1, 2]) {
    const cell = await vi.waitFor(
      () => button(new RegExp(`^${rows.get(id).member_id} 이름 편집`)).parentElement!,
    )
    expect(cell.textContent).toContain(`가별하(${rows.get(id).member_id})`)
  }
})

it('offers to select the whole list once a page of it is selected, and tells the message form how many were listed', async () => {
  await server.signIn()
  const { router } = await mountApp(MemberList, {}, '/center/A1/member')
  const tick = await vi.waitFor(() => field('현재 페이지 전체 선택'))
  const total = Number(/총\s*(\d+)명/.exec(document.body.textContent!)![1])
  tick.click()
  const write = async () => {
    await press('일괄 처리')
    await press('문자 보내기')
    await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('NotificationSend'))
    return router.options.history.state.notificationSelection
  }
  await press(`전체 ${total}명 선택`)
  await says(`선택 해제${total}명 선택`)
  expect(await write()).toMatchObject({ chosen: total, listed: total })
})

it('looks nobody up before a message to former members, whose last day the list shows', async () => {
  await openList()
  await press('이용종료')
  await says(server.world.rows(members, 'A1').rows.find(({ status }) => status === '이용종료')!.name)
  const lookUp = { route: 'GET /member/{id}/', status: 500 }
  server.world.faults = [lookUp]
  field('현재 페이지 전체 선택').click()
  await press('일괄 처리')
  await press('문자 보내기')
  await says('모두에게 보낼까요?')
  expect(server.world.faults).toEqual([lookUp])
})
