import { beforeEach, expect, it, vi } from 'vitest'
import { nextTick, ref, type Ref } from 'vue'
import { useListViewState } from '@/composables/useListViewState'
import { startAttendanceLock } from '@/core/center/attendanceLock'
import { useLocalServer } from '../../tests/localServer'
import { mountApp } from '../../tests/mountApp'
import MainLayout from './MainLayout.vue'

const server = useLocalServer()
beforeEach(() => void vi.stubGlobal('innerWidth', 1440))

it.each([
  ['owner', '회원 수업 상담 차량 수납 알림 일정 직원 확장기능 편의도구 운영 통계 환경 설정'],
  ['teacher', '회원 수업 일정 확장기능 편의도구 운영 통계'],
  ['driver', '운행 일정'],
  ['member', '출석 과제 수업 신청 일정'],
])('shows %s the menu of the role', async (account, entries) => {
  await server.signIn(account)
  const { wrapper } = await mountApp(MainLayout, {}, '/center/A1/dashboard')
  const menu = () => wrapper.findAll('.nav-entry').map((entry) => entry.text())
  await vi.waitFor(() => expect(menu().join(' ')).toBe(entries))
})

it('offers the work assistant to administrators, except beside its box on the dashboard', async () => {
  await server.signIn('owner')
  const { wrapper, router } = await mountApp(MainLayout, {}, '/center/A1/member')
  const assistant = () => wrapper.find('button[aria-label="오르베나 AI"]').exists()
  expect(assistant()).toBe(true)
  await router.push('/center/A1/dashboard')
  expect(assistant()).toBe(false)
})

it('offers no assistant on pages that open while a kiosk locks the centre', async () => {
  await server.signIn('owner')
  const { wrapper } = await mountApp(MainLayout, {}, '/center/A1/help')
  const assistant = () => wrapper.find('button[aria-label="오르베나 AI"]').exists()
  expect(assistant()).toBe(true)
  startAttendanceLock('A1', { lessonId: 2, url: '/' })
  await nextTick()
  expect(assistant()).toBe(false)
})

it('returns to the chosen page of a list although the account’s record arrived late', async () => {
  const user = await server.signIn('owner')
  const { userInfo } = user
  user.userInfo = null
  const { router } = await mountApp(MainLayout, {}, '/center/A1/dashboard')
  let page: Ref<number>
  const List = () => {
    useListViewState('list', { page: (page = ref(1)) })
    return () => null
  }
  router.addRoute({ path: '/center/:code/list', component: { setup: List } })
  await router.push('/center/A1/list')
  user.setUserInfo(userInfo)
  page!.value = 2
  await nextTick()
  await router.push('/center/A1/dashboard')
  await router.push('/center/A1/list')
  await vi.waitFor(() => expect(page!.value).toBe(2))
})
