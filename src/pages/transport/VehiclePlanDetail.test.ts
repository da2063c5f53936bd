import { beforeAll, expect, it, vi } from 'vitest'
import { fetchPanels } from '@/components/common/panelOnDemand'
import { staffAccess } from '../../../local-server/tables/centers'
import { members } from '../../../local-server/tables/members'
import { plans, rides, vehicles } from '../../../local-server/tables/transport'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, choose, press, says } from '../../../tests/page'
import * as download from '@/utils/download'
import VehiclePlanDetail from './VehiclePlanDetail.vue'

beforeAll(fetchPanels)
const server = useLocalServer()
const kept = () => server.world.rows(plans, 'A1').rows
const of = (day: string) => kept().filter((plan) => plan.day === day)

async function open(account = 'owner', id = 1) {
  await server.signIn(account)
  const { router } = await mountApp(VehiclePlanDetail, {}, `/center/A1/transport/vehicles/${id}`)
  await settled()
  return router
}
async function tick(...names: string[]) {
  for (const name of names) {
    document.querySelector<HTMLElement>(`[aria-label="${name} 선택"]`)!.click()
    await settled()
  }
}
async function bulk(entry: string) {
  await press('일괄 처리')
  await press(entry)
  await settled()
}
const lists = () => document.querySelectorAll('[role=dialog] select')

it('moves several riders to another bus at once, and loads the list again without a response', async () => {
  await open()
  await says('총 9명')
  await tick('황소율', '신채원')
  await bulk('차량 변경')
  await says('선택한 월요일 탑승 계획 2건에 적용합니다.')
  expect(button('적용').disabled).toBe(true)
  // Choosing a vehicle with a single run also selects this run.
  await choose(lists()[0]!, '2호차')
  await vi.waitFor(() =>
    expect((lists()[1] as HTMLSelectElement).selectedOptions[0]!.text).toMatch('탑승 14:40'),
  )
  server.world.faults.push({ route: 'POST /transport/plan/bulk/', lost: true })
  await press('적용')
  await says('저장 결과를 확인하지 못했습니다.')
  await settled()
  expect(document.querySelector('tbody')!.textContent).toContain('2호차')
  await press('적용')
  await says('2건 변경 완료')
  const moved = of('월').filter(({ member_id }) => [1, 9].includes(member_id))
  expect(moved).toMatchObject([
    { vehicle: 2, session_id: 7, off_vehicle: 1 },
    { vehicle: 2, session_id: 7, off_vehicle: 1 },
  ])
  expect(of('화')[0]).toMatchObject({ member_id: 1, vehicle: 1 })
})

it('deletes one plan or several of the day, and clears the selection when the day changes', async () => {
  await open()
  await tick('황소율')
  expect(buttons('일괄 처리')).toHaveLength(1)
  await press('화요일')
  await settled()
  expect(buttons('일괄 처리')).toHaveLength(0)
  server.world.faults.push({ route: 'DELETE /transport/plan/{id}/', status: 500 })
  await press('삭제')
  await press('삭제')
  await says('탑승 계획을 삭제하지 못했습니다. 목록에서 현재 상태를 확인해 주세요.')
  server.world.faults = []
  const before = kept().length
  await tick('황소율', '신채원')
  await bulk('탑승 계획 삭제')
  await says('회원 정보와 기존 탑승·하차 기록은 유지됩니다. 삭제한 계획은 복구할 수 없습니다.')
  await press('삭제', [...document.querySelectorAll('[role=dialog], [role=alertdialog]')].at(-1))
  await says('2건 삭제 완료')
  expect(kept()).toHaveLength(before - 2)
})

it('names the vehicle and the weekday in the file, because drivers have no other source', async () => {
  const save = vi.spyOn(download, 'saveFile').mockResolvedValue(undefined)
  await open()
  await press('화요일')
  await press('더보기')
  await press(/엑셀/)
  await press('다운로드')
  await vi.waitFor(() => expect(save).toHaveBeenCalled())
  expect(save.mock.calls[0]![1]).toMatch(/^1호차.* 화요일 탑승 계획 목록\.xlsx$/)
})

it('leaves out riders who come with another bus when a run is chosen for several', async () => {
  const [first, second] = of('월').filter(({ member_id }) => [1, 9].includes(member_id))
  Object.assign(second!, { vehicle: 2, off_vehicle: 1 })
  await open()
  await tick('황소율', '신채원')
  await bulk('회차 변경')
  await choose(lists()[0]!, '탑승 16:00 · 1호차')
  await says('다른 차량 이용 1건')
  await press('적용')
  await says('1건 변경 완료')
  expect([first!.session_id, second!.session_id === 2]).toEqual([2, false])
})

it('leaves out riders who only ride home when the vehicle for boarding is changed', async () => {
  const [rider, other] = of('월').filter(({ member_id }) => [1, 9].includes(member_id))
  Object.assign(other!, { session_id: null, boarding_time: null, get_on_place: '' })
  await open()
  await tick('황소율', '신채원')
  await bulk('차량 변경')
  await choose(lists()[0]!, '2호차')
  await says('하차만 이용 1건')
  await press('적용')
  await says('1건 변경 완료')
  expect([rider!.vehicle, other!.vehicle]).toEqual([2, 1])
})

it('names both rides that are deleted with a plan, their buses, and who is aboard at the moment', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T15:00+09:00') })
  const [split, other] = of('월').filter((plan) => plan.vehicle === 1)
  const name = server.world.rows(members, 'A1').get(split!.member_id).name
  Object.assign(split!, { off_vehicle: 2 })
  const ride = { date: '2026-03-02', boarding_time: '2026-03-02T05:20:00Z', off_time: null }
  const today = server.world.rows(rides, 'A1')
  today.rows.splice(0, Infinity, { ...today.rows[0]!, ...ride, plan_id: split!.id })
  await open()
  const row = [...document.querySelectorAll('tr')].find((one) => one.textContent.includes(name))!
  const reading = server.hold('GET /transport/dashboard/')
  await press('삭제', row)
  await says('월요일의 탑승(1호차)과 하차(2호차)가 함께 삭제됩니다.')
  reading.release()
  await says(`아직 하차 전이라 지금 차량의 기사 명단에서 사라집니다: ${name}`)
  await press('취소')
  await settled()
  await tick(name, server.world.rows(members, 'A1').get(other!.member_id).name)
  await bulk('탑승 계획 삭제')
  await says('월요일의 탑승과 하차가 함께 삭제됩니다.')
  await says(`기사 명단에서 사라집니다: ${name}`)
  await press('취소')
  await settled()
  await bulk('차량 변경')
  const warning = `아직 하차 전이라 지금 차량의 기사 명단에서 사라집니다: ${name}`
  // The rider goes home with bus 2 anyway.
  await choose(lists()[0]!, '2호차')
  expect(document.body.textContent).not.toContain(warning)
  await press('하차', document.querySelector('[role=radiogroup]')!)
  await choose(lists()[0]!, '1호차')
  await says(warning)
})

it('says what could not be loaded, the vehicle first, and leads back once the vehicle is gone', async () => {
  await server.signIn()
  const once = { status: 500, times: 1 }
  server.world.faults = [
    { route: 'GET /transport/vehicle/{id}/', ...once },
    { route: 'GET /transport/plan/', status: 500, times: 2 },
  ]
  const { router } = await mountApp(VehiclePlanDetail, {}, '/center/A1/transport/vehicles/1')
  await says('차량 정보를 불러오지 못했습니다.')
  await says('차량 탑승 계획')
  expect([button('차량 작업').disabled, button('탑승자 등록').disabled]).toEqual([true, true])
  await press('다시 시도')
  await says('총 9명')
  await press('차량 작업')
  await press('삭제', document.querySelector('[role=menu]')!)
  await press('삭제')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('TransportList'))
  expect(server.world.rows(vehicles, 'A1').rows).toHaveLength(2)
})

it('allows only viewing without the right to manage', async () => {
  const { resources } = server.world.rows(staffAccess, 'A1').get(2)
  const transport = resources.find(({ key }) => key === 'transport')!
  Object.assign(transport, { permissions: ['view'] })
  await open('staff')
  await says('총 9명')
  for (const name of ['탑승자 등록', '차량 작업', '수정', '삭제']) expect(buttons(name)).toHaveLength(0)
})
