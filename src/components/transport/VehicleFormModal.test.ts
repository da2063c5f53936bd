import { expect, it, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { staffAccess } from '../../../local-server/tables/centers'
import { employees } from '../../../local-server/tables/employees'
import { vehicles } from '../../../local-server/tables/transport'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, fill, press, says } from '../../../tests/page'
import VehicleFormModal from './VehicleFormModal.vue'

const server = useLocalServer()
const kept = () => server.world.rows(vehicles, 'A1').rows
async function open(vehicleId?: number, prepare = () => {}, account = 'owner') {
  await server.signIn(account)
  prepare()
  const isOpen = ref(false)
  const events: unknown[] = []
  const Owner = defineComponent({
    render: () =>
      h(VehicleFormModal, {
        vehicleId,
        modelValue: isOpen.value,
        'onUpdate:modelValue': (value: boolean) => (isOpen.value = value),
        onDone: () => events.push('done'),
        onRegistered: (id) => events.push(id),
        'onAfter:leave': () => events.push('gone'),
      }),
  })
  await mountApp(Owner, {}, '/center/A1/transport/plans')
  isOpen.value = true
  await settled()
  return events
}

it('registers a vehicle once, and emits its key after the dialog has closed', async () => {
  const events = await open()
  await press('저장')
  await says('차량명을 입력해 주세요.')
  await fill('차량명', ' 4호차 ')
  server.world.faults.push({ route: 'POST /transport/vehicle/', lost: true })
  await press('저장')
  await says('저장 결과를 확인하지 못했습니다. 차량 목록에서 반영 여부를 확인해 주세요.')
  await press('저장')
  await press('등록된 내용 보기')
  await vi.waitFor(() => expect(events).toEqual(['done', 4, 'gone']))
  expect(kept().at(-1)).toMatchObject({ name: '4호차', driver: null })
  expect(kept()).toHaveLength(4)
})

it("asks before it registers a vehicle again for an employee who doesn't see all vehicles", async () => {
  const { resources } = server.world.rows(staffAccess, 'A1').get(2)
  Object.assign(
    resources.find(({ key }) => key === 'transport')!,
    { scope: 'assigned' },
  )
  await open(undefined, undefined, 'staff')
  await fill('차량명', '4호차')
  server.world.faults.push({ route: 'POST /transport/vehicle/', lost: true })
  await press('저장')
  await says('저장 결과를 확인하지 못했습니다.')
  await press('저장')
  await says('다시 등록하면 두 번 등록될 수 있습니다.')
  expect(kept()).toHaveLength(4)
})

it("keeps a driver whom the employee can't see", async () => {
  const body = { id: 1, name: '1호차' }
  await open(1, () =>
    server.world.faults.push({ route: 'GET /transport/vehicle/{id}/', status: 200, body, times: 9 }),
  )
  server.world.writes = {}
  const { driver } = kept()[0]!
  await fill('차량명', '노란 버스')
  await press('수정')
  await says('수정 완료')
  expect(driver).toBeTruthy()
  expect(kept()[0]).toMatchObject({ name: '노란 버스', driver })
})

it('changes the name, and keeps a driver whom a colleague has assigned meanwhile', async () => {
  const events = await open(1)
  await fill('차량명', '노란 버스')
  kept()[0]!.driver = 7
  button('수정').click()
  button('수정').click()
  await says('수정 완료')
  await vi.waitFor(() => expect(events).toEqual(['done', 'gone']))
  expect(kept()[0]).toMatchObject({ name: '노란 버스', driver: 7 })
})

it('asks before it overwrites a name that a colleague has changed meanwhile', async () => {
  await open(1)
  await fill('차량명', '노란 버스')
  kept()[0]!.name = '초록 버스'
  await press('수정')
  await says('그사이 다른 곳에서 변경된 항목이 있습니다: 차량명.')
  expect(kept()[0]!.name).toBe('초록 버스')
  await press('수정')
  await says('수정 완료')
  expect(kept()[0]!.name).toBe('노란 버스')
})

it("needs no driver in a centre without employees, and shows the server's refusal", async () => {
  await open(undefined, () => server.world.rows(employees, 'A1').rows.splice(0))
  await says('기사 없음')
  expect(buttons('기사 등록 →')).toHaveLength(1)
  await fill('차량명', '1호차')
  const body = { name: ['이미 사용 중인 차량명입니다.'] }
  server.world.faults.push({ route: 'POST /transport/vehicle/', status: 400, body })
  await press('저장')
  await says('이미 사용 중인 차량명입니다.')
  expect(kept()).toHaveLength(3)
})
