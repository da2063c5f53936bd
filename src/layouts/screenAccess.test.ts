import { expect, it, vi } from 'vitest'
import { computed, defineComponent, h } from 'vue'
import { useRoute } from 'vue-router'
import { staffAccess } from '../../local-server/tables/centers'
import { settled, useLocalServer } from '../../tests/localServer'
import { mountApp } from '../../tests/mountApp'
import { sendEvent } from '@/core/events'
import PermissionWall from './PermissionWall.vue'
import { useScreenAccess } from './screenAccess'

const server = useLocalServer()
const Frame = defineComponent(() => {
  const route = useRoute()
  const { isAllowed, isAlive, loading, error } = useScreenAccess(computed(() => String(route.params.code)))
  return () => [
    isAlive.value && h('input', { 'data-shown': isAllowed.value }),
    !isAllowed.value && h(PermissionWall, { loading: loading.value, error: error.value }),
  ]
})

async function open(path: string) {
  const { wrapper, router } = await mountApp(Frame, {}, path)
  const state = () => {
    const screen = wrapper.find('input')
    const wall = wrapper.find('[role="status"], [role="alert"]')
    return [screen.exists() && screen.attributes('data-shown'), wall.exists() && wall.text()]
  }
  return { state, router, input: () => wrapper.get('input').element }
}

it('keeps unsaved input while the screen is blocked, until the permissions are known again', async () => {
  await server.signIn('staff')
  const { state, input, router } = await open('/center/A1/member/create')
  expect(state()).toEqual([false, '사용 권한을 확인하고 있습니다.'])
  await expect.poll(state).toEqual(['true', false])
  const form = input()

  server.world.faults = [{ route: 'GET /staff/access/', status: 500 }]
  sendEvent('staff-access-updated', {})
  await expect.poll(state).toEqual(['false', '사용 권한을 확인하지 못했습니다. 다시 시도해 주세요.'])
  sendEvent('staff-access-updated', {})
  await expect.poll(state).toEqual(['true', false])
  expect(input()).toBe(form)

  const access = server.world.rows(staffAccess, 'A1')
  access.change(2, { resources: [] })
  sendEvent('staff-access-updated', {})
  await expect.poll(state).toEqual([false, '이 기능을 사용할 권한이 없습니다.'])
  await router.push('/center/A1/dashboard')
  expect(state()).toEqual(['true', false])
})

it('stays open if the permissions can’t be loaded again, and removes the screen once they are refused', async () => {
  await server.signIn('teacher')
  const { state } = await open('/center/A1/member')
  await expect.poll(state).toEqual(['true', false])
  const comeBack = async (status: number) => {
    server.world.faults = [{ route: 'GET /staff/access/', status, body: { detail: '퇴사한 계정입니다.' } }]
    vi.setSystemTime(Date.now() + 60_000)
    window.dispatchEvent(new Event('focus'))
    await settled()
    expect(server.world.faults).toEqual([])
  }
  vi.useFakeTimers({ toFake: ['Date'] })
  await comeBack(500)
  expect(state()).toEqual(['true', false])
  await comeBack(403)
  expect(state()).toEqual([false, '퇴사한 계정입니다.'])
})

it('never blocks administrators', async () => {
  await server.signIn('owner')
  expect((await open('/center/A1/center/setting')).state()).toEqual(['true', false])
})
