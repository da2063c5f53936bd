import { beforeAll, expect, it, vi } from 'vitest'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { staffAccess } from '../../../local-server/tables/centers'
import { vehicles } from '../../../local-server/tables/transport'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { buttons, fill, press, says } from '../../../tests/page'
import TransportList from './TransportList.vue'

beforeAll(fetchPanels)
const server = useLocalServer()
async function open(account = 'owner') {
  await server.signIn(account)
  const { router } = await mountApp(TransportList, {}, '/center/A1/transport/plans')
  await settled()
  return router
}

it('registers a vehicle, and continues with its runs', async () => {
  const router = await open()
  await says('총 3대')
  await press('차량 등록')
  await settled()
  await says('담당 기사')
  await fill('차량명', '4호차')
  await press('저장')
  await says('운행을 시작하려면 운행 시간을 등록해 주세요.')
  await says('총 4대')
  await press('운행 시간 등록')
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toMatch(/vehicles\/4\/sessions$/))
})

it('loads each list once, and the riders again after a vehicle was deleted', async () => {
  const reads = { vehicle: 0, 'member-plans': 0 }
  await server.signIn()
  for (const list of ['vehicle', 'member-plans'] as const)
    server.world.faults.push({
      route: `GET /transport/${list}/`,
      times: 9,
      pass: async () => void reads[list]++,
    })
  await mountApp(TransportList, {}, '/center/A1/transport/plans')
  await press('탑승자')
  await says('총 22명')
  await says('가온초 후문 (14:20)')
  await press('차량')
  await settled()
  await press('탑승자')
  await settled()
  expect(reads).toEqual({ vehicle: 1, 'member-plans': 1 })

  await press('차량')
  await press('더보기', document.querySelector('article')!)
  await press('삭제')
  await press('삭제')
  await says('삭제 완료')
  await says('총 2대')
  await press('탑승자')
  await settled()
  expect(reads).toEqual({ vehicle: 2, 'member-plans': 2 })
  expect(server.world.rows(vehicles, 'A1').rows).toHaveLength(2)
})

it('says which list could not be loaded, and loads that one again', async () => {
  await open()
  server.world.faults.push({ route: 'GET /transport/member-plans/', status: 500, times: 1 })
  await press('탑승자')
  await says('탑승자 목록을 불러오지 못했습니다.')
  await press('다시 시도')
  await says('총 22명')
})

it('opens the schedule from the name with the right to view only', async () => {
  const { resources } = server.world.rows(staffAccess, 'A1').get(2)
  Object.assign(
    resources.find(({ key }) => key === 'transport')!,
    { permissions: ['view'] },
  )
  const router = await open('staff')
  await says('차량 스케줄')
  for (const name of ['차량 등록', '운행 처리', '운행 시간']) expect(buttons(name)).toHaveLength(0)
  expect(buttons('더보기', document.querySelector('article')!)).toHaveLength(0)
  await press('1호차')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('VehiclePlanDetail'))
})
