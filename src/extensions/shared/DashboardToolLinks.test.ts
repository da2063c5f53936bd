import { defineComponent, h, reactive, toRef } from 'vue'
import { expect, it, vi } from 'vitest'
import { setToolUsage } from '@/api/tools'
import { toolUsage } from '../../../local-server/tables/tools'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, press, says } from '../../../tests/page'
import DashboardToolLinks from './DashboardToolLinks.vue'
import { useDashboardTools } from './useDashboardTools'

const server = useLocalServer()
const links = () => [...document.querySelectorAll('a')].slice(1).map((link) => link.textContent?.trim())
const text = () => document.body.textContent

/** Mounts a dashboard that contains only `DashboardToolLinks`. */
async function open(props: Record<string, unknown>, account = 'owner') {
  await server.signIn(account)
  const own = reactive({ code: 'A1', ...props }) as { code: string; personal?: boolean; memberId?: string }
  const Dashboard = defineComponent(() => {
    const member = own.personal ? { memberId: toRef(own, 'memberId') as never } : {}
    const { data, error, refresh } = useDashboardTools(toRef(own, 'code'), member)
    return () => h(DashboardToolLinks, { ...own, access: data.value, error: error.value, onRetry: refresh })
  })
  await mountApp(Dashboard, {}, '/center/A1/dashboard')
  await settled()
  return own
}

it('shows an administrator the favourites in use and lets them choose others', async () => {
  localStorage.clear()
  server.world.rows(toolUsage, 'A1').rows.find(({ tool }) => tool === 'portfolios')!.enabled = false
  await open({ favoritesOnly: true })
  expect(text()).toContain('즐겨찾는 확장기능 없음')
  await press('바로가기 선택')
  await press('물품 관리')
  await press('과제 관리')
  expect(links()).toEqual(['과제 관리', '물품 관리'])
  expect(buttons('작품·포트폴리오')).toEqual([])
  await press('닫기')
  expect(document.activeElement).toBe(button('바로가기 선택'))

  await setToolUsage('A1', 'inventory', false, true)
  await vi.waitFor(() => expect(links()).toEqual(['과제 관리']))
})

it('links members to the results published for the selected member', async () => {
  const own = await open({ personal: true, memberId: '' }, 'member')
  expect(text()).not.toContain('공개된 결과')
  own.memberId = '5'
  await says('리포트 이력')
  expect(button('성적 이력').getAttribute('href')).toMatch(/\?member=5$/)
  expect([...document.querySelectorAll('section a')].map((link) => link.textContent?.trim())).toEqual([
    '작품·포트폴리오',
    '시험·응시 이력',
    '성적 이력',
    '평가 결과',
    '리포트 이력',
    '승급심사 이력',
    '참가·수상 이력',
  ])
})

it('retries after a failure, and refreshes when the user returns after 30 seconds', async () => {
  server.world.faults = [{ route: 'GET /tools/dashboard/', status: 500 }]
  await open({})
  expect(text()).toContain('확장기능을 확인하지 못했습니다.')
  await press('다시 시도')
  await says('과제 관리')

  const comeBack = async () => {
    window.dispatchEvent(new Event('focus'))
    await settled()
    return server.world.faults.length
  }
  server.world.faults = [{ route: 'GET /tools/dashboard/', status: 500 }]
  expect(await comeBack()).toBe(1)
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 31_000)
  expect(await comeBack()).toBe(0)
})
