import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { defineComponent, ref } from 'vue'
import { apiClient } from '@/core/apiClient'
import { centerMemberView } from '@/core/center/centerMemberView'
import { guardInput } from '@/core/session/unsavedInput'
import { client } from '../../local-server/testClient'
import { members } from '../../local-server/tables/members'
import { settled, useLocalServer } from '../../tests/localServer'
import { mountApp } from '../../tests/mountApp'
import { pageCache } from './table/pagedListCache'
import { useTable } from './table/useTable'
import { usePagedList } from './usePagedList'

const server = useLocalServer()
const query = { search: '', ordering: 'name', page_size: 20, page: 1 }
const center = ref('A1')
let asked: unknown[] = []

beforeEach(async () => {
  await server.signIn()
  pageCache.clear()
  center.value = 'A1'
  asked = []
  const observer = apiClient.interceptors.request.use((request) => {
    if (request.url === '/member/' && request.method === 'get') asked.push(request.params.page)
    return request
  })
  onTestFinished(() => apiClient.interceptors.request.eject(observer))
})

async function openList(options: Partial<Parameters<typeof usePagedList>[0]> = {}) {
  let list!: ReturnType<typeof usePagedList>
  const screen = defineComponent({
    setup() {
      list = usePagedList({ center, url: '/member/', prefetch: false, ...options })
      return () => null
    },
  })
  const { wrapper } = await mountApp(screen)
  return { list, close: () => wrapper.unmount() }
}
const state = ({ serverPage, rows }: ReturnType<typeof usePagedList>) => {
  const { page, loading, countReady, error } = serverPage.value
  return { page, loading, countReady, error, rows: rows.value.length }
}

it('accepts the page that the server returns instead of the requested one, and doesn’t load it again', async () => {
  const { list } = await openList()
  await list.loadPage({ ...query, page: 9 })
  expect(state(list)).toMatchObject({ page: 5, loading: false, countReady: true, rows: 7 })
  await list.loadPage({ ...query, page: 5 })
  expect(asked).toEqual([9])
})

it('shows the previous page when the last row of the last page was deleted', async () => {
  const { list } = await openList()
  const body = { results: [], count: 20, page: 2, page_size: 20 }
  server.world.faults.push({ route: 'GET /member/', status: 200, body })
  await list.loadPage({ ...query, page: 2 })
  expect(state(list)).toMatchObject({ page: 1, loading: false, rows: 20 })
  expect(asked).toEqual([2, 1])
})

it('shows a page seen a moment ago at once and replaces it by a fresh one', async () => {
  const first = await openList()
  await first.list.loadPage(query)
  first.close()
  const { list } = await openList()
  // The rows are there before the table requests them.
  expect(state(list)).toMatchObject({ loading: true, rows: 20 })
  const fresh = list.loadPage(query)
  expect(state(list)).toMatchObject({ loading: true, countReady: true, rows: 20 })
  await fresh
  expect(state(list)).toMatchObject({ loading: false, rows: 20 })
  expect(asked).toEqual([1, 1])
})

it('doesn’t show the last cached page if the table requests another one', async () => {
  const first = await openList()
  await first.list.loadPage({ ...query, search: '김' })
  first.close()
  const { list } = await openList()
  const fresh = list.loadPage(query)
  expect(state(list)).toMatchObject({ loading: true, countReady: false, rows: 0 })
  await fresh
  expect(state(list)).toMatchObject({ page: 1, loading: false, rows: 20 })
})

it('opens the page that the table remembers, although another one was seen last', async () => {
  for (const remembered of [3, 2]) {
    const page = ref(remembered)
    const screen = defineComponent({
      setup() {
        const list = usePagedList({ center, url: '/member/', prefetch: false })
        useTable(list, { columns: [], key: 'members', page, forgetsViewState: true })
        return () => null
      },
    })
    const { wrapper } = await mountApp(screen)
    await settled()
    expect(page.value).toBe(remembered)
    wrapper.unmount()
  }
  expect(asked).toEqual([3, 2])
})

it('clears cached pages when anything is saved', async () => {
  const { list, close } = await openList()
  await list.loadPage(query)
  await apiClient.patch('/member/1/', { school: '한빛초', expected_values: {} })
  const next = list.loadPage(query)
  expect(state(list)).toMatchObject({ loading: true, countReady: false, rows: 20 })
  await next
  close()
  await apiClient.patch('/member/1/', { school: '', expected_values: {} })
  const again = await openList()
  void again.list.loadPage(query)
  expect(state(again.list)).toMatchObject({ rows: 0 })
})

it('keeps only the answer of the newest query', async () => {
  const { list } = await openList()
  await list.loadPage(query)
  const answer = server.hold('GET /member/')
  const slow = list.loadPage({ ...query, search: '김' })
  expect(state(list)).toMatchObject({ loading: true, countReady: false })
  await answer.asked
  await list.loadPage({ ...query, page: 5 })
  answer.release()
  await slow
  expect(state(list)).toMatchObject({ page: 5, loading: false, rows: 7 })

  // Returning to the current page cancels the load of the other one.
  const unwanted = list.loadPage({ ...query, page: 2 })
  await list.loadPage({ ...query, page: 5 })
  await unwanted
  expect(state(list)).toMatchObject({ page: 5, loading: false, countReady: true, rows: 7 })
})

it('reports a failure, and loads the same page again on reload', async () => {
  const { list } = await openList()
  const failure = '목록을 불러오지 못했습니다. 다시 시도해 주세요.'
  for (const fault of [{ lost: true }, { status: 500, body: { detail: '점검 중입니다.' } }]) {
    server.world.faults = [{ route: 'GET /member/', ...fault }]
    await list.loadPage({ ...query, page: 2 })
    expect(state(list)).toMatchObject({ error: fault.body?.detail ?? failure, loading: false, rows: 0 })
  }
  list.selectedIds.value = [1]
  await list.reload()
  expect(state(list)).toMatchObject({ page: 2, error: '', rows: 20 })
  expect(list.selectedIds.value).toEqual([])
})

it('loads a page again after the user left it during its reload', async () => {
  const { list } = await openList()
  await list.loadPage(query)
  void list.reload()
  void list.loadPage({ ...query, page: 2 })
  await list.loadPage(query)
  expect(state(list)).toMatchObject({ page: 1, loading: false, countReady: true, rows: 20 })
  expect(asked).toEqual([1, 1, 2, 1])
})

it('refreshes the rows when the user returns after a while, and keeps the selection', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { list } = await openList()
  await list.loadPage(query)
  const school = () => (list.rows.value[0] as { school?: string }).school
  const comeBack = async (seconds: number) => {
    vi.setSystemTime(Date.now() + seconds * 1000)
    window.dispatchEvent(new Event('focus'))
    document.dispatchEvent(new Event('visibilitychange'))
    expect(state(list)).toMatchObject({ loading: false, rows: 20 })
    await settled()
  }
  const first = Number(list.rows.value[0]!.id)
  list.selectedIds.value = [first]
  server.world.rows(members, 'A1').change(first, { school: '한빛초' })

  await comeBack(5)
  expect(asked).toEqual([1])
  server.world.faults = [{ route: 'GET /member/', status: 502 }]
  await comeBack(60)
  expect([state(list).error, school()]).not.toContain('한빛초')
  const stopTyping = guardInput({ isUnsaved: () => true, release: () => {} })
  await comeBack(1)
  stopTyping()
  expect(asked).toEqual([1, 1])
  await comeBack(1)
  expect([school(), state(list).error, list.selectedIds.value]).toEqual(['한빛초', '', [first]])
  expect(asked).toEqual([1, 1, 1])
})

it('remembers selected rows across pages', async () => {
  const { list } = await openList()
  await list.loadPage(query)
  const [first] = list.rows.value as { id: number; name: string }[]
  list.selectedIds.value = [String(first!.id)]
  await list.loadPage({ ...query, page: 2 })
  list.selectedIds.value = [...list.selectedIds.value, 9999]
  await vi.waitFor(() => expect(list.selectedRows.value).toEqual([first]))
})

it('clears the list when the centre changes', async () => {
  const { list } = await openList()
  await list.loadPage(query)
  list.selectedIds.value = [1]
  const late = list.loadPage({ ...query, page: 2 })
  center.value = 'B2'
  expect([list.rows.value, list.selectedIds.value]).toEqual([[], []])
  await late
  expect(state(list)).toMatchObject({ page: 1, loading: true, rows: 0 })
})

it('starts again without an error when the view of the centre changes during a load', async () => {
  const { list } = await openList()
  await list.loadPage(query)
  const late = list.loadPage({ ...query, page: 2 })
  centerMemberView.clear()
  await late
  expect(state(list)).toMatchObject({ page: 1, loading: true, error: '', rows: 0 })
})

it('exports all rows or those selected in several searches, and never an incomplete list', async () => {
  const { list } = await openList()
  const failureOf = (ids: number[]) =>
    list.loadExportRows({ scope: 'selected', selectedIds: ids }).catch((error) => error.message)
  await list.loadPage({ ...query, search: '김' })
  const found = list.rows.value.map(({ id }) => id)
  const all = await list.loadExportRows({ scope: 'filtered', selectedIds: [] })
  expect(all).toHaveLength(Number(list.serverPage.value.count))
  await list.loadPage({ ...query, search: '박' })
  expect(await list.loadExportRows({ scope: 'selected', selectedIds: [String(found[1])] })).toEqual([all[1]])

  const other = client(server)
  await other.signIn('owner')
  await other.http.delete(`/member/${found[0]}/`)
  expect(await failureOf([Number(found[0])])).toBe('선택한 자료가 변경되었습니다. 목록을 다시 확인해 주세요.')
  const unfinished = failureOf([Number(found[1])])
  void list.loadPage(query)
  expect(await unfinished).toBe('조회 조건이 변경되었습니다. 다시 다운로드해 주세요.')
  server.world.faults = [{ route: 'GET /member/', lost: true }]
  expect(await failureOf([Number(found[1])])).toBe('엑셀 자료를 불러오지 못했습니다. 다시 시도해 주세요.')
})
