import { flushPromises } from '@vue/test-utils'
import { beforeAll, expect, it, vi } from 'vitest'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { employees } from '../../../local-server/tables/employees'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, field, press, says } from '../../../tests/page'
import StaffList from './StaffList.vue'

beforeAll(fetchPanels)

const server = useLocalServer()
const rows = () => server.world.rows(employees, 'A1')
const text = () => document.body.textContent.replace(/\s+/g, ' ')
const names = () =>
  [...document.querySelectorAll('tbody tr')].map((row) => row.textContent!.replace(/\s+/g, ' '))

async function open(account = 'owner') {
  await server.signIn(account)
  await mountApp(StaffList, {}, '/center/A1/staff')
  await says('총 28명')
}
async function choose(...ids: number[]) {
  for (const id of ids) {
    // Rows below the window's edge are drawn a moment later.
    const row = await vi.waitFor(() => {
      const all = [...document.querySelectorAll('tbody tr')]
      const found = all.find((one) => one.textContent!.includes(String(rows().get(id).staff_id)))
      if (!found) throw new Error('no such row')
      return found
    })
    row.querySelector<HTMLElement>('[type=checkbox]')!.click()
    await flushPromises()
  }
}
async function openBulk(entry: string) {
  await press('일괄 처리')
  await press(entry)
  await says('선택한 직원')
}
async function option(menu: string, name: string) {
  field(menu).click()
  const list = await vi.waitFor(() => {
    const found = document.querySelector('[role=listbox]')
    if (!found) throw new Error('no choices')
    return found
  })
  await press(name, list)
  list.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await vi.waitFor(() => expect(document.querySelector('[role=listbox]')).toBeNull())
}

it('begins with current employees, and lists older names of a status among all', async () => {
  await open()
  expect(text()).not.toContain('상태: ')
  button('휴직').dispatchEvent(new MouseEvent('mousedown', { bubbles: true }))
  await says('총 1명')
  expect(names()).toEqual([expect.stringContaining('김사범')])
  button('전체').dispatchEvent(new MouseEvent('mousedown', { bubbles: true }))
  await says('총 32명')
})

it('deletes whom it can, says who was kept, and updates the list, its count and the selection', async () => {
  await open()
  await choose(1, 2, 14, 22, 23)
  await openBulk('삭제')
  await says('2명은 제외합니다.연결된 계정 있음(퇴사로 처리) 2명: 박강사, ')
  await says('선택한 직원 3명을 삭제합니다.')
  const { name } = rows().change(14, { linked_users: [...rows().get(1).linked_users] })
  button('삭제').click()
  button('삭제').click()
  await says('선택한 직원 2명 삭제 완료')
  await says(`2명 삭제, 1명 삭제하지 못했습니다. ${name}: 연결된 계정을 먼저 해제해 주세요.`)
  await says('총 26명')
  await vi.waitFor(() => expect(button('삭제').disabled).toBe(true))
  expect(document.querySelectorAll('tbody [aria-checked=true], tbody :checked')).toHaveLength(0)
  expect(rows().rows).toHaveLength(30)
})

it('loads the list again when the result of a deletion is unknown', async () => {
  await open()
  await choose(14)
  await openBulk('삭제')
  server.world.faults = [{ route: 'POST /staff/bulk-delete/', lost: true }]
  button('삭제').click()
  await says('요청을 완료하지 못했습니다. 목록에서 처리 상태를 확인해 주세요.')
  await says('총 27명')
})

it('adds a tag to the selected employees, but not while it is also to be removed from them', async () => {
  await open()
  await choose(1, 13)
  await openBulk('직급/직책 변경')
  expect(button('적용').disabled).toBe(true)
  await option('추가 태그', '팀장')
  await option('제거 태그', '팀장')
  await says('같은 태그를 추가와 제거에 동시에 선택할 수 없습니다.')
  expect(button('적용').disabled).toBe(true)
  await option('제거 태그', '팀장')
  await press('적용')
  await says('직원 2명의 직급/직책을 변경했습니다.')
  await settled()
  expect([1, 13].map((id) => rows().get(id).tags)).toEqual([
    [2, 1],
    [2, 1],
  ])
})

it('loads tags again that have failed, before any are chosen', async () => {
  await server.signIn()
  server.world.faults = [{ route: 'GET /common/tag/staff/', status: 500 }]
  await mountApp(StaffList, {}, '/center/A1/staff')
  await says('총 28명')
  await choose(1)
  await openBulk('직급/직책 변경')
  await option('추가 태그', '팀장')
  expect(button('적용').disabled).toBe(false)
})

it('offers no changes and shows no complete resident number with the right to view only', async () => {
  await open('staff')
  for (const name of ['직원 등록', '수정', '삭제']) expect(buttons(name), name).toEqual([])
  await choose(1)
  await press('일괄 처리')
  await vi.waitFor(() =>
    expect([...document.querySelectorAll('[role=menuitem]')].map((one) => one.textContent!.trim())).toEqual([
      '문자 보내기',
    ]),
  )
  await press('박강사')
  await press('인사·급여 정보')
  await says('900311-*******')
  expect(document.body.innerHTML).not.toContain('900311-1')
})
