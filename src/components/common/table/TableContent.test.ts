/*
 * Mounts `TableContent` through `show` and checks what it draws in the document body, as a table
 * or as cards, depending on `isMobile`. The tests share one record and seven columns, and each
 * overrides only the props it is about. Queries go through `page`, which wraps the whole body, so
 * they also reach content drawn outside the component's own element, such as an open menu.
 */
import { DOMWrapper } from '@vue/test-utils'
import { beforeAll, expect, it, vi } from 'vitest'
import { fetchPanels } from '../panelOnDemand'
import { defineComponent, h, nextTick, reactive, ref } from 'vue'
import type { TableColumn } from '@/core/tableTypes'
import { mountApp } from '../../../../tests/mountApp'
import { press } from '../../../../tests/page'
import TableContent from './TableContent.vue'

beforeAll(fetchPanels)

/**
 * The name column takes its photo from `photo_url`, so with both visible the photo column isn't
 * drawn by itself: seven columns give six headings. `mobileSecondary` marks the field that cards
 * leave out while `mobileDetailsVisible` is false.
 */
const columns: TableColumn[] = [
  { accessorKey: 'photo_url', header: '사진', cellType: 'photo' },
  { accessorKey: 'name', header: '이름', cellType: 'name', sortable: true, identityPhotoKey: 'photo_url' },
  { accessorKey: 'tel', header: '전화번호', cellType: 'phone' },
  { accessorKey: 'status', header: '상태', cellType: 'status' },
  { accessorKey: 'school', header: '학교', mobileSecondary: true, sortable: true },
  { accessorKey: 'tags', header: '태그', cellType: 'tags' },
  { accessorKey: 'actions', header: '관리', cellType: 'actions' },
]
/**
 * Five tags are more than a card shows at first: it draws three and offers the other two on a
 * button.
 */
const tags = ['가', '나', '다', '라', '마'].map((name, id) => ({ id, name }))
const row = {
  id: 1,
  name: '김하늘',
  tel: '0212345678',
  status: '이용중',
  school: '중앙초',
  tags,
  photo_url: 'https://a.kr/1.png',
}
const page = new DOMWrapper(document.body)

/**
 * The render function spreads `props` anew each time it runs, so a test that passes a reactive
 * object can change a prop after mounting. The spread comes last and therefore overrides the
 * defaults.
 */
async function show(props: Record<string, unknown>, slots: Record<string, unknown> = {}) {
  const Owner = defineComponent({
    render: () =>
      h(
        TableContent,
        {
          columns,
          visibleColumns: columns.map(({ accessorKey }) => accessorKey),
          rows: [row],
          currentPage: 1,
          totalPages: 1,
          isMobile: false,
          getRowKey: ({ id }: any) => id,
          handleSort: () => {},
          ...props,
        },
        slots as never,
      ),
  })
  await mountApp(Owner)
}
const heads = () => page.findAll('th').map((th) => th.text())

// `reactive` unwraps the ref, so setting `offered` to null changes `editAction` itself. The row
// then has no actions left, and the column for them disappears.
it('draws photos inside the names while both columns show, and no column for actions without any', async () => {
  const offered = ref<(() => void) | null>(() => {})
  await show(reactive({ editAction: offered }))
  expect(heads()).toEqual(['이름', '전화번호', '상태', '학교', '태그', '관리'])
  offered.value = null
  await nextTick()
  expect(heads()).not.toContain('관리')
  expect(page.get('td[data-cell=name] img').attributes('alt')).toBe('김하늘 사진')
})

const rowsOf = (length: number) => Array.from({ length }, (_, at) => ({ ...row, id: at + 1 }))
// Thirty rows stay in one block, since only lists of more than 100 are split. `toBe` compares the
// DOM nodes themselves, so it fails if the first row is replaced when the others arrive.
it('draws no row twice when the rest of a list follows the first rows', async () => {
  await show({ rows: rowsOf(30) })
  const first = page.get('tbody tr').element
  await vi.waitFor(() => expect(page.findAll('tbody tr')).toHaveLength(30))
  expect(page.get('tbody tr').element).toBe(first)
})

// 150 rows exceed the limit of 100 and are split by 60, into parts of 60, 60 and 30, each with its
// own `tbody`.
it('draws a long list in parts from the beginning', async () => {
  await show({ rows: rowsOf(150) })
  expect(page.findAll('tbody')).toHaveLength(3)
})

// The photo column isn't among the visible ones here, so the name must not draw the photo either.
it('draws the columns in their own order, whatever order they were chosen in', async () => {
  await show({ visibleColumns: ['tel', 'name'] })
  expect(heads()).toEqual(['이름', '전화번호'])
  expect(page.find('td img').exists()).toBe(false)
})

// Key "9" belongs to no row on screen and must survive the change. The new key is added as
// `getRowKey` returned it, as the number 1 and not as a string.
it('tells screen readers about selection and sorting, and emits the new selection', async () => {
  const update = vi.fn()
  await show({
    selectable: true,
    selectedItems: ['9'],
    sortOption: 'name|desc',
    'onUpdate:selectedItems': update,
  })
  expect(page.get('th[aria-sort=descending]').text()).toBe('이름')
  await page.get('input[aria-label="김하늘 선택"]').setValue(true)
  expect(update).toHaveBeenCalledWith(['9', 1])
  // The parent has kept its selection, so the checkbox must not be checked.
  await nextTick()
  expect((page.get('input[aria-label="김하늘 선택"]').element as HTMLInputElement).checked).toBe(false)
})

// Name and status form the heading, so they aren't repeated among the fields, and the secondary
// school is left out. `shown` is a function so that the tags are counted again after the click: 3,
// then 5.
it('shows a record as a card: heading, fields, a few tags and the rest on demand', async () => {
  await show({ isMobile: true, mobileDetailsVisible: false })
  const card = page.get('article')
  expect(card.get('header').text()).toMatch(/김하늘\s*이용중/)
  expect(card.findAll('dt').map((dt) => dt.text())).toEqual(['전화번호'])
  expect(card.get('dd').text()).toContain('02-1234-5678')
  const shown = () => card.findAll('.table-tag').length
  expect(shown()).toBe(3)
  await card
    .findAll('button')
    .find((b) => b.text() === '태그 2개 더보기')!
    .trigger('click')
  expect(shown()).toBe(5)
  expect(card.text()).toContain('접기')
})

// The name is empty and the record has no `member_name` or `lesson_title`, so the heading falls
// back to `title`. The payment status belongs among the fields and keeps the class that
// `statusBarClass` returns for it.
it('marks further statuses on a card, and uses the title if the name is empty', async () => {
  const paid = { accessorKey: 'payment', header: '수납', cellType: 'status' } as const
  await show({
    isMobile: true,
    columns: [...columns, paid],
    visibleColumns: ['name', 'payment'],
    rows: [{ id: 1, name: '', title: '봄 대회', payment: '완납' }],
    statusBarClass: (status: string) => (status === '완납' ? 'paid-mark' : ''),
  })
  expect(page.get('article header').text()).toBe('봄 대회')
  expect(page.get('article dd').find('.paid-mark').exists()).toBe(true)
})

// These are the props of the card test above plus a sort by school, which alone brings the
// secondary field back.
it('shows a secondary field on a card while the rows are sorted by it', async () => {
  await show({ isMobile: true, mobileDetailsVisible: false, sortOption: 'school|asc' })
  expect(page.findAll('dt').map((dt) => dt.text())).toEqual(['전화번호', '학교'])
})

// Both cases fill the `cell-actions` slot, so its presence can't decide whether there is a menu.
// What counts is the drawn content: a hidden button or plain text offers nothing to choose.
it.each([
  ['a button', () => [h('div', [h('button', '수정')])], true],
  ['only hidden and plain things', () => [h('button', { class: 'hidden' }), h('span', '없음')], false],
])('offers a card menu when the actions hold %s', async (_case, actions, offered) => {
  await show({ isMobile: true }, { 'cell-actions': actions })
  expect(page.find('button[aria-label="작업 더보기"]').exists()).toBe(offered)
})

// The spy returns the label of the element that has the focus while it runs. This proves that the
// focus was back on the menu's button before the action started, not merely afterwards.
it('runs an entry of the card menu and returns the focus to its button', async () => {
  const edit = vi.fn(() => document.activeElement?.getAttribute('aria-label'))
  await show({ isMobile: true, editAction: edit })
  await page.get('button[aria-label="작업 더보기"]').trigger('click')
  await press('수정')
  expect(edit).toHaveReturnedWith('작업 더보기')
  expect(edit).toHaveBeenCalledWith(row)
  await vi.waitFor(() =>
    expect(page.get('button[aria-label="작업 더보기"]').attributes('aria-expanded')).toBe('false'),
  )
})

// The first error changes the address by adding a query, which makes the browser request the photo
// again; the second gives up. `image` looks the element up at each call, so no stale node is
// checked. The opened address is the record's own, without the retry query.
it('loads a failed photo once more, then shows an icon that still opens the photo', async () => {
  const open = vi.fn()
  await show({ onOpenPhoto: open })
  const image = () => page.get<HTMLImageElement>('td img')
  await image().trigger('error')
  expect(image().element.src).toMatch(/1\.png\?orvena_photo_retry=\d+$/)
  await image().trigger('error')
  expect(page.find('td img').exists()).toBe(false)
  await page.get('button[aria-label="김하늘 사진 보기"]').trigger('click')
  expect(open).toHaveBeenCalledWith(row.photo_url)
})

// The number must stay outside the part that is cut, or namesakes would look the same in a narrow
// cell. So the `.truncate` element holds exactly the name, while the text of the page still joins
// it to "(1005)".
it.each([true, false])(
  'cuts a long name before the number that tells namesakes apart, on a phone: %s',
  async (isMobile) => {
    // A card whose name opens nothing shows it whole.
    const openMemberModal = isMobile ? () => {} : undefined
    await show({ isMobile, openMemberModal, distinctName: () => '알렉산드라 마리아 김 로드리게스(1005)' })
    const cut = page.findAll('.truncate').map((part) => part.text())
    expect(cut).toContain('알렉산드라 마리아 김 로드리게스')
    expect(page.text()).toContain('로드리게스(1005)')
  },
)
