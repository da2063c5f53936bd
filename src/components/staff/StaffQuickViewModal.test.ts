import { expect, it } from 'vitest'
import { employees } from '../../../local-server/tables/employees'
import { settled, useLocalServer } from '../../../tests/localServer'
import { mountApp } from '../../../tests/mountApp'
import { button, buttons, says } from '../../../tests/page'
import StaffQuickViewModal from './StaffQuickViewModal.vue'

const server = useLocalServer()
const open = async (staff: object) => {
  await server.signIn()
  const props = { modelValue: true, staff }
  const { router } = await mountApp(StaffQuickViewModal, props, '/center/A1/staff')
  await settled()
  return router
}

it.each([
  [5, '퇴사', true],
  [8, '퇴사처리', false],
])('for employee %i with status %s, shows when and why they left: %s', async (id, status, tells) => {
  await open({ id })
  await says(server.world.rows(employees, 'A1').get(id).name)
  await says(status)
  expect(document.body.textContent.includes('퇴사 사유:')).toBe(tells)
  expect(buttons('인사·급여 정보')).toEqual([])
})

it('links to the record, except for a row without an id', async () => {
  const router = await open({ id: 3 })
  button('자세히 보기').click()
  await settled()
  expect(router.currentRoute.value.fullPath).toBe('/center/A1/staff/3')
  await open({ name: '이름뿐' })
  expect(button('자세히 보기').disabled).toBe(true)
})
