import { expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { RouterView, useRoute, useRouter } from 'vue-router'
import { request } from '@/api/request'
import {
  listFilters,
  useListFilters,
  type ListFilter,
  type ListFilters,
} from '@/composables/table/useListFilters'
import { useQuickEditMode } from '@/composables/quick-edit/useQuickEditMode'
import { useListScrollRestoration } from '@/composables/useListViewState'
import { useToolList, type ToolList as List } from '@/composables/useToolList'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, field, press, says } from '../../../../tests/page'
import ToolList from './ToolList.vue'

const server = useLocalServer()
const asked: Record<string, any>[] = []
let total = 120
const opened = vi.fn()
const drawScore = vi.fn(({ value }) => String(value ?? '—'))
let table: List['table']
let filters: ListFilters
let answer: (params: Record<string, any>) => unknown
const recordsOf = ({ page, page_size: size }: Record<string, any>) => {
  const length = Math.max(0, Math.min(size, total - (page - 1) * size))
  const results = Array.from({ length }, (_, i) => ({
    id: (page - 1) * size + i + 1,
    date: `기록 ${(page - 1) * size + i + 1}`,
    score: i % 2 ? null : 0,
  }))
  return { results, count: total }
}

/** A list as the extensions build theirs. */
const Screen = defineComponent({
  setup() {
    filters = useListFilters('exam-filters', { state: { label: '상태' } })
    const list = useToolList<Record<string, any>>({
      columns: [{ accessorKey: 'date', header: '시험일' }, { accessorKey: 'score' }],
      fetchPage: async (params) => (asked.push(params), answer(params)),
      filters,
      key: 'exams',
      sortKeys: ['date'],
      filename: '시험 목록.xlsx',
    })
    table = list.table
    return () =>
      h(ToolList, { list, label: '시험', searchLabel: '시험 검색', lessonScope: true, onOpen: opened }, {
        'cell-score': drawScore,
      } as never)
  },
})
const Layout = defineComponent({
  setup() {
    const route = useRoute()
    useListScrollRestoration(useRouter(), route, null, () => '')
    return () => (route.path.endsWith('/member') ? h(Screen, { key: route.path }) : h(RouterView))
  },
})

async function open(query = '') {
  asked.length = 0
  total = 120
  answer = recordsOf
  await server.signIn()
  const { router } = await mountApp(Layout, {}, `/center/A1/member${query}`)
  await says('기록 1')
  await settled()
  return router
}
const first = () => document.querySelector('tbody tr')?.textContent

test('sends one request for changes made together, and restores a list as it was left', async () => {
  const router = await open()
  table.localRowsPerPage.value = 50
  await settled()
  await press('다음 페이지')
  await says('기록 51')
  table.selectSort('date|desc')
  await settled()
  await press('마지막 페이지')
  await says('기록 101')
  const last = { search: '', state: '', page_size: 50, ordering: '-date', page: 3 }
  expect(asked.map(({ page_size, ordering, page }) => [page_size, ordering, page])).toEqual([
    [20, '', 1],
    [50, '', 1],
    [50, '', 2],
    [50, '-date', 1],
    [50, '-date', 3],
  ])

  await router.push('/center/A1/member/101')
  asked.length = 0
  await router.push('/center/A1/member')
  await says('기록 101')
  await settled()
  expect(asked).toEqual([last])

  total = 100
  await press('첫 페이지')
  await press('마지막 페이지')
  await settled()
  expect(first()).toContain('기록 51')
})

test('shows no records of one member while those of the next one load', async () => {
  const router = await open('?member=3')
  answer = () => new Promise(() => {})
  await router.replace({ query: { member: '12' } })
  expect(document.body.textContent).not.toContain('기록 1')
})

test('doesn’t draw the rows again while others load', async () => {
  await open()
  drawScore.mockClear()
  let arrive = () => {}
  answer = (params) => new Promise((resolve) => (arrive = () => resolve(recordsOf(params))))
  await press('다음 페이지')
  expect(asked.at(-1)?.page).toBe(2)
  expect(drawScore).not.toHaveBeenCalled()
  arrive()
  await says('기록 21')
  expect(drawScore).toHaveBeenCalled()
})

test('restores filters and page when only the address of the screen changes', async () => {
  const router = await open()
  filters.values.state = 'done'
  await settled()
  await press('마지막 페이지')
  await says('기록 101')
  await router.push('?member=7')
  filters.values.state = ''
  await settled()
  await router.push('/center/A1/member')
  await says('기록 101')
  await settled()
  expect(asked.at(-1)).toMatchObject({ state: 'done', page: 6 })
})

test('shows a missing value as a dash and zero as zero, names a column without a header, and opens a record by its heading or its row', async () => {
  await open()
  const cells = [...document.querySelectorAll('tbody tr')].slice(0, 2).map((row) => row.textContent)
  expect(cells).toEqual(['기록 10', '기록 2—'])
  expect([...document.querySelectorAll('th')].map((head) => head.textContent.trim())).toEqual([
    '시험일',
    '관리',
  ])
  await press('기록 2')
  expect(opened.mock.lastCall?.[0].id).toBe(2)
  document.querySelector<HTMLElement>('tbody tr td:last-child')!.click()
  expect(opened.mock.lastCall?.[0].id).toBe(1)
})

test('stops an export when the list changes, but not when a help article opens', async () => {
  const router = await open()
  await table.openExcelModal()
  const run = async (change: () => unknown) => {
    answer = async (params) => {
      if (params.page === 2) await change()
      return recordsOf(params)
    }
    await table.confirmDownloadExcel()
    return [table.excelError.value, table.showExcelModal.value]
  }
  const stopped = ['조회 조건이 변경되어 다운로드를 중단했습니다. 다시 실행해 주세요.', true]
  expect(await run(() => router.push('?lesson_context=3'))).toEqual(stopped)
  expect(await run(() => table.selectSort('date|asc'))).toEqual(stopped)
  expect(
    await run(() => Promise.reject(Object.assign(new Error('timeout of 1ms'), { code: 'ECONNABORTED' }))),
  ).toEqual(['다운로드하지 못했습니다. 다시 시도해 주세요.', true])
  const refusal = { response: { status: 503, data: { detail: '서버를 점검하고 있습니다.' } } }
  expect(await run(() => Promise.reject(refusal))).toEqual(['서버를 점검하고 있습니다.', true])
  expect(
    await run(() => router.push({ query: { ...router.currentRoute.value.query, help: 'lists' } })),
  ).toEqual(['', false])
})

test('stays within a lesson until its filter is removed', async () => {
  const router = await open('?lesson_context=999')
  await press(/^필터/)
  await says('확인할 수 없는 수업')
  await press('수업: 선택한 수업 해제')
  await vi.waitFor(() => expect(router.currentRoute.value.query).toEqual({ lesson_context: '' }))
  await says('전체 수업')
})

/** Returns a list with these records. `slots` contains what the screen draws itself. */
const listOf =
  (records: object[], options: object = {}, props: object = {}, slots: object = {}) =>
  () =>
    h(
      defineComponent({
        setup() {
          const list = useToolList<Record<string, any>>({
            columns: [{ accessorKey: 'name', cellType: 'name' }],
            fetchPage: async () => ({ results: records, count: records.length }),
            ...options,
          })
          return () => h(ToolList, { list, label: '기록', inner: true, ...props }, slots)
        },
      }),
    )

test('offers search and buttons above records that the screen draws itself', async () => {
  const slots = { tools: () => h('button', '배치 편집'), rows: () => h('p', '좌석 넷') }
  await mountApp(listOf([], {}, { searchLabel: '좌석 검색' }, slots), {}, '/center/A1/member')
  await says('좌석 넷')
  expect(field('좌석 검색').tagName).toBe('INPUT')
  expect(button('배치 편집')).toBeTruthy()
  expect(document.querySelector('table, article')).toBeNull()
})

test('draws each filter once, checkboxes below the others, and a screen’s own control instead of the usual one', async () => {
  const filters = listFilters({
    kept: { label: '보관한 시험', tick: true },
    day: { label: '시작일', usual: '2026-03-01' },
    state: {
      label: '상태',
      choices: [
        { value: '', label: '전체 상태' },
        { value: 'open', label: '진행 중' },
        { value: 'done', label: '완료' },
      ],
      usual: 'open',
    },
    owner: { label: '담당자', choices: [], visible: false },
  })
  const slots = {
    'filter-day': (day: Record<string, any>) => [
      h('button', { onClick: () => day['onUpdate:modelValue']('2026-03-09') }, `${day.label} 고르기`),
      h('button', { onClick: () => day['onUpdate:modelValue'](null) }, `${day.label} 비우기`),
    ],
  }
  await mountApp(listOf([], { filters }, {}, slots), {}, '/center/A1/member')
  const panel = () => document.querySelector('[data-table-filter-body]')!
  const chips = () => [...panel().querySelectorAll('[aria-label$=" 해제"]')].map((chip) => chip.textContent)
  async function choose(state: string) {
    for (const choice of [() => field('상태'), () => button(state)]) {
      const shown = await vi.waitFor<HTMLElement>(choice)
      shown.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    }
  }
  await press('필터')
  await says('보관한 시험')
  expect(panel().textContent).toBe('시작일 고르기시작일 비우기상태진행 중보관한 시험')

  panel().querySelector<HTMLElement>('[role=checkbox]')!.click()
  await press('시작일 고르기')
  await choose('완료')
  await vi.waitFor(() => expect(chips()).toEqual(['보관한 시험', '시작일: 2026-03-09', '상태: 완료']))
  expect(filters.values).toMatchObject({ kept: 'true', day: '2026-03-09', state: 'done' })
  await press('시작일 비우기')
  await press('상태: 완료 해제')
  expect(chips()).toEqual(['보관한 시험'])
  await choose('전체 상태')
  await vi.waitFor(() => expect(chips()).toEqual(['보관한 시험', '상태: 전체 상태']))
  expect(filters.values.state).toBe('')
  await press('초기화')
  expect(filters.values).toMatchObject({ kept: '', day: '2026-03-01', state: 'open' })
})

const KEPT = [{ value: '1', label: '예' }]
test.each<[string, Partial<ListFilter>, string, string?]>([
  ['its default', { usual: 'all' }, 'all'],
  ['nothing', {}, ''],
  ['no', { tick: true }, ''],
  ['no where yes is usual', { usual: 'true' }, 'false', '보관: false'],
  ['a hidden choice', { visible: false }, 'a'],
  ['a choice', { choices: KEPT }, '1', '보관: 예'],
  ['a choice that is gone', { choices: KEPT }, '2', '보관: 2'],
  ['a text of its own', { tick: true, label: '보관한 시험' }, 'true', '보관한 시험'],
])('the chip of a filter set to %s', (_case, filter, value, text) => {
  const filters = listFilters({ kept: { label: '보관', ...filter } })
  filters.values.kept = value
  expect(filters.chips.value[0]?.label).toBe(text)
})

test.each([
  [{ member_name: '정하린', state: '완료' }, '정하린', '완료'],
  [{ title: '4월 평가', name: '정하린' }, '4월 평가', '정하린'],
  [{ name: '정하린', lesson_title: '초등부' }, '정하린', '초등부'],
])('heads the card of %o with %s, and leaves nothing out', async (record, heading, other) => {
  vi.spyOn(window, 'matchMedia').mockReturnValue(
    Object.assign(new EventTarget(), { matches: true }) as MediaQueryList,
  )
  const columns = Object.keys(record).map((accessorKey) => ({ accessorKey, header: accessorKey }))
  const { wrapper } = await mountApp(
    listOf([{ id: 1, ...record }], { columns }, { onOpen: opened }),
    {},
    '/center/A1/member',
  )
  await says(heading)
  expect(wrapper.get('article header').text()).toBe(heading)
  expect(wrapper.get('article').text()).toContain(other)
})

test('shows the checkbox in the corner of a card, and the status beside the name', async () => {
  vi.spyOn(window, 'matchMedia').mockReturnValue(
    Object.assign(new EventTarget(), { matches: true }) as MediaQueryList,
  )
  const columns = [
    { accessorKey: 'picked', header: '선택', cellType: 'select' },
    { accessorKey: 'name', header: '회원', cellType: 'name' },
    { accessorKey: 'state', header: '상태', cellType: 'status' },
    { accessorKey: 'score', header: '점수' },
  ]
  const slots = { 'cell-picked': ({ row }: any) => h('b', `${row.name} 선택`) }
  const row = { id: 1, name: '정하린', state: '완료', score: 9 }
  const { wrapper } = await mountApp(listOf([row], { columns }, {}, slots), {}, '/center/A1/member')
  await says('정하린')
  expect(wrapper.get('article header').text()).toBe('정하린 선택정하린 완료')
  expect(wrapper.get('article dl').text()).toBe('점수9')
})

test('edits its records in place', async () => {
  const Editable = defineComponent({
    setup() {
      const list = useToolList<Record<string, any>>({
        columns: [{ accessorKey: 'name', header: '회원', cellType: 'name' }],
        fetchPage: (params, signal) =>
          request.get('A1', '/member/', { params: { paged: 1, ...params }, signal }),
      })
      const quickEdit = useQuickEditMode(list.table, { centerCode: 'A1', canManage: true })
      return () => h(ToolList, { list, label: '회원', quickEdit })
    },
  })
  await server.signIn()
  await mountApp(Editable, {}, '/center/A1/member')
  await vi.waitFor(() => expect(document.querySelector('tbody .table-cell')).toBeTruthy())
  await press('더보기')
  await press('빠른 편집')
  await says('수정할 항목을 눌러주세요.')
  expect(document.querySelector('tbody td button, tbody td input')).toBeTruthy()
})
