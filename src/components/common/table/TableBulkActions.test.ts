import { DOMWrapper } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { computed, defineComponent, h, reactive, ref, shallowRef } from 'vue'
import { useTable, type Table } from '@/composables/table/useTable'
import { apiClient } from '@/core/apiClient'
import type { TableRowKey } from '@/core/tableTypes'
import { members } from '../../../../local-server/tables/members'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, buttons, press, says } from '../../../../tests/page'
import TableBulkActionModal from './TableBulkActionModal.vue'
import TableBulkActions from './TableBulkActions.vue'

const server = useLocalServer()
const page = new DOMWrapper(document.body)

async function openActions(given: Record<string, unknown>) {
  const props: Record<string, unknown> = reactive({ selectedCount: 2, ...given })
  const { router } = await mountApp(
    defineComponent({ render: () => h(TableBulkActions, props) }),
    {},
    '/center/A1/member',
  )
  return { props, router }
}
/** Chooses an entry of the menu. `meanwhile` runs before the menu has closed. */
async function choose(entry: string, meanwhile: () => unknown = () => {}) {
  await press('일괄 처리')
  const item = await vi.waitFor(() => button(entry))
  item.click()
  meanwhile()
}

it('lists the operations of the screen around the message entry, and none without a selection', async () => {
  await server.signIn()
  const act = () => {}
  const { props } = await openActions({
    beforeItems: [{ label: '태그 변경', onSelect: act }],
    items: [{ label: '삭제', color: 'error', onSelect: act }],
  })
  await press('일괄 처리')
  await vi.waitFor(() =>
    expect(page.findAll('[role=menuitem]').map((item) => item.text())).toEqual([
      '태그 변경',
      '문자 보내기',
      '삭제',
    ]),
  )
  props.selectedCount = 0
  await vi.waitFor(() => expect(buttons('일괄 처리')).toEqual([]))
})

it('runs the chosen operation once the menu has gone, unless the selection changed meanwhile', async () => {
  await server.signIn()
  const act = vi.fn(() => document.querySelector('[role=menu]'))
  const { props } = await openActions({ items: [{ label: '삭제', onSelect: act }] })
  await choose('삭제')
  await vi.waitFor(() => expect(act).toHaveReturnedWith(null))
  await choose('삭제', () => (props.selectedCount = 3))
  await vi.waitFor(() => expect(document.querySelector('[role=menu]')).toBeNull())
  expect(act).toHaveBeenCalledTimes(1)
})

it('passes members to the message composer with the numbers that the server knows', async () => {
  // The account's record may load late, or not at all.
  Object.assign(await server.signIn(), { userInfo: null })
  server.world.rows(members, 'A1').get(2).tel = ''
  const { router } = await openActions({
    recipients: [
      { memberId: 1, name: '회원' },
      { name: '예비', tel: '010-1234-5678' },
      { name: '집', tel: '02-123-4567' },
      // Two unpaid lessons of one child.
      { memberId: 2, name: '강도윤' },
      { memberId: 2, name: '강도윤' },
    ],
  })
  let arrive = () => {}
  const way = new Promise<void>((done) => (arrive = done))
  router.beforeResolve(() => way)
  await choose('문자 보내기')
  await settled()
  expect(button('일괄 처리').disabled).toBe(true)
  arrive()
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('NotificationSend'))
  const member = (await apiClient.get('/member/1/')).data
  expect(router.options.history.state.notificationSelection).toMatchObject({
    recipients: [
      { name: member.name, tel: member.tel, source: 'manual' },
      { name: '예비', tel: '01012345678', source: 'manual' },
    ],
    invalid: 2,
    unreached: ['집', '강도윤'],
    centerCode: 'A1',
  })
})

it('names members who have left before a message goes to them', async () => {
  await server.signIn()
  const rows = server.world.rows(members, 'A1')
  Object.assign(rows.get(1), { status: '이용중', tel: '010-1111-1111' })
  Object.assign(rows.get(2), { status: '이용종료' })
  const { router } = await openActions({
    recipients: [
      { memberId: 1, name: '김하늘' },
      { memberId: 2, name: '이바다' },
    ],
  })
  await choose('문자 보내기')
  await says('이용종료 1명: 이바다')
  await press('1명에게만')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('NotificationSend'))
  expect(router.options.history.state.notificationSelection).toMatchObject({
    recipients: [{ tel: '01011111111' }],
  })
})

it('asks about a single member who has left since the list was loaded, but not about one whom the list shows as former', async () => {
  await server.signIn()
  Object.assign(server.world.rows(members, 'A1').get(2), { status: '이용종료', tel: '010-1111-1111' })
  const { props, router } = await openActions({
    selectedCount: 1,
    recipients: [{ memberId: 2, name: '이바다' }],
  })
  await choose('문자 보내기')
  await says('그래도 보낼까요?')
  await press('취소')
  await settled()
  expect(router.currentRoute.value.name).toBe('MemberList')
  props.recipients = [{ memberId: 2, name: '이바다', hasLeft: true }]
  await choose('문자 보내기')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('NotificationSend'))
})

it.each([
  [403, '문자 발송 권한이 없습니다.'],
  [400, '수신번호를 확인하지 못했습니다. 다시 시도해 주세요.'],
])('reports refused numbers with its own message (%i)', async (status, text) => {
  await server.signIn()
  await openActions({ recipients: [{ memberId: 1, name: '회원' }] })
  server.world.faults.push({
    route: 'POST /notification/recipients/',
    status,
    body: { detail: '잘못된 회원' },
  })
  await choose('문자 보내기')
  await says(text)
})

const PEOPLE = [
  { id: 1, name: '정도윤', number: '0012', status: '이용중' },
  { id: 2, name: '김하늘', number: '0013', status: '이용종료' },
  { id: 3, name: '정도윤', number: '0014', status: '이용중' },
  { id: 4, name: '이바다', number: '0015', status: '이용중' },
]
type Someone = (typeof PEOPLE)[number]

/** Opens the dialog of a list of which only the first rows are on screen. */
async function openDialog(selected: number[], shown: number, given: Record<string, unknown>) {
  const events = { 'onUpdate:modelValue': vi.fn(), onDone: vi.fn() }
  const page = shallowRef(PEOPLE.slice(0, shown))
  let list!: Table<Someone>
  await mountApp(
    defineComponent(() => {
      const chosen = ref<TableRowKey[]>(selected)
      const selectedRows = computed(() => PEOPLE.filter(({ id }) => chosen.value.includes(id)))
      list = useTable(
        { rows: page, selectedIds: chosen, selectedRows },
        { columns: [], key: 'people', forgetsViewState: true, selectable: true, toPerson: (row) => row },
      )
      return () =>
        h(TableBulkActionModal<unknown, Someone>, {
          title: '회원 변경',
          subject: '회원',
          unit: '명',
          modelValue: true,
          list,
          submit: async () => {},
          ...events,
          ...given,
        })
    }),
  )
  return { list, events }
}
const dialogText = () => page.find('[role=dialog]').text()

it('applies to the rows that were selected when the dialog opened, and shows a failure inside it', async () => {
  const submit = vi
    .fn()
    .mockRejectedValueOnce({ response: { status: 400, data: { detail: '수강 중인 회원입니다.' } } })
  const { list, events } = await openDialog([3, 4], 4, {
    destructive: true,
    submit,
    along: '출결도 지웁니다.',
  })
  await vi.waitFor(() => expect(dialogText()).toContain('선택한 회원 2명을 삭제합니다.'))
  expect(dialogText()).toMatch(/정도윤\(0014\), 이바다.*출결도 지웁니다\./)
  list.selectedIds.value = [1]
  await press('삭제')
  await vi.waitFor(() => expect(page.text()).toContain('수강 중인 회원입니다.'))
  submit.mockResolvedValueOnce({ deleted: 2 })
  await press('삭제')
  await vi.waitFor(() => expect(events.onDone).toHaveBeenCalledWith({ deleted: 2 }))
  expect(submit.mock.calls).toEqual([[[3, 4]], [[3, 4]]])
  expect(events['onUpdate:modelValue']).toHaveBeenCalledWith(false)
})

it('names rows that aren’t on screen first, and leaves out unsuitable ones until the user includes them', async () => {
  const submit = vi.fn(async () => {})
  const warningFor = ({ status }: Someone) => status === '이용종료' && status
  await openDialog([1, 2, 3, 4], 2, { submit, warningFor })
  await vi.waitFor(() => expect(dialogText()).toContain('선택한 회원 3명에 적용합니다.'))
  expect(dialogText()).toMatch(
    /화면에 없는 2명: 정도윤\(0014\), 이바다화면에 있는 1명: 정도윤\(0012\)1명은 제외합니다.*이용종료 1명: 김하늘/,
  )
  page.find<HTMLElement>('[role=dialog] [role=checkbox]').element.click()
  await vi.waitFor(() => expect(dialogText()).toContain('선택한 회원 4명에 적용합니다.'))
  await press('적용')
  expect(submit).toHaveBeenCalledWith([1, 2, 3, 4])
})

it('goes on with the others when a colleague has deleted one of the rows', async () => {
  const submit = vi.fn().mockRejectedValueOnce({ response: { status: 404, data: {} } })
  const { events } = await openDialog([1, 4], 4, { submit, present: async () => [1, 2, 3] })
  await press('적용')
  await says('그사이 삭제된 1명은 제외했습니다: 이바다')
  expect(submit.mock.calls).toEqual([[[1, 4]], [[1]]])
  expect(events.onDone).toHaveBeenCalled()
})
