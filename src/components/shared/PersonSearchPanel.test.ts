import { defineComponent, h, reactive, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import type { FetchPersonPage, PersonSearchPage } from '@/utils/personSearch'
import { members } from '../../../local-server/tables/members'
import { useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { buttons, press } from '../../../tests/page'
import PersonSearchPanel from './PersonSearchPanel.vue'
import { toMemberSelection } from './personPicker'

const server = useLocalServer()
const person = (id: number) => ({ id, name: `회원 ${id}`, member_id: 1000 + id })
const people = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, i) => person(from + i))
const all =
  (
    total: number,
    change: (page: number, answer: { results: any[]; count: number }) => PersonSearchPage = (_, a) => a,
  ) =>
  async ({ page, page_size }: { page: number; page_size: number }) =>
    change(page, {
      results: people((page - 1) * page_size + 1, Math.min(total, page * page_size)),
      count: total,
    })

async function open(fetchPage: FetchPersonPage, props: Record<string, unknown> = {}, chosen: any[] = []) {
  const selection = ref(chosen)
  const asked = vi.fn(fetchPage)
  const Owner = defineComponent({
    render: () =>
      h(PersonSearchPanel, {
        ...props,
        fetchPage: asked,
        modelValue: selection.value,
        'onUpdate:modelValue': (value: any[]) => (selection.value = value),
      }),
  })
  const { wrapper } = await mountApp(Owner, {}, '/center/A1/member')
  await vi.waitFor(() => expect(wrapper.text()).toMatch(/검색 [\d]+명/))
  await vi.waitFor(() => expect(wrapper.find('ul').exists()).toBe(true))
  return { wrapper, selection, asked }
}

it("selects everybody found on all pages, except people who can't be chosen", async () => {
  const { selection, asked } = await open(all(45), { isOptionDisabled: ({ id }: any) => id === 7 }, [
    person(3),
  ])
  await press('검색 결과 전체 선택')
  await vi.waitFor(() => expect(selection.value).toHaveLength(44))
  expect(selection.value.map(({ id }) => id).slice(0, 4)).toEqual([3, 1, 2, 4])
  expect(asked.mock.calls.slice(1).map(([query]) => query.page)).toEqual([1, 2, 3])
})

it('leaves out former members when many are selected at once, unless they were searched for', async () => {
  const status = ({ id }: { id: number }) => (id % 3 ? '이용중' : '이용종료')
  await server.signIn()
  const rows = server.world.rows(members, 'A1')
  for (const id of [3, 6]) rows.change(id, { status: '이용종료', end_day: '2020-01-31' })
  // This member hasn't left yet.
  rows.change(9, { status: '이용종료', end_day: '2999-12-31' })
  const mixed: FetchPersonPage = all(9, (_, { results, count }) => ({
    results: results.map((row) => ({ ...row, status: status(row) })),
    count,
  }))
  const { wrapper, selection } = await open(mixed)
  for (const way of ['현재 페이지 선택', '검색 결과 전체 선택']) {
    selection.value = []
    await press(way)
    await vi.waitFor(() => expect(selection.value.map(({ id }) => id)).toEqual([1, 2, 4, 5, 7, 8, 9]))
    expect(wrapper.text()).toContain('이용종료 2명은 제외했습니다.')
  }
  await wrapper.find('[aria-label="회원 3 회원 선택"]').trigger('click')
  expect(selection.value).toHaveLength(8)

  const asked = await open(mixed, { query: { status: '이용종료' } })
  await press('현재 페이지 선택')
  expect(asked.selection.value).toHaveLength(9)
})

it('names nobody as left out when the panel is disabled before people are added', async () => {
  await server.signIn()
  server.world.rows(members, 'A1').change(1, { status: '이용종료', end_day: '2020-01-31' })
  const answer = server.hold('GET /member/{id}/')
  const props = reactive({ disabled: false })
  const { wrapper, selection } = await open(
    async () => [{ ...person(1), status: '이용종료' }, person(2)],
    props,
  )
  await press('현재 페이지 선택')
  props.disabled = true
  answer.release()
  await vi.waitFor(() => expect(buttons('선택 중…')).toEqual([]))
  expect(selection.value).toEqual([])
  expect(wrapper.text()).not.toContain('제외')
})

it.each<[string, FetchPersonPage, Record<string, unknown>, number]>([
  ['검색 결과가 1,000명을 초과합니다. 조건을 좁혀 주세요.', all(1001), {}, 0],
  [
    '검색 결과가 변경되었습니다. 다시 검색한 뒤 선택해 주세요.',
    all(45, (page, answer) => ({ ...answer, count: page === 2 ? 46 : 45 })),
    {},
    0,
  ],
  [
    '전체 명단을 확인하지 못했습니다. 다시 검색한 뒤 선택해 주세요.',
    all(45, (page, answer) => (page === 2 ? { ...answer, results: people(20, 39) } : answer)),
    {},
    0,
  ],
  ['한 번에 50명까지 선택해 주세요.', all(45), { maxSelection: 50 }, 10],
])('adds nobody: %s', async (sentence, fetchPage, props, others) => {
  const { wrapper, selection } = await open(fetchPage, props, people(901, 900 + others))
  await press('검색 결과 전체 선택')
  await vi.waitFor(() => expect(wrapper.text()).toContain(sentence))
  expect(selection.value).toHaveLength(others)
})

it('also tells people of the same name apart for screen readers', async () => {
  const { wrapper } = await open(async () => [1, 2].map((id) => ({ ...person(id), name: '정도윤' })))
  const toldOf = (label: string) =>
    wrapper.findAll(`[aria-label="${label}"]`).map((control) => control.attributes('aria-description'))
  expect(toldOf('정도윤 회원 선택')).toEqual(['1001', '1002'])
  await press('현재 페이지 선택')
  await press('선택한 회원 확인')
  expect(toldOf('정도윤 선택 해제')).toEqual(['1001', '1002'])
})

it('stops choosing everybody when something else is typed', async () => {
  let release = () => {}
  const slow: FetchPersonPage = async (query) => {
    if (query.page === 2) await new Promise<void>((done) => (release = done))
    return all(45)(query)
  }
  const { wrapper, selection } = await open(slow)
  await press('검색 결과 전체 선택')
  await vi.waitFor(() => expect(buttons('선택 중…')).toHaveLength(1))
  await wrapper.find('input').setValue('김')
  expect(buttons('선택 중…')).toEqual([])
  release()
  await vi.waitFor(() => expect(wrapper.find('ul').exists()).toBe(true))
  expect(selection.value).toEqual([])
})

it('shows results for an unfinished syllable after a moment, and keeps them when it ends', async () => {
  const { wrapper, asked } = await open(all(2))
  const input = wrapper.find('input')
  await input.trigger('compositionstart')
  await input.setValue('김')
  expect([wrapper.text().includes('없음'), wrapper.find('ul').exists()]).toEqual([false, false])
  await vi.waitFor(() => expect(wrapper.find('ul').exists()).toBe(true), 5000)
  // A click on a result ends the syllable, and must still find the result there.
  await input.trigger('compositionend')
  expect(wrapper.find('ul').exists()).toBe(true)
  expect(asked.mock.calls.map(([query]) => query.search)).toEqual(['', '김'])
})

it('recognises a member by the key that the screen stores, and shows the number', async () => {
  const props = { selectionKey: 'member_id', toSelection: toMemberSelection }
  const { wrapper, selection } = await open(all(2), props, [{ member_id: '2', name: '회원 2' }])
  const boxes = () => wrapper.findAll('[role="checkbox"]').map((box) => box.attributes('aria-checked'))
  expect(boxes()).toEqual(['false', 'true'])
  await wrapper.find('[aria-label="회원 1 회원 선택"]').trigger('click')
  expect(selection.value).toEqual([
    { member_id: '2', name: '회원 2' },
    { member_id: 1, name: '회원 1' },
  ])
  await press('선택한 회원 확인')
  await vi.waitFor(() => expect(wrapper.findAll('li').at(-1)!.text()).toContain('1001'))
  await wrapper.find('[aria-label="회원 2 선택 해제"]').trigger('click')
  expect(selection.value).toEqual([{ member_id: 1, name: '회원 1' }])
})
