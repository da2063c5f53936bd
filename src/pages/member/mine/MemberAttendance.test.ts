import { defineComponent, h, ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { expect, it } from 'vitest'
import { members } from '../../../../local-server/tables/members'
import { settled, useLocalServer } from '../../../../tests/localServer'
import { mountApp } from '../../../../tests/mountApp'
import { button, press, says } from '../../../../tests/page'
import { useListScrollRestoration } from '@/composables/useListViewState'
import MemberAttendance from './MemberAttendance.vue'
import MemberLessons from './MemberLessons.vue'

const server = useLocalServer()
const ADDRESS = '/center/A1/mine/attendance'
const text = () => document.body.textContent!.replace(/\s+/g, ' ')
const picker = () => document.querySelector<HTMLInputElement>('[role=combobox]')
const linked = (id: number) => server.world.rows(members, 'A1').get(id)

/** The page in a frame that remembers the choices made on it. */
const Frame = defineComponent({
  setup() {
    const route = useRoute()
    useListScrollRestoration(useRouter(), route, ref(), () => '')
    return () => route.path === ADDRESS && h(MemberAttendance)
  },
})

async function pick(name: string) {
  picker()!.focus()
  await press(name)
}

it('shows the lessons of one child at a time, and the last chosen child when somebody comes back', async () => {
  await server.signIn('member')
  const { router } = await mountApp(Frame, {}, ADDRESS)
  await says('유아부')
  expect(button('이전 달')).toBeTruthy()
  expect(document.querySelector('[aria-label="엑셀 다운로드"]')).toBeNull()

  const late = server.hold('GET /lesson/attendance/member/{id}/')
  await pick('정도윤')
  await late.asked
  expect(text()).not.toContain('유아부')
  expect(picker()!.disabled).toBe(true)
  late.release()
  await says('초등부')

  await router.push('/center/A1/mine')
  await settled()
  await router.push(ADDRESS)
  await says('초등부')
  expect(picker()!.value).toBe('정도윤')

  linked(15).linked_users = []
  await router.push('/center/A1/mine')
  await router.push(ADDRESS)
  await says('유아부')
  expect(picker()).toBeNull()
})

it('keeps the chosen child on the next page of the menu', async () => {
  await server.signIn('member')
  const Pages = defineComponent(() => {
    const route = useRoute()
    return () => h(route.path === ADDRESS ? MemberAttendance : MemberLessons)
  })
  const { router } = await mountApp(Pages, {}, '/center/A1/mine/lessons')
  await says('유아부')
  await pick('정도윤')
  await settled()
  await router.push(ADDRESS)
  await says('초등부')
  expect(picker()!.value).toBe('정도윤')
})

it('loads again what has failed', async () => {
  await server.signIn('member')
  server.world.faults = [
    { route: 'GET /member/my/', status: 500 },
    { route: 'GET /lesson/attendance/member/{id}/', status: 500 },
  ]
  await mountApp(MemberAttendance, {}, ADDRESS)
  await says('연결된 회원 정보를 불러오지 못했습니다. 다시 시도해 주세요.')
  await press('다시 시도')
  await says('출결 내역을 불러오지 못했습니다.')
  await press('다시 시도')
  await says('유아부')
})

it('says that there is nothing for an account without members', async () => {
  await server.signIn('member')
  linked(12).linked_users = linked(15).linked_users = []
  await mountApp(MemberAttendance, {}, ADDRESS)
  await says('출결 내역 없음')
  expect([picker(), document.querySelector('ul')]).toEqual([null, null])
})
