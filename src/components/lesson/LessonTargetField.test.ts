import { expect, it, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { isFormer } from '@/api/members'
import { lessons } from '../../../local-server/tables/lessons'
import { attends, members as memberTable } from '../../../local-server/tables/members'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { buttons } from '../../../tests/page'
import LessonTargetField from './LessonTargetField.vue'

const server = useLocalServer()
const titleOf = (id: number) => server.world.rows(lessons, 'A1').get(id).title
const text = () => document.body.textContent
const boxes = () => [...document.querySelectorAll<HTMLInputElement>('[role=dialog] input[type=checkbox]')]

async function open({ context = '', start = [] as number[], ...props }) {
  await server.signIn()
  const chosen = ref(start)
  const told = { members: vi.fn(), loading: vi.fn(), initialized: vi.fn() }
  const Form = defineComponent({
    render: () =>
      h(LessonTargetField, {
        ...props,
        modelValue: chosen.value,
        'onUpdate:modelValue': (ids: number[]) => (chosen.value = ids),
        onMembers: told.members,
        onLoading: told.loading,
        onInitialized: told.initialized,
      }),
  })
  await mountApp(Form, {}, `/center/A1/member?lesson_context=${context}`)
  await settled()
  return { chosen, told }
}

it('assigns a new record to the lesson on screen and selects its current members', async () => {
  const { chosen, told } = await open({ context: '1', autoMembers: true, initialize: true })
  expect(chosen.value).toEqual([1])
  const [members] = told.members.mock.lastCall!
  const rows = server.world.rows(memberTable, 'A1')
  const people = members.map(({ id }: { id: number }) => rows.get(id))
  expect(people.filter(isFormer)).toEqual([])
  expect(people.some(({ status }: { status: string }) => status === '일시중지')).toBe(true)
  expect(told.initialized).toHaveBeenCalledExactlyOnceWith({ lessonIds: [1], members })
  expect(told.loading.mock.calls).toEqual([[true], [false]])
  expect(text()).toContain(titleOf(1))
})

it.each([
  ['all members of a lesson if staff may not see who has left', 403],
  ['nobody if former members are unknown', 500],
])('selects %s', async (_case, status) => {
  server.world.faults.push({ route: 'GET /lesson/{id}/members/', status })
  const { told } = await open({ context: '1', autoMembers: true, initialize: true })
  const isAllowed = status === 403
  const { length } = server.world.rows(memberTable, 'A1').rows.filter(attends(1))
  expect(told.members.mock.calls.map(([members]) => members.length)).toEqual(isAllowed ? [length] : [])
  expect(told.loading.mock.lastCall).toEqual([!isAllowed])
  expect(buttons('다시 시도')).toHaveLength(isAllowed ? 0 : 1)
})

it('leaves out former members of a lesson also if staff may not see the members of another one', async () => {
  const { rows } = server.world.rows(memberTable, 'A1')
  const gone = rows.find((row) => attends(2)(row) && !attends(1)(row))!
  Object.assign(gone, { status: '이용종료', end_day: '2026-01-05' })
  server.world.faults.push({ route: 'GET /lesson/{id}/members/', status: 403 })
  const { told } = await open({ autoMembers: true })
  buttons('수업 선택')[0]!.click()
  await vi.waitFor(() => expect(boxes().length).toBeGreaterThan(1))
  for (const id of [1, 2])
    boxes()
      .find((box) => box.closest('label')!.textContent!.includes(titleOf(id)))!
      .click()
  buttons('적용')[0]!.click()
  await vi.waitFor(() => expect(told.members).toHaveBeenCalled())
  const [joined] = told.members.mock.lastCall!
  expect(joined.map(({ id }: { id: number }) => id)).not.toContain(gone.id)
})

it("blocks saving while the lesson can't be found", async () => {
  const { told } = await open({ context: '999', initialize: true })
  expect(text()).toContain('수업 확인 필요')
  expect(text()).toContain('수업을 확인할 수 없습니다. 목록에서 다시 선택해 주세요.')
  expect([told.loading.mock.lastCall, told.initialized.mock.calls]).toEqual([[true], []])
})

it('selects all lessons, including those hidden by a search, and keeps the selection when they have too many members', async () => {
  const { chosen, told } = await open({ start: [2], autoMembers: true, maxMembers: 3 })
  buttons(titleOf(2))[0]!.click()
  await vi.waitFor(() => expect(boxes().filter(({ checked }) => checked)).toHaveLength(1))
  const search = document.querySelector<HTMLInputElement>('[aria-label="수업 검색"]')!
  search.value = titleOf(1)
  search.dispatchEvent(new Event('input', { bubbles: true }))
  await vi.waitFor(() => expect(boxes()).toHaveLength(1))
  buttons('전체 선택')[0]!.click()
  await vi.waitFor(() => expect(text()).toContain(`${server.world.rows(lessons, 'A1').rows.length}개 선택`))
  buttons('적용')[0]!.click()
  await vi.waitFor(() => expect(text()).toContain('대상은 한 번에 3명까지 선택해 주세요.'))
  expect([chosen.value, told.members.mock.calls]).toEqual([[2], []])

  // Cancelling keeps the previous lessons, and the form can be saved.
  buttons('취소')[0]!.click()
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull())
  expect(told.loading.mock.lastCall).toEqual([true])
  buttons(titleOf(2))[0]!.click()
  await vi.waitFor(() => expect(boxes().filter(({ checked }) => checked)).toHaveLength(1))
  expect(told.loading.mock.lastCall).toEqual([false])

  buttons('선택 해제')[0]!.click()
  await settled()
  buttons('적용')[0]!.click()
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull())
  expect([chosen.value, told.members.mock.calls, told.loading.mock.lastCall]).toEqual([[], [], [false]])
})

it('emits only the members of lessons that were added or removed', async () => {
  const { told } = await open({ start: [1], autoMembers: true })
  const toggle = async (id: number) => {
    buttons(new RegExp(`^${titleOf(1)}`))[0]!.click()
    await vi.waitFor(() => expect(boxes().length).toBeGreaterThan(1))
    boxes()
      .find((box) => box.closest('label')!.textContent!.includes(titleOf(id)))!
      .click()
    buttons('적용')[0]!.click()
    await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull())
    return told.members.mock.lastCall!.map((rows) => rows.map(({ id }: { id: number }) => id))
  }
  const [joined, left] = await toggle(2)
  expect([joined!.length > 0, left]).toEqual([true, []])
  expect(await toggle(2)).toEqual([[], expect.arrayContaining(joined!)])
})

it('loads the lessons again before a choice if the first load failed', async () => {
  server.world.faults.push({ route: 'GET /tools/lesson-tools/', status: 500 })
  const { told } = await open({})
  expect([told.loading.mock.lastCall, told.initialized.mock.calls]).toEqual([[true], []])
  server.world.faults = []
  buttons('수업 선택')[0]!.click()
  await vi.waitFor(() => expect(boxes().length).toBeGreaterThan(1))
  expect([told.loading.mock.lastCall, told.initialized.mock.calls]).toEqual([[false], [[null]]])
})
