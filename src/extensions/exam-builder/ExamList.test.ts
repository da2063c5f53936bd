/*
 * Mounts the exam list at a center's address against the simulated local server and checks what
 * the page shows and what it leaves in the address. `open` signs in before it mounts, so the page
 * starts with the rights of that account, and returns once the first requests have settled. The
 * tests then act through visible texts and read the router.
 */
import { expect, it, vi } from 'vitest'
import { staffAccess } from '../../../local-server/tables/centers'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { buttons, fill, press, says } from '../../../tests/page'
import ExamList from './ExamList.vue'

const server = useLocalServer()
const open = async (query = '', account?: string) => {
  await server.signIn(account)
  const opened = await mountApp(ExamList, {}, `/center/A1/extensions/exam-builder${query}`)
  await settled()
  return opened
}
const search = () => document.querySelector<HTMLInputElement>('input[aria-label="시험명 검색"]')!

it('shows the progress of each exam, and keeps the selected member when one is opened', async () => {
  const { router } = await open('?member=3')
  await says('선택한 회원의 시험 이력을 보고 있습니다.')
  await fill(search(), '긴 이름')
  await says('총 1개')
  await says('응시 마감')
  await press(/^주말 시범단/)
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toMatch(/exam-builder\/5\?member=3$/))
})

it('opens the review through the address, and returns to the previous tab', async () => {
  const { router } = await open('?member=3&tab=review')
  const at = () => router.currentRoute.value.query
  expect(search()).toBeNull()
  await press('시험 내역')
  await vi.waitFor(() => expect(search()).toBeTruthy())
  expect(at()).toEqual({ member: '3' })
  await press('오답 모아보기')
  await vi.waitFor(() => expect(at()).toEqual({ member: '3', tab: 'review' }))
  await press('저장한 문제')
  await vi.waitFor(() => expect(at()).toEqual({ member: '3' }))
  // The address is now the same as for the exam list, so only the missing search field tells the
  // two tabs apart. Without this wait, the check could run before the tab is drawn.
  await settled()
  expect(search()).toBeNull()
})

it('offers no editing without the right to write, even if that right is lost while the page is open', async () => {
  await open('', 'staff')
  expect(buttons('시험 등록')).toHaveLength(1)
  const access = server.world.rows(staffAccess, 'A1').get(2).resources
  // Changes the rights in the server's rows only. The page isn't told, so the search below gives
  // it a reason to contact the server again.
  access.find(({ key }) => key === 'exam-builder')!.permissions = { view: true }
  await fill(search(), '단어')
  await vi.waitFor(() => expect(buttons('시험 등록')).toHaveLength(0))
  expect(buttons('저장한 문제')).toHaveLength(0)
})
